/*
 * Builds the sign-in page from the product's settings and the server's record. The look and the
 * texts come first, then the checks of the visit, and last either the blocked state or the ways to
 * sign in. The state is one class on the body, and the style sheet follows it. A required element
 * that is missing raises an error, which ends in the blocked state while the page is being built.
 */
import { addBuildHash } from '../../webmail/locale/buildHash.ts';
import { sendPlainSigns, sendTokenWith, withPlace } from '../../webmail/login/address.ts';
import { preload } from '../../webmail/login/preload.ts';
import { integrationText } from '../../webmail/login/settings.ts';
import { blockedBrowser, type Finding, findMessage, hasFailedLogin, type Visit } from './checks.ts';
import { isWebAddress, postToUrl } from './leaving.ts';
import type { Branding, IdentityProvider, LoginCfg, Offer, SsoRecord } from './settings.ts';

/** The class of the body; the style sheet hides what a state doesn't offer. */
const STATES = ['none', 'link', 'form', 'all', 'blocked'] as const;

/** Fills the page and shows it. If that fails, the browser is treated as blocked. */
export function main(cfg: LoginCfg, record: SsoRecord, visit: Visit): void {
  try {
    // Comes before the checks, so that a blocked page has its logo, colours and texts too.
    applySettings(cfg, record);
    const finding = findMessage(cfg, visit);
    if (finding) show(finding);
    // A finding that doesn't block is shown above the ways in, which are still offered.
    if (finding?.blocks) setState('blocked');
    else offerLogin(cfg, record, visit.search);
  } catch (error) {
    console.error(error);
    show(blockedBrowser());
    setState('blocked');
  }
}

function applySettings(cfg: LoginCfg, { constants = {} }: SsoRecord): void {
  const customText = element('customText');
  customText.innerHTML = constants.CUSTOM_LOGIN_ADDITIONAL_INFO ?? ''; // the server's own, like the page itself
  createStyleInHead(cfg, 'defaultStyle');
  const productColor = constants.CUSTOM_LOGIN_BACKGROUND_COLOR;
  const textColor = constants.CUSTOM_LOGIN_TEXT_COLOR;
  // Added after the default style, so with equal selectors its tokens win. A token that the
  // administrator hasn't set is left out, and the default one stays in force.
  createStyleInHead({ logo: constants.CUSTOM_LOGIN_LOGO_URL, productColor, textColor }, 'customStyle');
  // One valid colour of the administrator is enough. The product's default colours don't count.
  document.body.toggleAttribute('data-branded', [productColor, textColor].some(isColor));
  for (const [key, text] of Object.entries(cfg.tpls)) setTextToEl(text(), key);
  element('integrationLinks').hidden = cfg.app === 'admin';
  element('integrationLinks').textContent = integrationText(navigator.userAgent);
}

/** The values go in through the style sheet's own interface, so none can end its rule and begin another. */
function createStyleInHead({ logo, productColor, textColor }: Branding, className: string): void {
  // Unset values and colours that the browser doesn't understand turn into something falsy and are
  // filtered out. If nothing is left, no style element is made.
  const tokens = Object.entries({
    '--logo': logo && `url("${CSS.escape(addBuildHash(logo))}")`,
    '--accent-base': isColor(productColor) && productColor,
    '--on-product': isColor(textColor) && textColor,
  }).filter(([, value]) => value);
  if (tokens.length === 0) return;
  const style = Object.assign(document.createElement('style'), { className, textContent: ':root {}' });
  // The sheet exists only once the element is in the document, so it has to be appended first.
  const rule = document.head.appendChild(style).sheet?.cssRules[0];
  if (rule instanceof CSSStyleRule) for (const [name, value] of tokens) rule.style.setProperty(name, String(value));
}

const isColor = (value: string | undefined): boolean => value !== undefined && CSS.supports('color', value);

function setTextToEl(text: string, key: string): void {
  // "username placeholder" sets the attribute "placeholder" of the element "username", while
  // "title" alone replaces the text of the element with that id. A missing target is only logged,
  // unlike in element(), so one lost text doesn't block the page.
  const [id, attribute] = key.split(' ');
  const target = document.getElementById(id);
  if (!target) console.error(`Error in template: ${key.replace(' ', ',')} not found!`);
  else if (attribute) target.setAttribute(attribute, text);
  else target.textContent = text;
}

function show({ header, kind, text = '' }: Finding): void {
  const message = element('message');
  message.className = message.dataset.kind = kind;
  message.hidden = false;
  message.querySelector('.icon')?.setAttribute('class', `icon ${kind}`);
  element('messageHeader').innerHTML = header;
  element('messageText').innerHTML = text;
}

function offerLogin(cfg: LoginCfg, { csrfToken, ssoLogin = {} }: SsoRecord, search: string): void {
  const { AssertionConsumerURL = '', identityProviders = [], offerUsernamePassword } = ssoLogin;
  prepareDefaultItems(cfg, csrfToken);
  // After a wrong password no providers are offered, so the state below becomes "form" and the
  // user can try again at once. Providers with an address that isn't http or https are dropped as
  // well.
  const providers = hasFailedLogin(search) ? [] : identityProviders.filter(({ loginURL }) => isWebAddress(loginURL));
  initIdentityProviders(providers, AssertionConsumerURL);
  // An empty or missing offer means "link" as long as there are providers. Without any, the
  // password form is shown whatever the server has asked for.
  setState(providers.length > 0 ? offerUsernamePassword || 'link' : 'form');
  // Not awaited, so the user can sign in while it runs. The query can switch it off.
  if (!search.includes('disablePreload')) void preload(cfg.preload?.map(addBuildHash));
}

/** It is a real form: Enter sends it, and password managers fill it. */
function prepareDefaultItems({ usernamePassword }: LoginCfg, csrfToken: string | undefined): void {
  const form = element('classicLogin');
  form.setAttribute('action', withPlace(usernamePassword.loginURL, location.hash));
  sendTokenWith(form, csrfToken);
  sendPlainSigns(form);
  element('login-button').textContent = usernamePassword.name();
  element('linkUserName').addEventListener('click', () => setState('form'));
}

function initIdentityProviders(providers: readonly IdentityProvider[], AssertionConsumerURL: string): void {
  // Each button goes directly after the first child and pushes the earlier ones down, so the last
  // one added ends on top. Orders 1, 2 and 3 are therefore added as 3, 2, 1 and read 1, 2, 3 on
  // the page. The sort works on a copy.
  for (const { loginURL, method, name, parameters } of providers.toSorted((a, b) => b.order - a.order)) {
    const button = document.createElement('button');
    Object.assign(button, { type: 'button', className: 'button ssoLoginBtn beBlocked', textContent: name });
    // The consumer address is spread last, so it replaces a parameter of the same name.
    button.addEventListener('click', () => postToUrl(loginURL, { ...parameters, AssertionConsumerURL }, method));
    element('bodyContainer').firstElementChild?.after(button);
  }
}

function setState(state: Offer | 'blocked'): void {
  // Sets the one class and removes the others, so the page is never in two states at a time.
  for (const one of STATES) document.body.classList.toggle(one, one === state);
  element('main-container').classList.add('shown');
  // Only these two states offer the password form, so only they move the focus into it.
  if (state === 'form' || state === 'all') element('username').focus();
}

/**
 * Throws instead of returning null, so callers need no check. During main the error is caught
 * there and leads to the blocked page.
 */
function element(id: string): HTMLElement {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The page has no element "${id}".`);
  return found;
}
