/*
 * Builds the markup of the about, certificate and update dialogs, and the small pieces that the
 * crash dialog shares. The views keep no state: each call sets the window's title and returns the
 * whole content for the data given. Clicks go out as messages to the shell, which closes the
 * window, takes an answer or opens an address.
 */
import type { CertificateRecord, DialogState, PageSetup, UpdateStep } from '../../channels.ts';
import { html, type Markup, nothing } from '../../web/ui/render.ts';
import { asMarkup } from '../../web/webmail/locale/markup.ts';
import { t_tr, tr } from '../../web/webmail/locale/translate.ts';
import { IpcEvents } from '../channel.ts';
import { shell } from '../shell.ts';

const { sendFromRender: send } = IpcEvents;
const close = () => send('closeWindow');

/**
 * The dialog page focuses the first `.default` button when nothing in it has the focus, so that
 * one is what Enter presses. Give it to the choice that does no harm.
 */
export const button = (text: string, run: () => unknown, isDefault = false): Markup =>
  html`<button class="button ${isDefault ? 'default' : ''}" @click=${run}>${text}</button>`;

/**
 * The live region lets a screen reader announce the new text when a redraw changes it, as between
 * two steps of an update.
 */
export const heading = (icon: string, text: Markup): Markup =>
  html`<h1 aria-live="polite"><span class="icon ${icon}" aria-hidden="true"></span><span>${text}</span></h1>`;

export const details = (content: Markup): Markup =>
  html`<details><summary>${tr('Details', 'crashDialog')}</summary>${content}</details>`;

const facts = (rows: readonly [name: string, value: string][]): Markup =>
  html`<dl>${rows.map(([name, value]) => html`<dt>${name}</dt><dd>${value}</dd>`)}</dl>`;

export function aboutView({ components, serverVersion }: DialogState & { page: 'about' }, setup: PageSetup): Markup {
  document.title = tr('About %1', 'menu', { t_args: [setup.productName] });
  const server: [string, string][] = setup.server ? [[tr('Server', 'login'), `${setup.server} ${serverVersion}`]] : [];
  return html`<div class="product">
      <h1>${setup.productName}</h1>
      <p class="second selectable">${tr('Version', 'login')} ${setup.version}</p>
    </div>
    ${details(facts([...server, ...Object.entries(components)]))}
    <footer class="shellButtons">${button(tr('Close', 'common'), close, true)}</footer>`;
}

/**
 * Only the accepting button sends an answer. Refusing just closes the window, as Escape does, and
 * is the default.
 */
export function certificateView(certificate: CertificateRecord): Markup {
  const { fingerprint, host, issuer, reason, subject, validFrom, validTo } = certificate;
  // The document's `lang` must be set before the first draw: with an empty or malformed tag
  // `toLocaleDateString` throws a RangeError.
  const day = (time: number) =>
    new Date(time).toLocaleDateString(document.documentElement.lang, { dateStyle: 'medium' });
  document.title = tr('Invalid certificate', 'login');
  return html`${heading('warning', tr('The identity of %1 cannot be verified.', 'desktop', { t_args: [host] }))}
    <p>${reasonText(reason)} ${tr('Connect only if your administrator confirms its fingerprint.', 'desktop')}</p>
    ${details(
      facts([
        [tr('Issued to', 'desktop', { t_comment: 'label: whose certificate it is' }), subject],
        [tr('Issued by', 'desktop'), issuer],
        [
          tr('Valid', 'desktop', { t_comment: "label before two dates: the certificate's validity" }),
          `${day(validFrom)} – ${day(validTo)}`,
        ],
        [tr('Fingerprint (SHA-256)', 'desktop'), fingerprint],
      ]),
    )}
    <footer class="shellButtons">
      ${button(tr('Trust and connect', 'desktop'), () => send('dialogAnswer', 'accept'))}
      ${button(tr('Do not connect', 'desktop'), close, true)}
    </footer>`;
}

/**
 * Any code not listed, such as that of a self-signed certificate, gets the last text, about the
 * authority.
 */
function reasonText(code: string): string {
  if (code === 'CERT_HAS_EXPIRED') return tr('The certificate has expired.', 'desktop');
  if (code === 'CERT_NOT_YET_VALID') return tr('The certificate is not valid yet.', 'desktop');
  if (code === 'ERR_TLS_CERT_ALTNAME_INVALID') return tr('The certificate was issued for another server.', 'desktop');
  return tr('The certificate does not come from a trusted authority.', 'desktop');
}

/**
 * Builds the content for every step and picks one. The record's type makes a new `UpdateStep` a
 * compile error until it has an entry here.
 */
export function updateView(step: UpdateStep, { downloadAddress, productName }: PageSetup): Markup {
  const download = (isDefault: boolean) =>
    button(tr('Download manually', 'update'), () => shell.system.openExternal(downloadAddress), isDefault);
  // Always the default, so the steps that offer it pass false to their other buttons.
  // `updateFailed`, for example, shows Close, Download manually and Try again, and Enter tries
  // again.
  const retry = button(tr('Try again', 'update'), () => send('dialogAnswer', 'retry'), true);
  const closing = (isDefault: boolean) => button(tr('Close', 'common'), close, isDefault);
  const views: Record<UpdateStep, [icon: string, text: Markup, ...buttons: Markup[]]> = {
    checking: ['info', tr('Checking for updates…', 'update'), closing(true)],
    downloading: ['info', tr('Updating…', 'update'), closing(true)],
    updateNotAvailable: ['success', tr('You are using the latest version of Quorvel.', 'update'), closing(true)],
    done: [
      'success',
      asMarkup(t_tr('Update completed successfully. <br> Restart the application.', 'update')),
      button(tr('Later', 'update'), close, true),
      button(tr('Restart', 'update'), () => send('dialogAnswer', 'restart')),
    ],
    checkFailed: [
      'warning',
      tr('Unable to check for updates at this time. Try again later.', 'update'),
      closing(false),
      retry,
    ],
    updateFailed: [
      'error',
      tr('Unable to update Quorvel. Try again later or download manually.', 'update'),
      closing(false),
      download(false),
      retry,
    ],
    manualOnly: [
      'info',
      tr('A new version of %1 is available.', 'update', { t_args: [productName] }),
      closing(false),
      download(true),
    ],
  };
  const [icon, text, ...buttons] = views[step];
  // The shell reports no percentage in a step, so the bar has no value and the browser shows it as
  // indeterminate.
  const isBusy = step === 'checking' || step === 'downloading';
  document.title = tr('Update', 'update', { t_comment: 'a verb' });
  return html`${heading(icon, text)}
    ${isBusy ? html`<progress aria-label=${tr('Please wait…', 'login')}></progress>` : nothing}
    <footer class="shellButtons">${buttons}</footer>`;
}
