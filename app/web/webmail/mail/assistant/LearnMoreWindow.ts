/*
 * A dismissible window made of a close button, a video tile and an introduction, added in that
 * order. The request button in the introduction runs the callback that the constructor was given
 * and then closes the window. The tile keeps one flag that decides between a poster button and a
 * video element, and it draws itself again after each switch. Cleanup of the video is registered
 * when the tile is built but looks for the element only when it runs.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Component } from '../../../ui/Component.ts';
import { Window } from '../../../ui/floating/Window.ts';
import { html, type Markup } from '../../../ui/render.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { tr } from '../../locale/translate.ts';
import './LearnMoreWindow.css';
import poster from './ostrelLearnMorePoster.svg?no-inline';

/**
 * The window's `aria-labelledby` and the heading inside `Introduction` must share this id, or the
 * dialog has no accessible name.
 */
const HEADING_ID = 'ostrelLearnMoreHeading';

/** The introduction to the assistant: a video, three points, and the request for access. */
export class LearnMoreWindow extends Window {
  static override readonly alias: string = 'ostrellearnmore';

  constructor(requestAccess: () => unknown) {
    super({ cls: 'ostrelLearnMoreWin', width: 492, draggable: false });
    this.el.setAttribute('aria-labelledby', HEADING_ID);
    this.add(
      new Button({
        cls: 'ostrelLearnMore-close',
        iconCls: 'close',
        tooltip: tr('Close', 'common'),
        isFlat: true,
        isCancel: true,
        run: () => this.close(),
      }),
    );
    this.add(new VideoTile());
    this.add(
      new Introduction(() => {
        // The result is ignored, so the window closes at once and doesn't wait for the request to
        // succeed.
        requestAccess();
        this.close();
      }),
    );
    // Only the primary button (0) closes; a right or middle press on the cover leaves the window
    // open.
    this.on('coverpress', (_, event) => event.button === 0 && this.close());
  }

  /** The window may open by itself while the user types: no button must take the next key. */
  override focus(): void {
    // The window's own element takes the focus, and `preventScroll` keeps the page from jumping to
    // it.
    this.el.focus({ preventScroll: true });
  }
}

/** The poster; the video is fetched only when the user starts it. */
class VideoTile extends Component {
  static override readonly cls: string = 'ostrelLearnMore-tile';

  #isPlaying = false;

  constructor() {
    super();
    this.own(() => {
      // a video goes on loading even after it was removed from the page
      const video = this.el.querySelector('video');
      // The optional calls cover the poster state, in which there is no video.
      video?.pause();
      video?.removeAttribute('src');
      // Removing `src` has no effect on a running download by itself; `load()` makes the element
      // drop its old source.
      video?.load();
    });
  }

  protected override template(): Markup {
    if (this.#isPlaying) {
      // A video that fails to load brings the poster back, from where the user can start it again.
      return html`<video class="ostrelLearnMore-videoEl" controls autoplay playsinline preload="metadata"
        aria-label=${tr('Ostrel AI walkthrough video', 'mail')} src="${ostrelApi.origin}/videos/nelvra-promo.mp4"
        @error=${() => this.#setPlaying(false)}></video>`;
    }
    const name = tr('Play the video: what your inbox looks like with Ostrel® AI on (32 seconds)', 'mail');
    return html`<button type="button" class="ostrelLearnMore-video" title=${name} aria-label=${name} @click=${() => this.#setPlaying(true)}>
        <img class="ostrelLearnMore-poster" src=${poster} alt="">
        <span class="ostrelLearnMore-play"><span class="icon play" aria-hidden="true"></span></span>
      </button>
      <p class="ostrelLearnMore-videoCap">
        ${tr('What your inbox looks like with Ostrel® AI on', 'mail')}<span class="ostrelLearnMore-dur">0:32</span>
      </p>`;
  }

  #setPlaying(isPlaying: boolean): void {
    // Read before `update()`, because the element that holds the focus is replaced by it and the
    // focus would be lost unnoticed.
    const hadFocus = this.el.contains(document.activeElement);
    this.#isPlaying = isPlaying;
    this.update();
    // Matches whichever of the two is drawn now, so keyboard users stay in the tile; a focus
    // elsewhere is left alone.
    if (hadFocus) this.el.querySelector<HTMLElement>('video, button')?.focus();
  }
}

class Introduction extends Component {
  static override readonly cls: string = 'ostrelLearnMore';

  readonly #requestAccess: () => void;

  constructor(requestAccess: () => void) {
    super();
    this.#requestAccess = requestAccess;
  }

  protected override template(): Markup {
    return html`<h2 class="ostrelLearnMore-heading" id=${HEADING_ID}>${tr('Your replies, already drafted by AI', 'mail')}</h2>
      <p class="ostrelLearnMore-intro">
        ${tr('Ostrel® AI is built into Quorvel. Once your admin turns it on for you, it drafts replies in your voice, triages the noise to save you time, and can escalate to your manager or teammate.', 'mail')}
      </p>
      <ul class="ostrelLearnMore-points">
        <li>${tr('Drafts wait for your review unless you choose auto-send.', 'mail')}</li>
        <li>${tr('Newsletters, notifications, and auto-replies go to the No Reply Needed folder.', 'mail')}</li>
        <li>${tr('Change how it works for you anytime in webmail Settings.', 'mail')}</li>
      </ul>
      <div class="ostrelLearnMore-foot">
        <p class="ostrelLearnMore-note">${tr('Your admin gets one email and can turn it on for you.', 'mail')}</p>
        <button type="button" class="button default ostrelLearnMore-requestBtn" @click=${this.#requestAccess}>
          ${tr('Request Access', 'mail')}
        </button>
      </div>`;
  }
}

declare global {
  interface ComponentAliases {
    ostrellearnmore: LearnMoreWindow;
  }
}
