// The local server. Each area is a line below: its methods, its kind of item, its side commands and what `state` can
// set. An area keeps a user's data with `perAccount`, which a reset clears. A kind of item says how it is stored,
// listed and written; ids, rights, queries, merging, copying, moving, watermarks and change notices come from
// `itemMethods`. `api/notes.ts` is the whole of one kind: read it first. Events are the one kind with methods of their
// own (`calendar/`; begin with `event.ts`): each guest's mailbox holds a copy of a meeting, made from the organizer's
// event, and whatever a write causes in another mailbox gets a watermark of its own. The methods of `im` are methods
// like all others, which `chat/` carries over a socket (`call.line`).

import type { MethodName, Params, Result } from '../app/web/webmail/api/catalogue/shape.ts';
import { alarmState, alarms } from './api/alarms.ts';
import { assistant, assistantState } from './api/assistant.ts';
import { calendar, eventKind } from './api/calendar.ts';
import type { Handler, Methods } from './api/call.ts';
import { certificateState, certificates } from './api/certificates.ts';
import { changes } from './api/changes.ts';
import { contactKind, contactState, contacts } from './api/contacts.ts';
import { delegation } from './api/delegation.ts';
import { deviceState, devices } from './api/devices.ts';
import { filters } from './api/filters.ts';
import { folders } from './api/folders.ts';
import { mailKind } from './api/mailKind.ts';
import { mails } from './api/mails.ts';
import { noteKind, notes } from './api/notes.ts';
import { outOfOffice } from './api/outOfOffice.ts';
import { passwordState, passwords } from './api/passwords.ts';
import { people, peopleState } from './api/people.ts';
import { permissions } from './api/permissions.ts';
import { resources } from './api/resources.ts';
import { session } from './api/session.ts';
import { signatureImages } from './api/signatureImages.ts';
import { syncFolders } from './api/syncFolders.ts';
import { taskKind, tasks } from './api/tasks.ts';
import { telephony, telephonyState } from './api/telephony.ts';
import { twoFactor, twoFactorState } from './api/twoFactor.ts';
import { version } from './api/version.ts';
import { inboxState } from './calendar/inbox.ts';
import { conversationState, conversations } from './chat/conversations.ts';
import { presence, presenceCommands, presenceState } from './chat/presence.ts';
import { microsoftLink, microsoftState } from './microsoft/link.ts';
import { calendarCommands } from './side/calendar.ts';
import type { Commands, StateSetters } from './side/command.ts';
import { mailCommands } from './side/mails.ts';
import { serverCommands, serverState } from './side/server.ts';
import { sessionCommands, sessionState } from './side/session.ts';
import { siteState } from './side/site.ts';
import type { ItemKind } from './world/item.ts';

/** What one subject adds to the server. */
interface Area {
  methods?: Methods;
  /** The kind of item that its folders hold. */
  kind?: ItemKind;
  /** Commands of the side interface. */
  commands?: Commands;
  /** What the side command `state` can set. */
  state?: StateSetters;
}

/** Everything that the server does: a line for each area. */
export const AREAS: readonly Area[] = [
  { methods: alarms, state: alarmState },
  { methods: assistant, state: assistantState },
  { methods: calendar, kind: eventKind, commands: calendarCommands, state: inboxState },
  { methods: certificates, state: certificateState },
  { methods: changes },
  { methods: contacts, kind: contactKind, state: contactState },
  { methods: conversations, state: conversationState },
  { methods: delegation },
  { methods: devices, state: deviceState },
  { methods: filters },
  { methods: folders },
  { methods: mails, kind: mailKind, commands: mailCommands },
  { methods: microsoftLink, state: microsoftState },
  { methods: notes, kind: noteKind },
  { methods: outOfOffice },
  { methods: passwords, state: passwordState },
  { methods: people, state: peopleState },
  { methods: permissions },
  { methods: presence, commands: presenceCommands, state: presenceState },
  { methods: resources },
  { methods: session, commands: sessionCommands, state: sessionState },
  { methods: signatureImages },
  { state: siteState },
  { methods: syncFolders },
  { methods: tasks, kind: taskKind },
  { methods: telephony, state: telephonyState },
  { methods: twoFactor, state: twoFactorState },
  { methods: version, commands: serverCommands, state: serverState },
];

const METHODS: Methods = Object.assign({}, ...AREAS.map((area) => area.methods));

/** Any method, for callers that have checked the parameters against the catalogue. */
export type AnyHandler = Handler<MethodName> &
  ((
    ...args: [Parameters<Handler<MethodName>>[0], Params<MethodName>]
  ) => Result<MethodName> | Promise<Result<MethodName>>);

export function methodNamed(name: string): AnyHandler | undefined {
  return Object.hasOwn(METHODS, name) ? (METHODS[name as MethodName] as AnyHandler) : undefined; // has just been checked
}
