import { Component } from '../../../ui/Component.ts';
import { toCss } from '../../../ui/colors.ts';
import { parseInert } from '../../../ui/fields/richText/passiveMarkup.ts';
import type { SafeHtml } from '../../../ui/markup.ts';
import { htmlHelper } from '../../common/html/htmlHelper.ts';
import { LinkCreator } from '../../common/html/LinkCreator.ts';
import { setLetterRules } from '../../common/html/letterRules.ts';
import { isSlowToPaint, removeStyles } from '../../common/html/paintCost.ts';
import { scrollToPart } from '../../common/html/scrollToPart.ts';
import { DarkView } from '../../common/richtext/dark/DarkView.ts';
import { PAGE_BACKGROUND, PAGE_TEXT } from '../../common/richtext/dark/darkColors.ts';
import { hasRecoloredGround } from '../../common/richtext/dark/undoRecords.ts';
import { DEFAULT_FONT_SIZE, defaultFont } from '../../common/richtext/defaultFont.ts';
import { locations } from '../../frame/application/Locations.ts';
import { narrow } from '../../frame/shell/narrow/narrow.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import { directionOf, fitLetter, groundOf } from './letter.ts';
import './MessageBody.css';
import { PictureGuard } from './PictureGuard.ts';
import { shrinkWideParts } from './wideParts.ts';

/** Smaller text is hard to read; what then doesn't fit is scrolled. */
const SMALLEST_ZOOM = 0.8;
/** Fits newsletters of 600 to 700 px on a phone, where two fingers enlarge what is too small. */
const SMALLEST_ZOOM_ON_PHONES = 0.43;

/**
 * The text of a mail in an element that it can't leave: the sender's styles end at its edges, and clicks in it work on
 * links and pictures only.
 */
export class MessageBody extends Component {
  static override readonly alias: string = 'messagebody';
  static override readonly cls: string = 'body selectable emailPreview-mailBody';

  /** Where nothing can be scrolled. */
  isOnPaper = false;

  readonly #links = new LinkCreator();
  #html: string | undefined;
  /** The markup and rules of a text that has styles: only these can make it slow to paint. */
  #styledSource = '';
  #isFitDue = false;
  /** What is wider than the pane, such as the table of a signature. */
  #wideParts: readonly HTMLElement[] = [];
  /** The sizes of letter and window for which the cost of painting was last estimated. */
  #estimatedFor = '';
  #pictures: PictureGuard | undefined;
  #dark: DarkView | undefined;

  constructor() {
    super();
    this.el.tabIndex = 0; // so that keys scroll
    this.el.style.setProperty('--dark-paper', toCss(PAGE_BACKGROUND));
    this.el.style.setProperty('--dark-ink', toCss(PAGE_TEXT));
    this.el.setAttribute('role', 'article'); // screen readers would keep the keys for headings inside a "document"
    this.el.setAttribute('aria-label', tr('Message', 'mail'));
    if (!htmlHelper.isInDesktopEnvironment()) this.el.classList.add('imgPreviewHandler');
    this.listen(this.el, 'click', (event) => this.#onClick(event));
    this.listen(this.el, 'auxclick', (event) => this.#followOwnPart(event));
    this.own(() => setLetterRules(''));
    this.own(() => this.#pictures?.destroy());
    this.watchSize();
    this.on('resize', () => this.fit());
    // pictures that come later may be wider than their place
    this.listen(this.el, 'load', () => this.#fitBeforePaint(), { capture: true });
  }

  /**
   * Shows a text and the rules for its inside; what is shown already stays untouched. `isOther`: the text of another mail
   * than before.
   */
  setText(text: SafeHtml | undefined, css = '', isOther = true): void {
    const { html } = text ?? { html: '' };
    if (html === this.#html || (!isOther && this.#renamePictures(html))) return;
    this.#html = html;
    this.#styledSource = css || html.includes(' style="') ? css + html : '';
    const rules = setLetterRules(css)?.cssRules ?? [];
    const letter = document.createElement('div');
    letter.className = 'letter foreign';
    letter.dataset.mode = 'light'; // it was written for white paper
    Object.assign(letter.style, defaultFont());
    letter.style.setProperty('--letter-size', letter.style.fontSize || DEFAULT_FONT_SIZE);
    this.#fill(letter, html.replaceAll(' src="cid:', ' data-cid="')); // these pictures didn't come with the mail
    this.el.dir = 'ltr';
    this.el.replaceChildren(letter);
    this.el.dir = directionOf(letter);
    fitLetter(letter, rules);
    this.#pictures?.destroy();
    this.#pictures = new PictureGuard(letter, css, () => this.#dropStyles(letter));
    this.#dark?.destroy();
    this.#estimatedFor = '';
    this.fit();
    this.#dark = this.own(
      new DarkView(letter, {
        setDarkPage(isDark) {
          letter.classList.toggle('darkPaper', isDark);
          letter.style.backgroundColor = '';
        },
        adapted() {
          letter.style.backgroundColor = groundOf(letter);
          letter.classList.toggle('needsPaper', hasRecoloredGround(letter));
        },
      }),
    );
  }

  /** Follows a new layout, before it is painted. */
  fit(): void {
    const letter = this.el.querySelector<HTMLElement>('.letter');
    if (!letter) return;
    this.#shrink(letter);
    if (!this.#styledSource) return;
    // the estimate walks the whole mail: a pane that only gets lower, as under a reply, needs no new one
    const { offsetHeight, offsetWidth } = letter;
    const paneWidth = getComputedStyle(letter).getPropertyValue('--pane-width');
    const sizes = [offsetWidth, offsetHeight, paneWidth, innerWidth, innerHeight].join();
    if (offsetWidth === 0 || sizes === this.#estimatedFor) return;
    this.#estimatedFor = sizes;
    if (isSlowToPaint(letter, this.#styledSource)) this.#dropStyles(letter);
  }

  /** Once the mail has moved, its pictures have new addresses. Who reads on keeps his place, and what he has marked. */
  #renamePictures(html: string): boolean {
    const letter = this.el.querySelector<HTMLElement>('.letter');
    if (!letter || withoutAddresses(this.#html) !== withoutAddresses(html)) return false;
    const before = addressesIn(this.#html);
    const now = addressesIn(html);
    this.#pictures?.recount();
    for (const picture of letter.querySelectorAll('img[src]')) {
      const address = picture.getAttribute('src');
      const newAddress = now[before.indexOf(address)];
      if (newAddress && newAddress !== address) picture.setAttribute('src', newAddress);
    }
    this.#html = html;
    return true;
  }

  #fill(letter: HTMLElement, html: string): void {
    if (constants.nativeHtmlSupport || html === '') {
      letter.innerHTML = html;
      this.#links.replace(letter);
      return;
    }
    // the string sanitizer has made the links already, and its rules reach this element too
    const scope = letter.appendChild(document.createElement('div'));
    scope.className = 'mcnt';
    scope.innerHTML = html;
    for (const held of scope.querySelectorAll('img[extsrc]')) held.removeAttribute('src');
  }

  /** The mail would stop the window, and again at each start while it is the newest. */
  #dropStyles(letter: HTMLElement): void {
    if (!letter.isConnected || letter.classList.contains('withoutStyles')) return;
    this.#styledSource = '';
    setLetterRules('');
    removeStyles(letter);
    letter.style.backgroundColor = '';
    letter.classList.add('withoutStyles');
    this.#dark?.refresh();
    this.#shrink(letter);
  }

  #fitBeforePaint(): void {
    if (this.#isFitDue) return;
    this.#isFitDue = true;
    requestAnimationFrame(() => {
      this.#isFitDue = false;
      this.#estimatedFor = '';
      this.fit();
    });
  }

  #shrink(letter: HTMLElement): void {
    const smallestOnScreen = narrow.isOn ? SMALLEST_ZOOM_ON_PHONES : SMALLEST_ZOOM;
    const smallest = this.isOnPaper ? 0 : letter.classList.contains('ownLayout') ? smallestOnScreen : 1;
    this.#wideParts = shrinkWideParts(letter, this.#wideParts, smallest);
  }

  #onClick(event: MouseEvent): void {
    const { target } = event;
    if (!(target instanceof Element) || this.#followOwnPart(event)) return;
    const link = target.closest('a, area');
    if (link?.classList.contains('mailto')) {
      if (!mailCommands.has('btnNewItem')) return; // the browser opens the user's mail program
      event.preventDefault();
      locations.mailto((link.getAttribute('href') ?? '').slice('mailto:'.length));
    } else if (target instanceof HTMLImageElement && !link && this.el.classList.contains('imgPreviewHandler')) {
      openPicture(target.src);
    }
  }

  /** A link to a place in the message scrolls there, whichever button was pressed: it leads to no page. */
  #followOwnPart(event: MouseEvent): boolean {
    const link = event.target instanceof Element ? event.target.closest('a, area') : null;
    if (!link || !scrollToPart(this.el, link)) return false;
    event.preventDefault();
    return true;
  }
}

/** The markup without the addresses of its pictures. It is parsed, since words can look like an address, too. */
function withoutAddresses(html = ''): string {
  const letter = parseInert(html);
  for (const part of letter.querySelectorAll('[src], [background], [style]')) {
    part.removeAttribute('src');
    part.removeAttribute('background');
    part.setAttribute('style', part.getAttribute('style')?.replace(/url\([^)]*/g, '') ?? '');
  }
  return letter.innerHTML;
}

const addressesIn = (html = '') =>
  Array.from(parseInert(html).querySelectorAll('img'), (picture) => picture.getAttribute('src'));

/** A window with nothing but the picture. */
function openPicture(address: string): void {
  const opened = address ? locations.openInNewWindow('') : undefined;
  if (!opened) return;
  const picture = opened.document.createElement('img');
  picture.src = address;
  picture.style.maxWidth = '100%';
  opened.document.title = tr('Email image preview', 'common');
  opened.document.body.replaceChildren(picture);
}

declare global {
  interface ComponentAliases {
    messagebody: MessageBody;
  }
}
