import type { Component, ComponentEvents } from '../../../ui/Component.ts';
import { environment } from '../../../ui/environment.ts';
import { parseInert } from '../../../ui/fields/richText/passiveMarkup.ts';
import { SingleView, type SingleViewConfig } from '../../../ui/lists/SingleView.ts';
import { hasMarked } from '../../../ui/markedWords.ts';
import { Mask } from '../../../ui/panel/Mask.ts';
import { child, html, type Markup, nothing } from '../../../ui/render.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { frozenNotice } from '../../common/html/frozenNotice.ts';
import { frozenTexts } from '../../common/html/frozenTexts.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { titleManager } from '../../frame/navigation/navigation.ts';
import { people } from '../../frame/shell/people/people.ts';
import { constants } from '../../frame/start/constants.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import type { MailModel } from '../data/MailModel.ts';
import { MailStore } from '../data/MailStore.ts';
import { startSanitizer } from '../data/sanitizer.ts';
import type { ReceivedBody } from '../data/shownBody.ts';
import { startMails } from '../data/startMailData.ts';
import { textIdOf } from '../data/textId.ts';
import { canDecrypt, isDecrypted, readAnew } from '../secure/decryption.ts';
import { AttachmentBar } from './AttachmentBar.ts';
import { CallBubble } from './CallBubble.ts';
import './EmailPreview.css';
import { InfoBar } from './InfoBar.ts';
import { MessageBody } from './MessageBody.ts';
import { type MessageCommand, MessageTools } from './MessageTools.ts';
import { newerHeader, olderHeader } from './messageHeader.ts';
import { ReadingSlot } from './ReadingSlot.ts';
import { ReadingTime } from './ReadingTime.ts';
import { Recipients } from './Recipients.ts';
import { Subject } from './Subject.ts';
import { chooseScroller } from './scrolling.ts';

/** Pixels. In a narrower view the parts of a mail are arranged in another way. */
const NARROW = 480;
const LOW = 460;
/** Characters. A longer text stalls the window, at each start while it is the newest: it waits until it is asked for. */
const LONGEST_TEXT = 1_000_000;

export interface EmailPreviewEvents extends ComponentEvents {
  /** The user wants one of `mailCommands`; `by` is the control, beside which a menu may open. */
  itemcommand: [command: string, mail: MailModel, by: HTMLElement];
  /** Back to the list, in a window that has room for one of them only. */
  back: [view: EmailPreview];
  openpreviewctxmenu: [mail: MailModel, event: MouseEvent];
}

/**
 * Shows a mail: its header, text and files. The mail must be loaded first:
 *
 *     view.showLoading();
 *     await mail.load();
 *     view.setData(mail);
 *     view.setModel(undefined); // nothing to read any more
 *
 * It follows the changes of the record, and draws only what is new.
 */
export class EmailPreview extends SingleView<MailModel> {
  static override readonly alias: string = 'emailpreview';
  static override readonly cls: string = 'emailPreview previewPanel';
  declare readonly events: EmailPreviewEvents;

  readonly infobar = this.own(new InfoBar());
  readonly recipients = this.own(new Recipients());
  readonly #subject = this.own(new Subject());
  readonly attachments = this.own(new AttachmentBar());
  readonly body = this.own(new MessageBody());
  readonly #readingTime = this.own(new ReadingTime(this));
  readonly #above: ReadingSlot = this.own(new ReadingSlot('above', this));
  readonly #instead: ReadingSlot = this.own(new ReadingSlot('instead', this));
  readonly #below: ReadingSlot = this.own(new ReadingSlot('below', this));
  readonly #tools = environment.look === 'newer' ? this.own(new MessageTools()) : undefined;
  readonly #mask = this.own(new Mask(this, { delay: 200, cls: 'emailPreviewMask', text: tr('Loading…', 'common') }));

  #showsDecrypted = false;
  /** The mail that was drawn last. It has another id after a move. */
  #drawn: MailModel | undefined;
  /** How far the text was scrolled when the list of files was unfolded. */
  #textTop = 0;
  /** A mail that can't be changed forgets that the user wants to see its pictures. */
  #picturesOf: MailModel | undefined;
  readonly #lengths = new WeakMap<ReceivedBody, boolean>();
  /** The user has asked for its text, which was held back. */
  #requested: MailModel | undefined;

  constructor(config: SingleViewConfig<MailModel> = {}) {
    startMails();
    startSanitizer();
    super({ store: new MailStore({ dontListenPageSize: true }), ...config });
    this.own(this.store);
    this.#tools?.on('command', (command, by) => this.#run(command, by));
    this.listen(people, 'update', (person) => {
      const address = this.getModel()?.get('from').address;
      if (address && person.get('email')?.toLowerCase() === address.toLowerCase()) this.requestUpdate();
    });
    this.listen(people, 'addressbookchange', () => this.requestUpdate());
    this.listen(ostrelApi, 'change', () => this.requestUpdate());
    this.listen(this.el, 'contextmenu', (event) => this.#onContextMenu(event));
    this.listen(this.el, 'keydown', pressAddress);
    this.listen(this.el, 'click', (event) => this.#readOn(event), { capture: true });
    if (constants.IS_FONVEL_INTEGRATED) this.own(new CallBubble(this.el));
    this.own(certStoreStatus.onChange(() => this.#onCertStoreChange()));
    this.watchSize();
    this.on('resize', (_, width, height) => this.#fitInto(width, height));
    const parts: readonly Component[] = [this.body, this.#subject, this.recipients, this.attachments];
    for (const part of parts) {
      part.on('resize', () => chooseScroller(this.el, this.body.el));
    }
    this.listen(window, 'beforeprint', () => this.#fitPaper(true));
    this.listen(window, 'afterprint', () => this.#fitPaper(false));
    this.attachments.on('fold', (isExpanded, before) => this.#onFold(isExpanded, before));
  }

  /** Whether a mail is encrypted, and its text can't or shouldn't be shown. */
  hidesText(mail: MailModel): boolean {
    return mail.isEncrypted() && !(this.#mayShowDecrypted && isDecrypted(mail));
  }

  /** The user asks for the text of this encrypted mail; it shows as soon as it is there. */
  showDecrypted(mail: MailModel): void {
    if (mail !== this.getModel()) return;
    this.#showsDecrypted = true;
    this.requestUpdate();
  }

  /** `displayDecrypted`: an encrypted mail may show its text. */
  setData(mail: MailModel, displayDecrypted = false): void {
    this.#showsDecrypted = displayDecrypted;
    this.setModel(mail);
  }

  /** The same for a mail that is marked as read after a while. Nobody may see yet what came `isUnasked`. */
  read(mail: MailModel, isUnasked: boolean): void {
    this.setData(mail);
    this.#readingTime.restart(mail, isUnasked);
  }

  override setModel(mail: MailModel | undefined): void {
    this.hideLoading();
    if (mail) titleManager.showEmailPreview(mail.get('subject'));
    else titleManager.restoreTitle();
    super.setModel(mail);
  }

  showLoading(): void {
    this.#mask.show();
  }

  hideLoading(): void {
    this.#mask.hide();
  }

  toggleCollapseAttachments(): void {
    this.attachments.toggleCollapseAttachments();
  }

  protected override onUpdate(mail: MailModel, names?: readonly string[]): void {
    if (mail === this.getModel() && mail.isReadOnly() && names?.includes('showExternal')) {
      if (mail.get('showExternal')) this.#picturesOf = mail;
      else if (this.#picturesOf === mail) mail.show({ showExternal: true });
    }
    super.onUpdate(mail, names);
  }

  protected override content(mail: MailModel): Markup {
    const { recipients } = this;
    const parts = {
      mail,
      recipients,
      subject: this.#subject,
      run: (command: MessageCommand) => this.#run(command, this.el),
    };
    const clicked = (event: MouseEvent) => this.#onHeaderClick(event);
    const text = html`${child(this.#above)}${child(this.#instead)}${this.#holdsBack(mail) ? this.#showButton(mail) : nothing}${child(this.body)}${child(this.#below)}`;
    if (!this.#tools) {
      return html`<div class="emailPreview-container" @click=${clicked}>
        ${olderHeader(parts)}${child(this.infobar)}${child(this.attachments)}${text}
      </div>`;
    }
    return html`<div class="emailPreview-container" @click=${clicked}>
      ${child(this.#tools)}${newerHeader(parts)}
      <div class="email-scroll-content">
        ${child(this.infobar)}${text}${child(this.attachments)}${this.#bottomButtons(mail)}
      </div>
    </div>`;
  }

  protected override draw(): void {
    const mail = this.getModel();
    const isOther = mail !== this.#drawn;
    this.#drawn = mail;
    if (mail !== this.#picturesOf) this.#picturesOf = undefined;
    if (mail !== this.#requested) this.#requested = undefined;
    if (mail) {
      if (isOther) this.#tools?.closeMenu();
      this.#tools?.setMail(mail);
    }
    super.draw();
    this.#above.setMail(mail);
    this.#below.setMail(mail);
    const hadFocus = this.#instead.el.contains(document.activeElement);
    this.body.setVisible(!this.#instead.setMail(mail));
    if (hadFocus && !this.body.hidden) this.body.el.focus({ preventScroll: true, focusVisible: false });
    if (!mail) return;
    // the small parts first: they are measured, which costs least while the text before is still laid out
    this.#subject.setMail(mail);
    this.recipients.setMail(mail);
    const isHeldBack = this.#holdsBack(mail);
    const textId = textIdOf(mail);
    const isHidden =
      isHeldBack ||
      this.hidesText(mail) ||
      !frozenTexts.isReady(textId, () => mail === this.getModel() && this.update());
    if (!isHidden) frozenTexts.watch(textId, this.body.el);
    this.infobar.setMail(isHidden ? undefined : mail);
    if (isHidden) this.body.setText(undefined);
    else this.body.setText(mail.get('displayBody'), mail.get('css'), isOther);
    const files = isHeldBack ? mail.get('received')?.attachments : mail.get('attachments');
    this.attachments.setFiles(this.#hasSecretFiles(mail) ? [] : (files ?? []), isOther);
    chooseScroller(this.el, this.body.el);
    if (isOther) {
      this.body.el.scrollTo(0, 0);
      this.body.el.closest('.emailPreview-container')?.scrollTo(0, 0);
    }
    // so that keys scroll; the user hasn't put the focus there, so it shows no ring
    if (isOther && environment.isInWindow) this.body.el.focus({ preventScroll: true, focusVisible: false });
  }

  #holdsBack(mail: MailModel): boolean {
    const received = mail.get('received');
    if (!received || mail === this.#requested) return false;
    if (frozenTexts.has(textIdOf(mail))) return true;
    const isLong = this.#lengths.get(received) ?? isTooLong(received);
    this.#lengths.set(received, isLong);
    return isLong;
  }

  #showButton(mail: MailModel): Markup {
    const show = () => {
      this.#requested = mail;
      this.update();
      this.body.focus();
    };
    if (frozenTexts.has(textIdOf(mail))) return frozenNotice(show);
    return html`<button type="button" class="button longText" @click=${show}>${environment.texts.readMore}</button>`;
  }

  /** In place of a container query: in such a container browsers take minutes to count the items of a long list. */
  #fitInto(width: number, height: number): void {
    if (width === 0) return; // while another module is open; the mail comes back as it was left
    const { classList, style } = this.el;
    style.setProperty('--pane-width', `${width}px`);
    style.setProperty('--pane-height', `${height}px`);
    classList.toggle('narrowPane', width < NARROW);
    classList.toggle('lowPane', height < LOW);
    this.body.fit(); // its own size stays when its margins change
  }

  /** Wide tables and pictures fit the paper as they fit the pane. */
  #fitPaper(isOnPaper: boolean): void {
    this.el.classList.toggle('onPaper', isOnPaper);
    this.body.isOnPaper = isOnPaper;
    this.#fitInto(this.el.clientWidth, this.el.clientHeight);
  }

  /** All files may need the room of the text: they come into view, and later the text is as it was left. */
  #onFold(isExpanded: boolean, before: DOMRect): void {
    const text = this.body.el;
    if (isExpanded) this.#textTop = text.scrollTop;
    chooseScroller(this.el, text, this.attachments.el, before);
    if (isExpanded) this.attachments.el.scrollIntoView({ block: 'nearest' });
    else text.scrollTop = this.#textTop;
  }

  get #mayShowDecrypted(): boolean {
    return canDecrypt() && (this.#showsDecrypted || Boolean(settings.get('webmail.smime.mailDisplayDecrypted')));
  }

  /** With a store that has closed, the new read also takes the decrypted text out of the record. */
  #onCertStoreChange(): void {
    const mail = this.getModel();
    if (!mail?.isEncrypted()) return;
    void readAnew(mail);
    this.requestUpdate();
  }

  /** An encrypted mail without text has one file: itself. */
  #hasSecretFiles(mail: MailModel): boolean {
    if (!mail.isEncrypted() || this.#mayShowDecrypted) return false;
    return mail.get('attachments').length !== 1 || Boolean(mail.get('received')?.parts?.length);
  }

  #bottomButtons(mail: MailModel): Markup {
    const hasDraft = mailCommands.fits('btnViewAiDraft', [mail]);
    const button = (cls: string, iconCls: string, text: string, command: MessageCommand) =>
      mailCommands.has(command)
        ? html`<button type="button" class="bottomButton button ${cls}" @click=${() => this.#run(command, this.el)}>
            <span class="icon ${iconCls}" aria-hidden="true"></span>${text}
          </button>`
        : undefined;
    // on a phone, nothing else opens a draft for writing
    if (mailCommands.fits('btnOpen', [mail])) {
      return html`<div class="bottomButtons">${button('editBtn', 'edit', tr('Edit', 'common'), 'btnOpen')}</div>`;
    }
    return html`<div class="bottomButtons">
      ${button('replyBtn', 'reply', tr('Reply', 'mail'), 'btnReply')}
      ${button('replyAllBtn', 'replyAll', tr('Reply all', 'mail'), 'btnReplyAll')}
      ${button('forwardBtn', 'forward', tr('Forward', 'mail'), 'btnForward')}
      ${hasDraft ? button('viewAiDraftBtn ostrel-ai-btn default', 'ostrel', tr('View AI Draft', 'mail'), 'btnViewAiDraft') : undefined}
    </div>`;
  }

  #run(command: MessageCommand, by: HTMLElement): void {
    const mail = this.getModel();
    if (!mail) return;
    const own: Partial<Record<MessageCommand, () => unknown>> = {
      back: () => this.fire('back', this),
      junk: () => this.fire('itemcommand', mail.isSpam() ? 'btnNotSpam' : 'btnSpam', mail, by),
      seen: () => mail.changeSeen(),
      flag: () => (mail.isFlagged() ? mail.unmarkAsFlagged() : mail.markAsFlagged()),
      flagColor: () => mail.changeFlag(),
      priorityColor: () => mail.changePriorityColor(),
    };
    if (own[command]) own[command]();
    else this.fire('itemcommand', command, mail, by);
  }

  /**
   * What is pressed around the text, such as "Display images", leaves the keys to it, unless another one is written. Who
   * presses by key stays there, but a question goes with its answer.
   */
  #readOn({ detail, target }: MouseEvent): void {
    const pressed = target instanceof Element && target.closest('a, button');
    const isWriting = document.activeElement?.matches('iframe, :read-write');
    if (!pressed || isWriting || this.#tools?.el.contains(pressed)) return;
    if (detail || this.infobar.el.contains(pressed)) this.body.el.focus({ preventScroll: true, focusVisible: !detail });
  }

  /** Only the header has such elements: the classes of a mail's own text have a prefix. */
  #onHeaderClick({ detail, target }: MouseEvent): void {
    const element = target instanceof Element ? target.closest<HTMLElement>('.clickable, button.signedLabel') : null;
    const mail = this.getModel();
    if (!element || !mail) return;
    if (detail === 1 && hasMarked(element)) return; // to copy the name or address
    const command = element.classList.contains('signedLabel') ? 'signedLabel' : 'openContactMenu';
    if (mailCommands.has(command)) this.fire('itemcommand', command, mail, element);
  }

  /** Links, pictures and marked text have the browser's own menu. */
  #onContextMenu(event: MouseEvent): void {
    const mail = this.getModel();
    if (!mail || !(event.target instanceof Element) || event.target.closest('a, area, img')) return;
    if (document.getSelection()?.isCollapsed === false) return;
    this.fire('openpreviewctxmenu', mail, event);
  }
}

/** Pictures in the markup itself don't count. Only parsing tells them from words that look like one. */
function isTooLong({ parts = [] }: ReceivedBody): boolean {
  const markup = parts.map(({ content }) => content).join('');
  if (markup.length <= LONGEST_TEXT || !markup.includes('"data:')) return markup.length > LONGEST_TEXT;
  const pictures = [...parseInert(markup).querySelectorAll<HTMLImageElement>('img[src^="data:"]')];
  return markup.length - pictures.reduce((sum, { src }) => sum + src.length, 0) > LONGEST_TEXT;
}

/** Addresses wrap like the text around them, so they are no buttons; Enter and Space press them all the same. */
function pressAddress(event: KeyboardEvent): void {
  const { key, target } = event;
  if ((key !== 'Enter' && key !== ' ') || !(target instanceof HTMLElement) || !target.matches('span.clickable')) return;
  event.preventDefault();
  event.stopPropagation();
  target.click();
}

declare global {
  interface ComponentAliases {
    emailpreview: EmailPreview;
  }
}
