/*
 * Shows one slide over the window and turns keys and clicks into `command` events. It carries out
 * none of them itself: the owner listens, then answers with `setSlide` or `setSlideshow`, and full
 * screen is only read from the document. These setters, the two autohide helpers and
 * `fullscreenchange` all lead to `update`, so `template` and `draw` must work from the current
 * fields alone.
 */
import { Floating, type FloatingEvents } from '../../../../ui/floating/Floating.ts';
import { child, html, type Markup, nothing } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import './AttachmentGallery.css';
import { AutohideHelper } from './AutohideHelper.ts';

export type GalleryCommand = 'previous' | 'next' | 'first' | 'last' | 'slideshow' | 'fullscreen' | 'close';

export interface AttachmentGalleryEvents extends FloatingEvents {
  command: [command: GalleryCommand];
}

export interface Slide {
  name: string;
  /**
   * Counts from 0; the spoken text adds 1, so index 0 of 3 is read as 1 of 3.
   */
  index: number;
  count: number;
  /** With neither picture nor error the slide is loading. */
  picture?: HTMLImageElement;
  error?: string;
}

const AUTOHIDE_DELAY = 2000;
/**
 * The keys are values of `KeyboardEvent.key`, where Space is a single blank. Other keys give
 * undefined, which `onKeyDown` has to check.
 */
const KEYS: Readonly<Partial<Record<string, GalleryCommand>>> = {
  ArrowRight: 'next',
  ArrowDown: 'next',
  ArrowLeft: 'previous',
  ArrowUp: 'previous',
  Home: 'first',
  End: 'last',
  Escape: 'close',
  ' ': 'slideshow',
};

/** Shows one picture over the whole window, with controls that go while the user rests. The style sheet fits it in. */
export class AttachmentGallery extends Floating {
  static override readonly cls: string = 'panel t-image-gallery-display';
  static override readonly scrolls: boolean = false;
  declare readonly events: AttachmentGalleryEvents;

  readonly #edgeControls = this.own(new AutohideHelper(AUTOHIDE_DELAY));
  /**
   * Apart from the other controls, so that Space can bring back the play button alone.
   */
  readonly #playControl = this.own(new AutohideHelper(AUTOHIDE_DELAY));
  readonly #groups = [this.#edgeControls, this.#playControl];
  /**
   * Until the first `setSlide` this counts as loading, and a count of 0 leaves out the step and
   * play buttons.
   */
  #slide: Slide = { name: '', index: 0, count: 0 };
  #isSlideshow = false;
  #pointer = '';

  constructor() {
    super({});
    const { el } = this;
    el.dataset.mode = 'dark';
    el.setAttribute('role', 'dialog');
    el.setAttribute('aria-modal', 'true');
    el.setAttribute('aria-label', tr('Slide show', 'ImageGallery'));
    // The buttons and the cursor are drawn from `isAutohidden`, so each change needs a new
    // drawing.
    for (const group of this.#groups) group.on('change', () => this.update());
    this.listen(el, 'mousemove', (event) => this.#onMouseMove(event));
    this.listen(el, 'touchstart', () => this.#showControls(), { passive: true });
    // Focus on the element itself is left out: `focus()` puts it there, also after a change of
    // slide, and that shouldn't bring the controls back. Tabbing to a button does, so that the
    // user sees where the focus is.
    this.listen(el, 'focusin', ({ target }) => target !== el && this.#showControls());
    // or a clicked button would take the focus, and Space would press it instead of play and pause
    this.listen(el, 'mousedown', (event) => event.preventDefault());
    // Full screen can also end without the button, by the browser's own means; the button's text
    // and icon must follow.
    this.listen(document, 'fullscreenchange', () => this.update());
  }

  setSlide(slide: Slide): void {
    // Has to be read before `update`, which may remove the focused button. If the focus was
    // elsewhere, it isn't taken from there.
    const hadFocus = this.el.contains(document.activeElement);
    this.#slide = slide;
    this.update();
    // the button that led to the last picture has gone
    if (hadFocus && !this.el.contains(document.activeElement)) this.focus();
  }

  get isSlideshow(): boolean {
    return this.#isSlideshow;
  }

  setSlideshow(isSlideshow: boolean): void {
    // The owner may repeat a value without causing a new drawing.
    if (isSlideshow === this.#isSlideshow) return;
    this.#isSlideshow = isSlideshow;
    this.update();
  }

  get isFullScreen(): boolean {
    return document.fullscreenElement === this.el;
  }

  override focus(): void {
    this.el.focus({ preventScroll: true });
  }

  protected override open(): void {
    super.open({ modal: true });
    this.#showControls();
  }

  protected override onKeyDown(event: KeyboardEvent): void {
    super.onKeyDown(event);
    // Combinations such as Alt with an arrow key stay with the browser. Shift isn't checked, so it
    // changes nothing here.
    const command = event.altKey || event.ctrlKey || event.metaKey ? undefined : KEYS[event.key];
    // Space on a focused button is left to that button, whose click fires its own command: on
    // Close it closes and doesn't also start the show. The arrow keys work there as usual.
    const pressesButton = event.key === ' ' && event.target !== this.el;
    if (!command || pressesButton) return;
    event.preventDefault();
    event.stopPropagation();
    // Play and pause show their button, so that the new state can be seen; the other keys send all
    // controls away at once.
    if (command === 'slideshow') this.#playControl.forceShow();
    else for (const group of this.#groups) group.forceAutohide();
    this.fire('command', command);
  }

  protected override draw(): void {
    super.draw();
    const { error, picture } = this.#slide;
    // The cursor goes only when both groups are hidden, so it stays while either can still be
    // used.
    const isResting = this.#groups.every((group) => group.isAutohidden);
    this.el.classList.toggle('t-loading', !picture && !error);
    this.el.classList.toggle('hide-cursor', isResting);
  }

  protected override template(): Markup {
    const { count, error, index, name, picture } = this.#slide;
    const [playText, playIcon] = this.#isSlideshow
      ? [tr('Pause', 'ImageGallery', { t_comment: 'a verb: stop the slide show' }), 'pause']
      : [tr('Play', 'ImageGallery', { t_comment: 'a verb: start the slide show' }), 'play'];
    const [screenText, screenIcon] = this.isFullScreen
      ? [tr('Exit full screen', 'ImageGallery'), 'exitFullScreen cancelFullScreen']
      : [tr('Full screen', 'ImageGallery'), 'fullScreen'];
    // The first slide has no way back and the last none forward; a single one has neither, and no
    // play button. The status element is there for each slide, so that screen readers announce
    // what changes in it.
    return html`<div class="t-stage">${child(picture)}</div>
      ${picture || error ? nothing : html`<div class="t-wait"><span class="icon loading-icon"></span></div>`}
      <div class="t-error" role="status">
        <span class="aloud">${`${name}, ${tr('%1 of %2', 'mail', { t_args: [index + 1, count] })}`}</span>
        ${error ? html`<span class="icon brokenImage"></span><span class="t-error-text">${error}</span>` : nothing}
      </div>
      ${index > 0 ? this.#step('previous', tr('Previous picture', 'ImageGallery'), 'prev') : nothing}
      ${index < count - 1 ? this.#step('next', tr('Next picture', 'ImageGallery'), 'next') : nothing}
      ${count > 1 ? this.#button('slideshow', playText, playIcon) : nothing}
      ${document.fullscreenEnabled ? this.#button('fullscreen', screenText, screenIcon) : nothing}
      ${this.#button('close', tr('Close', 'common'), 'close')}`;
  }

  /** Half the window acts as the button does, also while that is hidden. */
  #step(command: 'previous' | 'next', text: string, iconCls: string): Markup {
    // The button is a sibling of this area, not inside it, so one click never fires the command
    // twice.
    return html`<div class="t-${command}-half-button" @click=${() => this.fire('command', command)}></div>
      ${this.#button(command, text, iconCls)}`;
  }

  #button(command: GalleryCommand, text: string, iconCls: string): Markup {
    // `#onMouseMove` sorts the buttons into the same two groups by the class made from `command`;
    // both places must agree.
    const { isAutohidden } = command === 'slideshow' ? this.#playControl : this.#edgeControls;
    return html`<button
      type="button"
      class="t-control t-${command}-button ${isAutohidden ? 'autohidden' : ''}"
      title=${text}
      aria-label=${text}
      @click=${() => this.fire('command', command)}
    ><span class="icon ${iconCls}"></span></button>`;
  }

  #showControls(): void {
    for (const group of this.#groups) group.forceShow();
  }

  #onMouseMove({ clientX, clientY, target }: MouseEvent): void {
    // browsers also raise this event when the page changes under a resting pointer
    const pointer = `${clientX},${clientY}`;
    if (pointer === this.#pointer) return;
    this.#pointer = pointer;
    // The pointer may be on the icon inside a button, hence `closest`.
    const control = target instanceof Element ? target.closest('.t-control') : null;
    const over = control?.matches('.t-slideshow-button') ? this.#playControl : this.#edgeControls;
    // Both helpers learn which group the pointer is on, or undefined when it is on no control.
    for (const group of this.#groups) group.follow(control ? over : undefined);
  }
}
