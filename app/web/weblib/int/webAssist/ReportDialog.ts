import { tr } from '../../../webmail/locale/translate.ts';
import { t_windowContent, titleOf } from './dialogPage.ts';
import { detailsOf, type Report } from './report.ts';
import type { Stage } from './stages.ts';

export interface ReportDialogOptions {
  /** Offered in the form. */
  email: string;
  keepEmail(email: string): void;
  /** Whether the server has stored it. Missing where reporting can't be switched off. */
  switchOff?(): Promise<boolean>;
}

const SEND_TIMEOUT = 30_000;
const PAGE_COLORS = ['--raised', '--panel', '--line', '--edge', '--text', '--muted', '--fill', '--link', '--danger'];

/** Shows one report, and sends it. Its page inherits the ban on inline scripts, so all handlers come from here. */
export class ReportDialog {
  readonly #stage: Stage;
  readonly #options: ReportDialogOptions;
  readonly #page: Document;
  readonly #form: HTMLFormElement;
  #isSending = false;

  constructor(stage: Stage, report: Report, options: ReportDialogOptions) {
    const page = stage.view.document;
    page.open();
    page.write(t_windowContent(report));
    page.close();
    this.#stage = stage;
    this.#options = options;
    this.#page = page;
    this.#form = page.forms[0];
    stage.view.frameElement?.setAttribute('title', titleOf(report));
    this.#takeColors();

    this.#get('userEmail').value = options.email;
    this.#get('detailInfo').value = detailsOf(report);
    this.#get('switchOffContainer').hidden = !options.switchOff;
    this.#get('switchOffText').hidden = Boolean(options.switchOff);
    this.#get('showData').addEventListener('click', () => this.#showDetails(true));
    this.#get('back').addEventListener('click', () => this.#showDetails(false));
    this.#get('cancel').addEventListener('click', () => this.close());
    this.#get('t_switchOffWebAssist').addEventListener('click', (event) => void this.#switchOff(event));
    this.#form.addEventListener('submit', (event) => this.#submit(event));
    page.addEventListener('keydown', (event) => this.#onKeyDown(event));

    let focused = this.#get('userComment');
    page.addEventListener('focusin', () => (focused = this.#get(page.activeElement?.id ?? '') ?? focused));
    // the browser forgets the focused field when the page around takes the focus for a moment
    stage.view.addEventListener('focus', () => focused.focus());
    focused.focus();
  }

  /** False too when its window was closed, has gone on to the service's answer, or was taken for another report. */
  get isOpen(): boolean {
    return !this.#stage.view.closed && this.#page.defaultView !== null && this.#form.isConnected;
  }

  close(): void {
    this.#stage.close();
  }

  #takeColors(): void {
    const around = getComputedStyle(document.documentElement);
    const { style } = this.#page.documentElement;
    style.colorScheme = around.colorScheme;
    for (const name of PAGE_COLORS) style.setProperty(name, around.getPropertyValue(name));
  }

  #showDetails(isShown: boolean): void {
    this.#get('mainWindow').hidden = isShown;
    this.#get('detailsWindow').hidden = !isShown;
    this.#get(isShown ? 'back' : 'showData').focus();
  }

  #onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Escape' && !event.isComposing) {
      if (this.#get('detailsWindow').hidden) this.close();
      else this.#showDetails(false);
    }
    if (event.key !== 'Tab') return;
    const stops = [...this.#page.querySelectorAll<HTMLElement>('a, :enabled')].filter((stop) => stop.offsetParent);
    if (event.shiftKey) stops.reverse();
    if (this.#page.activeElement !== stops.at(-1)) return;
    event.preventDefault();
    stops[0].focus();
  }

  async #switchOff(event: Event): Promise<void> {
    const box = this.#get('t_switchOffWebAssist');
    if (box.ariaBusy) return event.preventDefault();
    box.ariaBusy = 'true';
    this.#showFailure('');
    const isStored = (await this.#options.switchOff?.()) === true;
    box.ariaBusy = null;
    if (isStored && this.#page.activeElement === box) this.#get('send').focus(); // a disabled box would drop the focus
    box.checked = box.disabled = isStored;
    if (isStored) return;
    const failure = tr('Error saving settings', 'common');
    if (this.isOpen) this.#showFailure(failure);
    else alert(failure); // the user has left, believing that it is off
  }

  #submit(event: Event): void {
    this.#options.keepEmail(this.#get('userEmail').value);
    // policies for the client's pages forbid forms that go elsewhere
    if (this.#stage.isWindow && new URL(this.#form.action).origin === location.origin) return;
    event.preventDefault();
    if (!this.#isSending) void this.#send();
  }

  async #send(): Promise<void> {
    this.#setSending(true);
    this.#showFailure('');
    const hasArrived = await post(this.#form);
    this.#setSending(false);
    if (!this.isOpen) return;
    if (!hasArrived) return this.#showFailure(tr('Server is not responding', 'common'));
    this.close();
    if (!this.#stage.isWindow) alert(tr('Thank you for report.', 'common'));
  }

  #setSending(isSending: boolean): void {
    this.#isSending = isSending;
    this.#get('send').ariaDisabled = String(isSending);
  }

  #showFailure(failure: string): void {
    this.#get('failure').textContent = failure;
  }

  #get(id: string): HTMLInputElement {
    // the page is our own; elements of another window fail `instanceof`, and an input has all members that are used
    return this.#page.getElementById(id) as HTMLInputElement;
  }
}

/** A service on another origin hides its status: there, any answer counts. */
async function post(form: HTMLFormElement): Promise<boolean> {
  try {
    const body = new URLSearchParams([...new FormData(form)].map(([name, value]) => [name, String(value)]));
    const signal = AbortSignal.timeout(SEND_TIMEOUT);
    const response = await fetch(form.action, { method: 'POST', mode: 'no-cors', body, signal });
    await response.arrayBuffer();
    return response.ok || response.type === 'opaque';
  } catch {
    return false;
  }
}
