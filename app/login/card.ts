/*
 * Holds the frame that the sign-in pages share and the pieces they fill it with. A page first
 * awaits startCardPage(), which puts one empty main element into the document, then calls
 * drawCard() with markup built from entry(), submitButton() and link(). Each later drawCard() call
 * renders into that same element. No text for an input passes through the markup, so pages read
 * and set it with field() once a card is drawn.
 */
import type { PageSetup } from '../channels.ts';
import { CloseGuard } from '../desktop/CloseGuard.ts';
import { IpcEvents } from '../desktop/channel.ts';
import { shell } from '../desktop/shell.ts';
import { loadShellLanguage, startShellPage } from '../desktop/shellPage.ts';
import { WindowMenu } from '../desktop/WindowMenu.ts';
import { html, type Markup, nothing, render } from '../web/ui/render.ts';
import { tr } from '../web/webmail/locale/translate.ts';
import '../web/webmail/login/login.css';
import './card.css';

export interface CardMessage {
  kind: 'error' | 'warning' | 'info' | 'success';
  text: string;
}

export interface EntryConfig {
  id: string;
  label: string;
  type?: string;
  autocomplete?: string;
  /** Shown below the field. */
  error?: string;
  hidden?: boolean;
}

const main = document.createElement('main');

/** The first step of a sign-in page. In the main window it also means that no one is logged in. */
export async function startCardPage(): Promise<PageSetup> {
  const setup = await startShellPage();
  new CloseGuard(setup.isMainWindow);
  // A card page in a window of its own skips these messages, as the main window may still be open
  // with its session.
  if (setup.isMainWindow) {
    new WindowMenu(setup.menu);
    IpcEvents.sendFromRender('webLogout');
    IpcEvents.sendFromRender('setMenuForUserIsLoggedIn', false);
    IpcEvents.sendFromRender('menu.removeImStatus');
    IpcEvents.sendFromRender('clearRecentDocuments');
    shell.notifications.clearBadge();
  }
  // Awaited before the setup is handed on, because the pages call tr() as soon as they draw.
  await loadShellLanguage(setup);
  main.id = 'main-container';
  main.className = 'shown';
  document.body.append(main);
  return setup;
}

export function drawCard({ productName, version }: PageSetup, message: CardMessage | undefined, content: Markup): void {
  render(
    html`<div id="up-spacer"></div>
      <div class="card">
        <div id="logo"><h1 id="product-name">${productName}</h1></div>
        <div id="error-message" role="alert" data-kind=${message?.kind ?? nothing} ?hidden=${!message}>
          <span class="icon ${message?.kind ?? ''}"></span>${message?.text}
        </div>
        ${content}
      </div>
      <p id="lower-message-container">${tr('Version', 'login')} ${version}</p>`,
    main,
  );
}

/**
 * The id also ties the label and the error paragraph to the input: with "email" the paragraph is
 * "email-error". It must therefore be unique on the page.
 */
export function entry({ autocomplete, error, hidden = false, id, label, type = 'text' }: EntryConfig): Markup {
  return html`<div class="entry" ?hidden=${hidden}>
    <input
      class="textbox"
      id=${id}
      type=${type}
      placeholder=${label}
      autocomplete=${autocomplete ?? 'off'}
      spellcheck="false"
      maxlength="1024"
      aria-invalid=${Boolean(error)}
      aria-describedby="${id}-error"
    />
    <label for=${id}>${label}</label>
    <p class="entryError" id="${id}-error" role="alert">${error}</p>
  </div>`;
}

/**
 * aria-disabled only announces the state and does not block a click, so the page has to ignore a
 * second submit itself.
 */
export function submitButton(text: string, isBusy: boolean): Markup {
  return html`<button class="button default" id="login-button" aria-disabled=${isBusy}>
    ${isBusy ? tr('Please wait…', 'login') : text}
  </button>`;
}

export function link(text: string, run: () => unknown): Markup {
  return html`<button type="button" class="cardLink" @click=${run}>${text}</button>`;
}

/** The input of an entry that has been drawn. */
export function field(id: string): HTMLInputElement {
  // Null fails the instanceof test too, so a call before the first drawCard() throws.
  const input = document.getElementById(id);
  if (input instanceof HTMLInputElement) return input;
  throw new Error(`The card has no field "${id}"`);
}
