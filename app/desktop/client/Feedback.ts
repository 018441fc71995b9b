/*
 * Opens a small window for suggestions and builds the page shown in it, a heading with two
 * buttons. The default button fetches an address through the user's session, hands it to the
 * system and closes the window; Cancel and Escape just close it.
 */
import { html, render } from '../../web/ui/render.ts';
import { attempt, Session } from '../../web/webmail/api/api.ts';
import { locations } from '../../web/webmail/frame/application/Locations.ts';
import { tr } from '../../web/webmail/locale/translate.ts';
import '../dialogs/dialog.css';
import { shell } from '../shell.ts';
import { centeredOverThis } from './windows.ts';

export function showFeedback(): void {
  locations.openInNewWindow('#feedback', 'feedback', '', centeredOverThis(480, 170));
}

/** Suggestions go to an external service, whose address for this user comes from the server. */
export function fillFeedbackWindow(): void {
  const openService = async () => {
    const { ok, result } = await attempt(Session.getUserVoiceUrl());
    // Without an address the window stays open, so the button can be pressed again.
    if (!ok) return;
    shell.system.openExternal(result.accessUrl);
    window.close();
  };
  const page = document.body.appendChild(document.createElement('main'));
  page.className = 'shellDialog';
  document.title = tr('Send a suggestion', 'menu');
  render(
    html`<h1>${tr('Tell us what you would like to see improved.', 'desktop')}</h1>
      <footer class="shellButtons">
        <button class="button" @click=${() => window.close()}>${tr('Cancel', 'common')}</button>
        <button class="button default" @click=${openService}>${tr('Open in the browser', 'desktop')}</button>
      </footer>`,
    page,
  );
  // Focus inside the page also matters for Escape: the listener below sits on this element and
  // hears only keys pressed within it.
  page.querySelector<HTMLElement>('.default')?.focus();
  page.addEventListener('keydown', ({ key }) => key === 'Escape' && window.close());
}
