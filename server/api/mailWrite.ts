/*
 * Creates, changes, sends and delivers mails. createMail and setMail both let readContent pick out
 * what the client wrote and protectionOf add the marks for signing and encryption, and then either
 * store the result or hand it to send. Sending puts copies into the inboxes on this server,
 * removes the draft and files a copy under the sent mails. Changes to the user's own side are made
 * through call.write, while each delivery opens and finishes a write of its own.
 */
import {
  ErrorCodeAccessDenied,
  ErrorCodeNoSuchEntity,
  ErrorCodeOperationFailed,
  ErrorCodePartialSuccess,
  ErrorCodeQuotaReached,
  ErrorCodeSendingFailed,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Account } from '../world/account.ts';
import type { Folder } from '../world/folder.ts';
import { type BodyPart, type MailContent, makeMail, measure, type StoredMail } from '../world/mail.ts';
import type { World } from '../world/world.ts';
import { readFiles } from './attachments.ts';
import type { Call } from './call.ts';
import { openedStore } from './certificates.ts';
import { delegatorsOf } from './delegation.ts';
import { ServerError } from './errors.ts';
import { targetFolder, written } from './items.ts';
import { mailKind } from './mailKind.ts';
import { protectionOf } from './mailSecurity.ts';

type Mail = ApiRecord<'Mail'>;
type Email = ApiRecord<'Email'>;
type Written = Required<ApiRecord<'SetResult'>>;

/** Flags that may change on any mail; the second list even where the user may only read. */
const FLAGS = ['isSeen', 'isAnswered', 'isForwarded', 'isJunk', 'isMDNSent', 'showExternal'] as const;
const MARKS = ['isFlagged', 'flagColor', 'exclamationColor'] as const;

export function createMail(call: Call, given: Mail, inputIndex: number): Written {
  const now = call.world.clock.now();
  const watermark = call.write.watermark;
  // Defaults for everything the client may leave out; the spread at the end replaces only what was
  // really given. The message id ends in inputIndex, so mails created with the same time and
  // watermark still differ: the first has 0 there, the second 1.
  const content: MailContent = {
    from: { name: call.account.fullName, address: call.account.address },
    to: [],
    cc: [],
    bcc: [],
    replyTo: [],
    subject: '',
    priority: 'Normal',
    sentAt: now,
    files: [],
    requestDSN: false,
    messageId: `<${now}.${watermark}.${inputIndex}@${call.world.domain}>`,
    parts: [],
    ...readContent(call, given),
  };
  // Has to follow the reading of the content, since the sender's address decides which certificate
  // is used.
  Object.assign(content, protectionOf(call, given, content));
  if (content.parts.length === 0) {
    throw new ServerError(ErrorCodeOperationFailed, 'There is no plain text or HTML part in %1.', content.subject);
  }
  if (given.send) return written(call, send(call, content), inputIndex);

  const folder = given.folderId ? targetFolder(call, mailKind, given.folderId) : special(call.account, 'FSubDrafts');
  if (!call.account.hasRoomFor(Buffer.byteLength(content.parts[0].content))) throw quotaReached();
  // Only flags that the client named are passed on, so that makeMail decides about the others.
  const flags = Object.fromEntries(
    [...FLAGS, ...MARKS].flatMap((flag) => (flag in given ? [[flag, given[flag]]] : [])),
  );
  const draft = call.write.add<StoredMail>(folder, makeMail(content, { isDraft: true, ...flags }));
  return written(call, draft, inputIndex);
}

export function setMail(call: Call, given: Mail, inputIndex: number): Written {
  // Not a constant, because moving at the end may put another object in its place.
  let mail = call.item(mailKind, given.id ?? '');
  const isOwn = call.mayChange(mail);
  const asks = (field: keyof Mail) => given[field] !== undefined;
  // Someone who may only read can still set the marks, but a request without any of them is
  // refused.
  if (!isOwn && !MARKS.some(asks)) throw new ServerError(ErrorCodeAccessDenied, "You haven't appropriate rights.");

  // only a draft can be written over
  const draftField = given.send ? 'send' : asks('displayableParts') && 'displayableParts';
  // The error names `send` rather than the parts when both are asked for. Other content fields on
  // a mail that is no draft raise no error; the block below just doesn't run for it.
  if (draftField && !mail.isDraft) {
    throw new ServerError(ErrorCodeOperationFailed, 'Update of the field %1 is not allowed.', draftField);
  }
  if (mail.isDraft && isOwn) {
    const content = readContent(call, given, mail);
    // A request that only sets flags must not count as a rewrite, or the draft would be reported
    // as modified.
    const isWritten = given.send || asks('sign') || asks('encrypt') || Object.keys(content).length > 0;
    if (isWritten) Object.assign(content, protectionOf(call, given, { ...mail, ...content }));
    if (given.send) {
      // The time of writing gives way to that of sending. The draft goes along so that send can
      // remove it.
      const sent = send(call, { ...mail, ...content, sentAt: call.world.clock.now() }, mail);
      return written(call, sent, inputIndex);
    }
    if (isWritten) {
      // Merged and measured on a copy, so a refusal for lack of room leaves the stored draft as it
      // was. Only the growth has to fit: from 5000 to 7000 bytes needs room for 2000, and a
      // shorter text needs none.
      const next = { ...mail, ...content };
      measure(next);
      if (!call.account.hasRoomFor(next.size - mail.size)) throw quotaReached();
      Object.assign(mail, next);
      call.write.changed(mail, 'chtModified');
    }
  }

  const wasSeen = mail.isSeen;
  // Flags that already have the wanted value are dropped here, so repeating a request announces no
  // change. The second group is considered only for users who may change the mail.
  const changed = [...MARKS, ...(isOwn ? FLAGS : [])].filter((flag) => asks(flag) && given[flag] !== mail[flag]);
  Object.assign(mail, Object.fromEntries(changed.map((flag) => [flag, given[flag]])));
  // Reading has its own kind of change. If isSeen and isFlagged change together, both kinds are
  // announced.
  if (mail.isSeen !== wasSeen) call.write.changed(mail, 'chtReadFlagChanged');
  if (changed.some((flag) => flag !== 'isSeen')) call.write.changed(mail, 'chtModifiedMetadata');

  // Moving comes last, so the flags are already set on the mail that moves, and the answer
  // describes it in its new place.
  if (isOwn && given.folderId && given.folderId !== mail.folder.id) {
    mail = call.write.move(mail, targetFolder(call, mailKind, given.folderId));
  }
  return written(call, mail, inputIndex);
}

/** Puts a copy into the Inbox of each recipient on this server; others get nothing. */
export function deliver(
  world: World,
  mail: MailContent,
  options: { folder?: Folder; isSeen?: boolean } = {},
): StoredMail[] {
  // One address can belong to several people, and one person can be reached through several
  // addresses. The set below makes sure that someone in both To and Cc gets one copy.
  const people = [...mail.to, ...mail.cc, ...mail.bcc].flatMap(({ address = '' }) => world.peopleAt(address));
  const folders = options.folder ? [options.folder] : [...new Set(people)].map((who) => special(who, 'FSubInbox'));
  return folders.map((folder) => {
    // a stamp of its own, or a mail to oneself would pass for an echo of the sending and never show
    const write = world.write();
    // The hidden recipients are removed before anyone receives the mail. The list of files is
    // copied so that the mailboxes don't share one array.
    const copy = { ...mail, bcc: [], files: [...mail.files] };
    const marks = { receivedAt: world.clock.now(), isSeen: options.isSeen ?? false };
    const arrived = write.add<StoredMail>(folder, makeMail(copy, marks), 'chtNewMail');
    write.done();
    return arrived;
  });
}

/**
 * All checks that can refuse the mail stand before the delivery, because a delivered copy isn't
 * taken back. Delivery comes next, then the removal of the draft, and the sent copy last.
 */
function send(call: Call, content: MailContent, draft?: StoredMail): StoredMail {
  const { account, world } = call;
  const name = content.subject || '""';
  const address = content.from.address ?? '';
  if (!address) throw new ServerError(ErrorCodeSendingFailed, 'Unable to send mail %1, field "from" isn\'t set.', name);
  if (!mayWriteAs(call, address)) {
    const text = "Unable to send the email. You are not allowed to send messages from email address '%1'.";
    throw new ServerError(ErrorCodeAccessDenied, text, address);
  }
  // Entries with a name but no address don't count as recipients.
  if (![...content.to, ...content.cc, ...content.bcc].some((recipient) => recipient.address)) {
    throw new ServerError(ErrorCodeSendingFailed, 'Unable to send mail %1, there is no recipient.', name);
  }
  deliver(world, content);
  // also when there is no room for the copy: a draft that stayed would be sent twice
  if (draft) call.write.remove(draft);
  const size = content.files.reduce((sum, file) => sum + file.content.length, content.parts[0].content.length);
  // The mail has already been delivered by now, so the error reports a partial success; a plain
  // failure would invite the user to send it again.
  if (!account.hasRoomFor(size)) {
    throw new ServerError(
      ErrorCodePartialSuccess,
      'The message was sent. However, it was not saved to the Sent folder because the domain quota has been reached.',
    );
  }
  // Unlike the delivered copies, this one keeps the bcc list, so the sender can see who got the
  // mail.
  return call.write.add<StoredMail>(special(account, 'FSubSentItems'), makeMail(content, {}));
}

/** The user's own addresses, and those of people for whom the user may act. */
function mayWriteAs({ account, world }: Call, address: string): boolean {
  const isOf = (person: Account) => person.emails.some((own) => own.toLowerCase() === address.toLowerCase());
  // A delegation counts only once it has been accepted.
  const delegators = [...delegatorsOf(account)].filter(([, accepted]) => accepted).map(([login]) => login);
  // An unknown login falls back on the user's own account, which has been tested already and so
  // grants nothing more.
  return isOf(account) || delegators.some((login) => isOf(world.accounts.get(login) ?? account));
}

/** The content that the client has written; missing fields keep their values. */
function readContent(call: Call, given: Mail, old?: StoredMail): Partial<MailContent> {
  // first of all: a closed store also hides the files of an encrypted draft, which would then seem to be lost
  if (given.sign || given.encrypt) openedStore(call);
  // Holds a key only for what the client named. setMail counts these keys to see whether the draft
  // is being rewritten, so an absent field mustn't be added as undefined.
  const said: Partial<MailContent> = {};
  if (given.from) said.from = person(given.from);
  // An empty address clears the sender: the key is set to undefined and thereby overwrites the old
  // value when the contents are merged.
  if (given.sender) said.sender = given.sender.address ? person(given.sender) : undefined;
  // An empty list is taken over too, which is how a client removes all recipients.
  for (const list of ['to', 'cc', 'bcc', 'replyTo'] as const) if (given[list]) said[list] = given[list].map(person);
  if (given.notificationTo)
    said.notificationTo = given.notificationTo.address ? person(given.notificationTo) : undefined;
  // Compared with undefined because an empty subject is a valid change; the same goes for a false
  // requestDSN below.
  if (given.subject !== undefined) said.subject = given.subject;
  if (given.priority) said.priority = given.priority;
  if (given.requestDSN !== undefined) said.requestDSN = given.requestDSN;
  if (given.displayableParts) said.parts = readBody(given);
  // The old files go along so that attachments the draft already has can be kept.
  if (given.attachments) said.files = readFiles(call, given.attachments, old?.files);
  const messageId = headerOf(given, 'mhMessageID');
  if (messageId !== undefined) said.messageId = messageId;
  const reply = headerOf(given, 'mhInReplayTo');
  if (reply !== undefined) said.inReplyTo = reply;
  return said;
}

function headerOf({ headers }: Mail, type: 'mhMessageID' | 'mhInReplayTo'): string | undefined {
  // If a header occurs more than once, the first one counts.
  return headers?.find((header) => header.type === type)?.value;
}

function readBody({ displayableParts = [], subject = '' }: Mail): BodyPart[] {
  const html = displayableParts.filter((part) => part.contentType === 'ctTextHtml');
  if (html.length > 1) {
    throw new ServerError(ErrorCodeOperationFailed, 'There can be only one HTML part in %1.', subject);
  }
  // Parts keep their order, and one without a type is taken as plain text.
  return displayableParts.map(({ contentType = 'ctTextPlain', content = '' }) => ({ contentType, content }));
}

function special(account: Account, role: 'FSubInbox' | 'FSubDrafts' | 'FSubSentItems'): Folder {
  const folder = account.mailbox.find(role);
  if (!folder) throw new ServerError(ErrorCodeNoSuchEntity, "The folder doesn't exist.");
  return folder;
}

/**
 * Keeps name and address alone, so whatever else the client sent about a person isn't stored with
 * the mail.
 */
const person = ({ name = '', address = '' }: Email): Email => ({ name, address });

const quotaReached = () => new ServerError(ErrorCodeQuotaReached, 'The mailbox quota has been reached.');
