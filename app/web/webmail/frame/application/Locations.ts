import { changeDistributor } from '../../api/api.ts';
import { itemTypeOf } from '../../api/catalogue/itemKind.ts';
import type * as api from '../../api/catalogue/types.ts';
import { tr, trLater } from '../../locale/translate.ts';
import { encodeComponent, packArray } from '../navigation/hashText.ts';
import type { Locator } from '../navigation/Locator.ts';
import { locator } from '../navigation/navigation.ts';
import { appInterface } from '../start/AppInterface.ts';
import { getCurrentDate } from '../start/clock.ts';
import { constants } from '../start/constants.ts';
import { settings } from '../start/SettingsManager.ts';
import { windowMode } from '../start/windowMode.ts';
import { isOwnOpener, openMainWindow } from '../utils/windows.ts';
import { msg } from './Msg.ts';
import { NewWindows } from './NewWindows.ts';
import type { SettingsPage } from './settingsPages.ts';

/** A record as far as places need it. */
export interface PlacedRecord {
  readonly id: string;
  /** The value of a field; nothing for a field that the record lacks. */
  value(name: string): unknown;
}

/** The words of which addresses are made. */
export const places = {
  SETTINGS_MODULE: 'settings',
  EXTERNAL_MODULE: 'external',
  EXTERNAL_URL_ACTION: 'url',
  EXTERNAL_LOGOUT_ACTION: 'logout',
  EDIT_MAIL_ACTIONS: ['mail/edit', 'mail/replyall', 'mail/reply', 'mail/forward', 'mail/asnew'],
  VIEW_MAIL_ACTION: 'mail/view/',
  COMPOSE_MAIL_MASK: 'mail/compose',
  COMPOSE_MAIL_ACTION: 'compose',
  EDIT_MAIL_ACTION: 'edit',
  OPEN_AS_NEW_ACTION: 'asnew',
  REPLY_MAIL_ACTION: 'reply',
  REPLY_ALL_MAIL_ACTION: 'replyall',
  FORWARD_MAIL_ACTION: 'forward',
  FORWARD_AS_ATTACHMENT_MAIL_ACTION: 'fwdasattach',
  NOTE_SEND_AS_MESSAGE_ACTION: 'noteSendAsMessage',
  EVENT_ACTIONS: ['calendar/edit', 'calendar/new', 'calendar/select', 'calendar/focusAndSelect'],
  NEW_EVENT_ACTION: 'new',
  EDIT_EVENT_ACTION: 'edit',
  SELECT_EVENT_ACTION: 'select',
  SELECT_AND_FOCUS_EVENT_ACTION: 'focusAndSelect',
  TASKS_ACTIONS: ['tasks/new', 'tasks/edit'],
  NEW_TASK_ACTION: 'new',
  EDIT_TASK_ACTION: 'edit',
  INITIATE_IM: 'im',
} as const;

/** How a forwarded item is called when it has no name of its own. */
const KINDS: Partial<Record<api.ItemType, { name(): string; suffix: string }>> = {
  itMail: {
    name: trLater('mail', 'common', { t_comment: 'file name of a forwarded item without a name' }),
    suffix: '.eml',
  },
  itNote: {
    name: trLater('note', 'common', { t_comment: 'file name of a forwarded item without a name' }),
    suffix: '.txt',
  },
  itContact: {
    name: trLater('contact', 'common', { t_comment: 'file name of a forwarded item without a name' }),
    suffix: '.vcf',
  },
  itTask: {
    name: trLater('task', 'common', { t_comment: 'file name of a forwarded item without a name' }),
    suffix: '.ics',
  },
  itCalendar: {
    name: trLater('event', 'common', { t_comment: 'file name of a forwarded item without a name' }),
    suffix: '.ics',
  },
};
const LONGEST_NAME = 30;
const COMPOSE = '#window/mail/compose/';

export interface LocationsParts {
  locator: Locator;
  windows: Pick<NewWindows, 'open'>;
  /** The page, or its stand-in in tests. */
  page: Pick<Window, 'location'> & { name: string; opener: unknown };
}

/**
 * The client's addresses: whatever opens a mail, an editor or a settings page does it here. Hosts reach it as
 * `dedov.wm.Locations`; what has no caller here is for them.
 */
export class Locations {
  /** Where the settings lead back to. */
  previousModule: string | undefined;

  readonly #parts: LocationsParts;

  constructor(parts: LocationsParts) {
    this.#parts = parts;
  }

  /** Undefined when no window opened; the user has been told then, unless it is `quiet`. */
  openPreview(mailId: string, inNewWindow = false, quiet = false): unknown {
    const address = this.getMailEditorUrl('view', mailId);
    if (inNewWindow) return this.openInNewWindow(address, 'mail-view', mailId, {}, quiet);
    return this.#go('mail', 'view', mailId);
  }

  getMailEditorUrl(action: string, id: string): string {
    return `#window/mail/${action}/${encodeComponent(id)}`;
  }

  openMailInNewWindow(mail: PlacedRecord | undefined): void {
    if (!mail) return;
    if (mail.value('isDraft') && !mail.value('isReadOnly')) this.openMailEditor('edit', mail.id, true);
    else this.openPreview(mail.id, true);
  }

  editMail(mail: PlacedRecord): unknown {
    return this.openMailEditor('edit', mail.id);
  }

  replyMail(mail: PlacedRecord): unknown {
    return this.openMailEditor('reply', mail.id);
  }

  replyAllMail(mail: PlacedRecord): unknown {
    return this.openMailEditor('replyall', mail.id);
  }

  forwardMail(mail: PlacedRecord): unknown {
    return this.openMailEditor('forward', mail.id);
  }

  openAsNew(mail: PlacedRecord): unknown {
    return this.openMailEditor('asnew', mail.id);
  }

  openMailEditor(action: string, id?: string, inNewWindow = false, body?: string): unknown {
    if (!inNewWindow) return id ? this.#go('mail', action, id) : this.#go('mail', 'compose');
    if (id) return this.openInNewWindow(this.getMailEditorUrl(action, id), `mail-${action}`, id);
    const text = body ? encodeComponent(`body: ${body}`) : '';
    return this.openInNewWindow(COMPOSE + text, 'mail-editor', timeId());
  }

  /** A new message with these items attached. */
  forwardAsAttachments(records: readonly PlacedRecord[], inNewWindow = false): unknown {
    const entries = records.map((record) => [
      record.id,
      fileNameOf(record),
      Number(record.value('size')) || '',
      this.getMailEditorUrl('view', record.id),
    ]);
    return this.openMailEditor('fwdasattach', packArray(entries), inNewWindow);
  }

  /** `address` is a mailto address without its scheme. */
  mailto(address: string): Window | undefined {
    return this.openInNewWindow(COMPOSE + encodeComponent(`mailto:${address}`), 'mail-compose', timeId());
  }

  /** A new message to an address, or to several joined by commas. */
  compose(address: string, subject?: string): Window | undefined {
    const about = subject ? encodeComponent(`subject:${encodeComponent(subject)}?`) : '';
    const to = encodeComponent(`compose:${address}`);
    return this.openInNewWindow(COMPOSE + about + to, 'mail-compose', timeId());
  }

  sendNoteAsMessage(noteIds: readonly string[]): unknown {
    return this.openMailEditor('noteSendAsMessage', noteIds.join(','), true);
  }

  composeMailBody(body: string): unknown {
    return this.openMailEditor('compose', undefined, true, body);
  }

  /** Opens the settings and says whether they are shown; a message window becomes a main window for them. */
  openSettings(page: SettingsPage, returnTo?: string): boolean {
    if (returnTo && returnTo !== places.SETTINGS_MODULE) this.previousModule = returnTo;
    if (!windowMode.isInWindow) return this.#go(places.SETTINGS_MODULE, page);
    const { page: own } = this.#parts;
    windowMode.isInWindow = false;
    own.opener = null;
    own.name = '';
    own.location.hash = `#${places.SETTINGS_MODULE}/${page}`;
    own.location.reload();
    return true;
  }

  goBackFromSettings(needsReload = false): void {
    const module = this.previousModule ?? constants.MAIL;
    if (needsReload) this.#parts.locator.reloadPage({ module });
    else this.#go(module);
  }

  /** A message window leaves the event to the main window. */
  inviteToEvent(addresses: string): boolean {
    const parts = { module: constants.CALENDAR, action: places.NEW_EVENT_ACTION, param: addresses };
    if (!windowMode.isInWindow) return this.#parts.locator.go(parts);
    // a window of the client has its own locator under this name
    const opener = this.#parts.page.opener as { dedov: { wm: { Locator?: Locator } } };
    const main = isOwnOpener() ? opener.dedov.wm.Locator : undefined;
    if (main) return main.go(parts);
    openMainWindow(parts.module, parts.action, addresses);
    return true;
  }

  /** The chat is notified also when it shows that conversation already. */
  initiateInstantMessage(address: string): boolean {
    return this.#parts.locator.forceGo({ module: constants.MESSAGES, action: places.INITIATE_IM, param: address });
  }

  goToEvent(occurrenceId: string, action: string = places.EDIT_EVENT_ACTION): boolean {
    return this.#go(constants.CALENDAR, action, occurrenceId);
  }

  goToTask(taskId: string): boolean {
    return this.#go(constants.TASKS, places.EDIT_TASK_ACTION, taskId);
  }

  goExternalUrl(url: string): boolean {
    return this.#go(places.EXTERNAL_MODULE, places.EXTERNAL_URL_ACTION, url);
  }

  /** False when unsaved work keeps the user here. */
  logout(): boolean {
    return this.#go(places.EXTERNAL_MODULE, places.EXTERNAL_LOGOUT_ACTION);
  }

  /** Opens an address, or with "#" a place of the client; `NewWindows` says how. */
  openInNewWindow(...window: Parameters<NewWindows['open']>): Window | undefined {
    return this.#parts.windows.open(...window);
  }

  #go(module: string, action?: string, param?: string): boolean {
    return this.#parts.locator.go({ module, ...(action && { action }), ...(param && { param }) });
  }
}

function timeId(): string {
  return String(getCurrentDate().getTime());
}

/** What an item is called as a file. */
export function fileNameOf(record: PlacedRecord): string {
  const type = itemTypeOf(record.id);
  const kind = type && KINDS[type];
  const own = ['subject', 'summary', 'displayName'].map((name) => textIn(record, name)).find(Boolean);
  const name =
    own ??
    textIn(record, 'text')
      .split('\n')
      .map((line) => line.trim())
      .find(Boolean);
  const isNamed = name && name !== tr('No name specified', 'contacts');
  const shown = isNamed ? [...name].slice(0, LONGEST_NAME).join('') : (kind?.name() ?? '');
  return shown + (kind?.suffix ?? '');
}

function textIn(record: PlacedRecord, name: string): string {
  const value = record.value(name);
  return typeof value === 'string' ? value.trim() : '';
}

/** Opens the windows of this one. */
export const newWindows = new NewWindows({
  hooks: appInterface,
  msg,
  screen: () => screen,
  share(opened) {
    try {
      Object.assign(opened, {
        ParentChangeDistributor: changeDistributor,
        ParentSettingsJson: JSON.stringify(settings),
      });
    } catch {
      // it asks its opener by itself
    }
  },
});

export const locations = new Locations({ locator, windows: newWindows, page: globalThis.window });
