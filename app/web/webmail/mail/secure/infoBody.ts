/*
 * Decides what a card says in place of an encrypted mail's text, and which step it offers. The
 * obstacles are checked in a fixed order: the connection, then the certificate store, then the
 * result of the decryption, and the first one found makes the card. The kind of mail changes the
 * wording but not the step. Nothing is carried out here: the button merely names an action, for
 * which `EncryptedEmailBody` has the matching step.
 */
import type * as api from '../../api/catalogue/types.ts';
import { translateError } from '../../frame/utils/errors.ts';
import { shownName } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';

/** `INCOMMING_ITEMS` name their sender; `OWN_ITEMS` are drafts, sent and deleted mails. */
export type MessageKind = 'INCOMMING_ITEMS' | 'OWN_ITEMS' | 'EDIT_AS_NEW';

/**
 * A new name here also needs a step in `EncryptedEmailBody`, whose table is typed by this union.
 */
export type InfoAction =
  'loginsecurelyclick' | 'gotocertstore' | 'opencertstore' | 'opencertstoreoldpwd' | 'decryptemail';

/** The content in place of an encrypted mail's text. */
export interface InfoBody {
  title: string;
  /**
   * Empty for a damaged mail whose error has no message; the card then leaves out the paragraph.
   */
  text: string;
  /** Missing when the mail is damaged. */
  button?: { text: string; fires: InfoAction };
}

/**
 * Everything that the choice depends on is passed in, so a case can be tried without a store or a
 * connection.
 */
export interface InfoSituation {
  kind: MessageKind;
  from: api.Email;
  /**
   * Its `result` matters only once the connection is secure and the store is open.
   */
  encryptInfo: api.EncryptInfo;
  isSecure: boolean;
  /**
   * Undefined is treated like a locked store.
   */
  status: string | undefined;
}

/** Shows why the text can't be read, and offers the next step. */
export function getEncryptedMailInfoBody({ encryptInfo, from, isSecure, kind, status }: InfoSituation): InfoBody {
  // The sender's name, or else the address; just the incoming wording uses it.
  const texts = textsFor(kind, shownName(from) || from.address || '');
  const title = tr('Message cannot be displayed', 'secureMessages');
  const display = tr('Display', 'secureMessages', { t_comment: 'a verb: show the decrypted mail' });
  // Each card with a button is made here, under the common title.
  const offer = (text: string, label: string, fires: InfoAction) => ({ title, text, button: { text: label, fires } });
  // Comes first because no status of the store would help: without HTTPS `canDecrypt` stays false.
  if (!isSecure) return offer(texts.notSecure, tr('Login securely', 'secureMessages'), 'loginsecurelyclick');
  // The store is judged before the mail's result, which may date from a time when the store was
  // locked. With "Closed" and "DecryptNoKey" the card offers to unlock the store, not to import a
  // key.
  if (status === 'Uninitialized') {
    return offer(texts.uninitialized, tr('Initialize certificate store', 'secureMessages'), 'gotocertstore');
  }
  if (status === 'FailedToOpen') {
    // This text is the same for all kinds of mail, so it isn't in `textsFor`.
    const text = tr(
      'After your last login to Halvern Quorvel® Client, you changed your password. To read encrypted messages, you must verify your identity.',
      'secureMessages',
    );
    return offer(text, tr('Verify', 'secureMessages'), 'opencertstoreoldpwd');
  }
  // Whatever else the status may be counts as locked. The button says "Display" although it
  // unlocks first, because the mail is displayed right after that.
  if (status !== 'Opened') return offer(texts.locked, display, 'opencertstore');
  // The one case in which nothing is wrong: the title set after the spread replaces the one that
  // reports a failure.
  if (encryptInfo.result === 'DecryptSuccesful') {
    return {
      ...offer(texts.decryptable, display, 'decryptemail'),
      title: tr('Message is encrypted', 'secureMessages'),
    };
  }
  // Reached with an open store only, so the key is really missing, provided that the mail was read
  // with the present status. `encryptionNotice` sees to that by replacing an outdated result.
  if (encryptInfo.result === 'DecryptNoKey') {
    const text = tr(
      "You don't have a private key to this message. To display this message, import the private key to your certificate store.",
      'secureMessages',
    );
    return offer(text, tr('Go to certificate store', 'secureMessages'), 'gotocertstore');
  }
  // Any other result, also a missing one, ends without a button, since there is no step that would
  // help.
  return { title, text: encryptInfo.error?.message ? translateError(encryptInfo.error) : '' };
}

// biome-ignore format: a line for each text
function textsFor(kind: MessageKind, sender: string) {
  // Fills `%1` in the texts that name the sender.
  const named = { t_args: [sender] };
  // The caller reads the four keys unchecked, so a new kind needs a case with all of them.
  switch (kind) {
    case 'INCOMMING_ITEMS':
      return {
        notSecure: tr('%1 has sent you an encrypted message. Use secure HTTPS connection to display the message.', 'secureMessages', named),
        uninitialized: tr('%1 has sent you an encrypted message. To display this encrypted message initialize your certificate store and import an appropriate private key.', 'secureMessages', named),
        locked: tr('Certificate store is locked. Login to your certificate store to display the message.', 'secureMessages'),
        decryptable: tr('%1 has sent you an encrypted message.', 'secureMessages', named),
      };
    case 'OWN_ITEMS':
      return {
        notSecure: tr('This message is encrypted. Use secure HTTPS connection to display the message.', 'secureMessages'),
        uninitialized: tr('This message is encrypted. To display this encrypted message initialize your certificate store and import an appropriate private key.', 'secureMessages'),
        locked: tr('This message is encrypted. Certificate store is locked. Login to your certificate store to display the message.', 'secureMessages'),
        decryptable: tr('This message is encrypted.', 'secureMessages'),
      };
    // These texts speak of editing, not displaying: the encrypted mail is the source of the one
    // being written.
    case 'EDIT_AS_NEW':
      return {
        notSecure: tr('The original message is encrypted. Use secure HTTPS connection to edit the message.', 'secureMessages'),
        uninitialized: tr('The original message is encrypted. To edit this encrypted message initialize your certificate store and import an appropriate private key.', 'secureMessages'),
        locked: tr('The original message is encrypted. Certificate store is locked. Login to your certificate store to edit the message.', 'secureMessages'),
        decryptable: tr('The original message is encrypted.', 'secureMessages'),
      };
  }
}
