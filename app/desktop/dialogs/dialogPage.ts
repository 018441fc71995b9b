// The page of the shell's small windows. The shell says which one it is, and what it shows.
import { loadShellLanguage, startShellPage } from '../shellPage.ts';
import './dialog.css';
import type { DialogState, PageSetup } from '../../channels.ts';
import { type Markup, render } from '../../web/ui/render.ts';
import { IpcEvents } from '../channel.ts';
import { CrashView } from './CrashView.ts';
import { aboutView, certificateView, updateView } from './views.ts';

async function start(): Promise<void> {
  const setup = await startShellPage();
  const page = document.body.appendChild(document.createElement('main'));
  page.className = 'shellDialog';
  let state: DialogState | undefined;
  const crash = new CrashView(setup, () => draw());
  const draw = () => {
    if (!state) return;
    render(state.page === 'crash' ? crash.view(state) : viewOf(state, setup), page);
    // so that Enter presses the safe button
    if (!page.contains(document.activeElement)) page.querySelector<HTMLElement>('.default')?.focus();
    fitWindow(page);
  };

  await loadShellLanguage(setup);
  IpcEvents.receiveInRender('setDialogState', (changed) => {
    state = changed;
    draw();
  });
  const first = await IpcEvents.ask('getDialogState');
  state ??= first;
  draw();
  addEventListener('keydown', ({ key }) => key === 'Escape' && IpcEvents.sendFromRender('closeWindow'));
  page.addEventListener('toggle', () => fitWindow(page), true);
}

function viewOf(state: Exclude<DialogState, { page: 'crash' }>, setup: PageSetup): Markup {
  if (state.page === 'about') return aboutView(state, setup);
  return state.page === 'certificate' ? certificateView(state.certificate) : updateView(state.step, setup);
}

/** Unfolded details, or a language with longer words, make the window grow. */
function fitWindow(page: HTMLElement): void {
  const missing = page.scrollHeight - page.clientHeight;
  if (missing > 0 && outerHeight + missing <= screen.availHeight) resizeBy(0, missing);
}

void start();
