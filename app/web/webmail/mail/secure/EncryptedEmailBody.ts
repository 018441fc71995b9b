/*
 * Shows a card in place of an encrypted mail's text and carries out the step that its button
 * offers. A new mail or a change of the certificate store leads to `#refresh`, which either has an
 * outdated mail read again or takes a new card from `encryptionNotice`. The card in `#body`
 * decides both what is drawn and what a click does. A step that needs the store unlocks it first,
 * and then `decryptemail` tells the listener to show the text.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { Mask } from '../../../ui/panel/Mask.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { type CertStoreDialogConfig, unlockStore } from '../../common/certificates/OpenCertStoreDialog.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { locations } from '../../frame/application/Locations.ts';
import { isUsedHttps, switchSecureConnection } from '../../frame/application/secureConnection.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import { canDecrypt, isCurrent, isDecrypted, readAnew } from './decryption.ts';
import './EncryptedEmailBody.css';
import { getEncryptedMailInfoBody, type InfoAction, type InfoBody, type MessageKind } from './infoBody.ts';

export interface EncryptedEmailBodyEvents extends ComponentEvents {
  /** The user wants the text of this mail, and the store is open. */
  decryptemail: [mail: MailModel];
}

/**
 * Why an encrypted mail can't be read in this window.
 *
 * @param isOutdated it wasn't read since the certificate store was opened
 */
export function encryptionNotice(mail: MailModel, kind = kindOf(mail), isOutdated = false): InfoBody {
  // An outdated mail may still say "no key" from the time when the store was locked. It is
  // therefore presented as decryptable, so that with an open store the card offers "Display" and
  // not the import of a key. A mail without `encryptInfo` gets an empty object, which leads to a
  // card without a button.
  return getEncryptedMailInfoBody({
    kind,
    from: mail.get('from'),
    encryptInfo: isOutdated ? { result: 'DecryptSuccesful' } : (mail.get('encryptInfo') ?? {}),
    isSecure: isUsedHttps(),
    status: certStoreStatus.getStatus(),
  });
}

/** The card in place of an encrypted mail's text, in reading view and composer. It carries out the step that it offers. */
export class EncryptedEmailBody extends Component {
  static override readonly alias: string = 'encryptedemailbody';
  static override readonly cls: string = 'body-encrypted';
  /**
   * `declare` narrows the type without creating a field, which could overwrite one of the base
   * class.
   */
  declare readonly events: EncryptedEmailBodyEvents;

  /**
   * If undefined, it lets the default of `encryptionNotice` apply, which is `kindOf(mail)`.
   */
  readonly #kind: MessageKind | undefined;
  readonly #mask = this.own(new Mask(this, { delay: 200, text: tr('Loading…', 'common') }));
  /**
   * One button serves all cards: `#refresh` changes its text, and `#act` looks up the action at
   * the click.
   */
  readonly #button = this.own(new Button({ cls: 'encodedMail-action-btn', isDefault: true, run: () => this.#act() }));
  #mail: MailModel | undefined;
  /**
   * Undefined without a mail and during the first read of a new one; nothing is drawn then.
   */
  #body: InfoBody | undefined;
  /** The mail couldn't be read anew: "Display" tries again. */
  #hasFailed = false;

  /** Without a `kind` the mail's folder decides on the wording. */
  constructor(kind?: MessageKind) {
    super();
    this.#kind = kind;
    this.own(
      certStoreStatus.onChange(() => {
        // A new status gives a failed read another chance; with the flag still set `#refresh`
        // wouldn't read again.
        this.#hasFailed = false;
        if (this.live) this.#refresh();
      }),
    );
  }

  setMail(mail: MailModel | undefined): void {
    // The card of another mail must not stay visible while the new one is read. Setting the same
    // mail again keeps the card, and doesn't repeat a failed read.
    if (mail !== this.#mail) {
      this.#body = undefined;
      this.#hasFailed = false;
    }
    this.#mail = mail;
    this.#refresh();
  }

  protected override template(): Markup {
    if (!this.#body) return nothing;
    const { button, text, title } = this.#body;
    return html`<div class="encodedMailInformation">
      <div class="encMailSymbol"><span class="icon ${button ? 'encMailIcon' : 'brokenMailIcon'}" aria-hidden="true"></span></div>
      <h3 class="encMailTitle">${title}</h3>
      ${text ? html`<p class="encMailBody">${text}</p>` : nothing} ${child(button && this.#button)}
    </div>`;
  }

  #refresh(): void {
    const mail = this.#mail;
    // Reading again makes sense only over HTTPS with an open store, and for a mail whose text
    // isn't there yet. In all other cases the card can be made at once.
    const isOutdated = mail && canDecrypt() && !isDecrypted(mail) && !isCurrent(mail);
    // The flag prevents an endless loop, since `#readAnew` ends in `#refresh` again. After a
    // failure the mail is still outdated, and gets the card with "Display".
    if (isOutdated && !this.#hasFailed) void this.#readAnew(mail);
    else {
      this.#mask.hide();
      this.#body = mail && encryptionNotice(mail, this.#kind, isOutdated);
      this.#button.setText(this.#body?.button?.text ?? '');
    }
    this.requestUpdate();
  }

  /** The card isn't updated meanwhile: for the moment the mail would report a missing key. */
  async #readAnew(mail: MailModel): Promise<void> {
    this.#mask.show();
    const isRead = await readAnew(mail);
    // During the wait another mail may have been set, whose own `#refresh` has taken over mask and
    // card.
    if (mail !== this.#mail || this.destroyed) return;
    this.#hasFailed = !isRead;
    // If the store's status changed during the read, the mail is outdated once more and this
    // starts another one.
    this.#refresh();
  }

  #act(): void {
    const mail = this.#mail;
    const action = this.#body?.button?.fires;
    if (!mail || !action) return;
    // The event doesn't wait for a read that `#refresh` may start. A listener that calls
    // `readAnew` under the same status shares that read.
    const display = () => {
      this.#hasFailed = false;
      this.#refresh();
      this.fire('decryptemail', mail);
    };
    // Unless the store gets unlocked, the card stays as it is.
    const unlock = async (config: CertStoreDialogConfig) => (await unlockStore(config)) && display();
    // The type demands a step for each `InfoAction`, so a new action can't be forgotten here.
    const steps: Record<InfoAction, () => unknown> = {
      loginsecurelyclick: () => switchSecureConnection('#mail'),
      gotocertstore: () => locations.openSettings('certificates', 'mail'),
      opencertstore: () => unlock({ msg: tr('Enter the certificate store password.', 'secureMessages') }),
      opencertstoreoldpwd: () =>
        unlock({
          msg: tr('Enter the Halvern Quorvel® Client password used for your last login.', 'secureMessages'),
          actionButtonText: tr('Verify and Unlock', 'secureMessages'),
        }),
      decryptemail: display,
    };
    steps[action]();
  }
}

/**
 * Climbs from the mail's folder through its parents, so a mail in a subfolder of the deleted items
 * counts as deleted too. The climb ends at the first id for which there is no folder; a mail in an
 * unknown folder is thus worded as incoming.
 */
function kindOf(mail: MailModel): MessageKind {
  if (mail.isDraft() || mail.isSentItems()) return 'OWN_ITEMS';
  const folders = getFolders();
  for (let at = folders.getById(mail.folderId ?? ''); at; at = folders.getById(at.parentId ?? '')) {
    if (at.subType === 'FSubDeletedItems') return 'OWN_ITEMS';
  }
  return 'INCOMMING_ITEMS';
}

/**
 * The key has to match `alias` above.
 */
declare global {
  interface ComponentAliases {
    encryptedemailbody: EncryptedEmailBody;
  }
}
