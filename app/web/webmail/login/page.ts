// The sign-in pages: `login.html` for user and password, `2fa.html` for the second factor. They post a plain form to the
// server. A second after they show, they fetch the client's files ahead (`preload.ts`). `LoginSettings` (`settings.ts`)
// is what one product's pages look like. The desktop program has a sign-in window of its own, `app/login/`.

import { t_browserInfo } from '../../weblib/int/lib/browserInfo.ts';
import { addBuildHash } from '../locale/buildHash.ts';
import { tr } from '../locale/translate.ts';
import {
  ownPath,
  parametersToPassOn,
  previewScale,
  readParameters,
  sendPlainSigns,
  sendTokenWith,
  withPlace,
  withQuery,
} from './address.ts';
import { type ErrorCode, type Message, messageOf } from './messages.ts';
import { blocksCookies, findObstacle } from './obstacle.ts';
import { preloadAppFiles } from './preload.ts';
import type { Languages } from './serverValues.ts';
import type { LoginSettings } from './settings.ts';

/** What the server writes into the page. */
export interface ServerValues extends Languages {
  csrfToken?: string;
  /** Name of the cookie that holds the token. */
  t_csrfTokenName?: string;
  t_isSsoEnabled?: boolean;
  /** The page where a user confirms the certificate for single sign-on. */
  t_ssoSolveUrl?: string;
  /** A picture that loads only for browsers with a confirmed certificate. */
  t_ssoProbeUrl?: string;
  /** The user is about to enrol in the second factor. */
  isSetup?: boolean;
  t_defaults?: LoginSettings;
}

export interface PageOptions {
  values: ServerValues;
  settings: LoginSettings;
  /** Error codes by the address's parameter `reason`. */
  reasons: Readonly<Record<string, ErrorCode>>;
  /** Texts by the ids of the elements that show them. */
  texts: Readonly<Record<string, string>>;
}

/** Holds the name that was sent, in this tab: a wrong password brings the page anew. */
const SENT_NAME = 'quorvel-sent-name';

/** Fills the page from the address and the settings, and shows it. */
export function showPage({ values, settings, reasons, texts }: PageOptions): void {
  const parameters = readParameters(location.search);
  const scale = previewScale(parameters);
  if (settings.t_title) document.title = settings.t_title;
  for (const [id, text] of Object.entries(texts)) write(id, text);
  applySettings(settings);

  const code = errorCode(parameters, settings, reasons);
  showMessage(code && messageOf(code, settings, t_browserInfo, numbersIn(parameters)));
  const form = element('container');
  if (form) {
    form.hidden = code === 'blocked-browser' || code === 'blocked-device';
    if (scale === undefined) prepareForm(form, parameters, values, settings);
    else preventUse(form);
  }
  settings.t_onAfterLoad?.();

  if (scale !== undefined) showPreview(scale);
  element('main-container')?.classList.add('shown');
  const hasName = scale === undefined && keepName(code === 'incorrect-username');
  element(hasName ? 'password' : (settings.t_defaultItem ?? 'username'))?.focus();
  if (values.t_isSsoEnabled) probeSingleSignOn(values);
  if (scale === undefined) setTimeout(() => void preloadAppFiles(settings), 1000);
  if (window.top !== window) window.top?.focus(); // in a preview, the focus stays in the page around the frame
}

/**
 * Without cookies each try ends in an expired session, whatever was wrong. Otherwise an error from the address or the
 * settings comes first; only without one does the page look for obstacles itself.
 */
function errorCode(
  parameters: ReadonlyMap<string, string>,
  settings: LoginSettings,
  reasons: PageOptions['reasons'],
): ErrorCode | undefined {
  if (blocksCookies()) return 'cookies-blocked';
  const reason = parameterIn(parameters, 'reason');
  const told =
    reason === undefined ? settings.t_errorCode : Object.hasOwn(reasons, reason) ? reasons[reason] : undefined;
  return told ?? findObstacle(settings, t_browserInfo, screen);
}

/** Only numbers: anybody can write a link, and a text from it would seem to come from the server. */
const numbersIn = (parameters: ReadonlyMap<string, string>) => ({
  attempts: /^\d+$/.exec(parameterIn(parameters, 'attempts') ?? '')?.[0],
  for: /^\d+$/.exec(parameterIn(parameters, 'for') ?? '')?.[0],
});

function parameterIn(parameters: ReadonlyMap<string, string>, name: string): string | undefined {
  return [...parameters].findLast(([one]) => one.toLowerCase() === name)?.[1];
}

/** Name, logo, colours and messages of the product or of its owner. */
function applySettings(settings: LoginSettings): void {
  const { t_logoUrl, t_favIconUrl, t_css = [], t_scripts = [] } = settings;
  write('product-name', settings.t_name ?? '');
  const free = {
    'upper-message-container': settings.t_upperMessage,
    'lower-message-container': settings.t_lowerMessage,
    'additional-message-container': settings.t_loginAdditionalInfo,
  };
  for (const [id, markup] of Object.entries(free)) {
    const place = element(id);
    if (place && markup !== undefined) place.innerHTML = markup; // the server's own, like the page itself
  }
  const logo = element('logo');
  if (logo && t_logoUrl) {
    logo.classList.add('own');
    logo.style.backgroundImage = `url("${t_logoUrl.replace(/["\\\s<>]/g, encodeURIComponent)}")`;
  }
  const button = element('login-button');
  if (button) {
    button.style.color = settings.t_loginButtonTextColor ?? '';
    button.style.backgroundColor = settings.t_loginButtonBackgroundColor ?? '';
  }
  const remember = element('remember');
  if (remember) remember.hidden = settings.t_hideRememberMe === true;
  if (t_favIconUrl) addLink('icon', t_favIconUrl);
  if (t_browserInfo._t_getBrowserInfo().t_isIPad) offerHomeScreen(settings);
  for (const address of t_css) addLink('stylesheet', address);
  // not `async`, so that they run in the order of the list
  for (const address of t_scripts)
    document.head.append(Object.assign(make('script'), { src: addBuildHash(address), async: false }));
}

function offerHomeScreen({ t_iOsAppIcon = '../img/appleTouchIcon.png' }: LoginSettings): void {
  document.head.append(Object.assign(make('meta'), { name: 'apple-mobile-web-app-capable', content: 'yes' }));
  addLink('apple-touch-icon', t_iOsAppIcon);
}

function showMessage(message: Message | undefined): void {
  const box = element('error-message');
  const text = element('error-message-text');
  if (!box || !text) return;
  box.hidden = !message;
  if (!message) return;
  box.dataset.kind = message.kind;
  box.querySelector('.icon')?.classList.add(message.kind);
  text.replaceChildren(make('h2', message.headline), ...(message.details ?? []).map(detail));
}

const detail = (content: string | string[]) =>
  typeof content === 'string' ? make('p', content) : make('ul', ...content.map((item) => make('li', item)));

/** The form goes to the page's own address, and takes along where the user wanted to go. */
function prepareForm(
  form: HTMLElement,
  parameters: ReadonlyMap<string, string>,
  values: ServerValues,
  settings: LoginSettings,
): void {
  const passed = parametersToPassOn(parameters);
  const query: [string, string][] = settings.t_preserveGetMethod ? passed : [];
  const address = withQuery(settings.t_formAction ?? ownPath(location.pathname), query);
  // as an attribute, for a field called "action" would hide the property
  form.setAttribute('action', withPlace(address, location.hash));

  sendTokenWith(form, values.csrfToken, values.t_csrfTokenName);
  sendPlainSigns(form);

  const button = element('login-button');
  form.addEventListener('submit', () => button?.classList.add('down')); // until the server has answered
  addEventListener('pageshow', () => button?.classList.remove('down'));

  if (settings.t_preserveGetMethod) return;
  const fields = passed.map(([name, value]) => {
    const field = make('input');
    field.type = 'hidden';
    field.name = name;
    field.value = value;
    return field;
  });
  element('hiddenfields-container')?.append(...fields);
}

/** True when the name of the refused try stands in its field again. */
function keepName(isRefused: boolean): boolean {
  const field = element('username');
  const storage = tabStorage();
  if (!(field instanceof HTMLInputElement) || !storage) return false;
  const sent = storage.getItem(SENT_NAME);
  storage.removeItem(SENT_NAME);
  field.form?.addEventListener('submit', () => storage.setItem(SENT_NAME, field.value));
  if (isRefused && sent) field.value = sent;
  return isRefused && Boolean(sent);
}

/** Some browsers refuse even to name a blocked storage. */
function tabStorage(): Storage | undefined {
  try {
    return sessionStorage;
  } catch {
    return undefined;
  }
}

/** In a preview nothing can be typed or sent. */
function preventUse(form: HTMLElement): void {
  form.removeAttribute('method');
  form.addEventListener('submit', (event) => event.preventDefault());
  for (const id of ['username', 'password']) {
    const field = element(id);
    if (!(field instanceof HTMLInputElement)) continue;
    field.type = 'text';
    field.readOnly = true;
  }
  element('login-button')?.setAttribute('type', 'button');
}

function showPreview(scale: number): void {
  document.body.classList.add('preview');
  document.body.style.zoom = String(scale);
  setTimeout(() => scrollTo(0, 0), 100); // the focus may have scrolled a small frame
}

/** With a confirmed certificate the picture loads, and signing in here also signs in to the other applications. */
function probeSingleSignOn({ t_ssoSolveUrl, t_ssoProbeUrl }: ServerValues): void {
  const field = element('dedov_sso');
  const hint = element('sso-container');
  if (!(field instanceof HTMLInputElement)) return;
  field.disabled = false;
  if (hint && t_ssoSolveUrl) {
    const mark = '\u0000';
    const text = tr(
      '%1Confirm the certificate%2 for an automated login to other Dedov applications.',
      'wlibLoginPage',
      { t_args: [mark, mark], t_comment: '%1 and %2 begin and end a link' },
    );
    const [before, linked = '', after = ''] = text.split(mark);
    const link = make('a', linked);
    link.href = t_ssoSolveUrl;
    const block = make('div', before, link, after);
    block.id = 't_ssoInfoMsg';
    hint.replaceChildren(block);
  }
  if (!t_ssoProbeUrl) return;
  const probe = new Image();
  const answer = (isConfirmed: boolean) => {
    field.value = isConfirmed ? '1' : '0';
    if (hint) hint.hidden = isConfirmed;
  };
  probe.addEventListener('load', () => answer(true));
  probe.addEventListener('error', () => answer(false));
  // a moment later, or the browser shows the page as still loading
  setTimeout(() => (probe.src = t_ssoProbeUrl), 1);
}

const element = (id: string) => document.getElementById(id);

/** Puts a text where its element shows it. */
function write(id: string, text: string): void {
  const target = element(id);
  if (!(target instanceof HTMLInputElement)) target?.replaceChildren(text);
  else if (target.type === 'submit' || target.type === 'hidden') target.value = text;
  else target.placeholder = text;
}

function make<K extends keyof HTMLElementTagNameMap>(tag: K, ...content: (string | Node)[]): HTMLElementTagNameMap[K] {
  const made = document.createElement(tag);
  made.append(...content);
  return made;
}

function addLink(rel: string, href: string): void {
  const link = make('link');
  link.rel = rel;
  link.href = addBuildHash(href);
  document.head.append(link);
}
