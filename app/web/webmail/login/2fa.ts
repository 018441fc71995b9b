/*
 * Starts the page that asks for the second factor, as soon as it is imported. The server's values
 * are taken and laid over the defaults, then the texts are loaded, and only after that are the
 * fields prepared and the page shown, because `tr` needs the texts. From then on `keepCode` tidies
 * the code at each input.
 */
import '../styles/client.css';
import './login.css';
import { tr } from '../locale/translate.ts';
import { CODE_REASONS } from './messages.ts';
import { type ServerValues, showPage } from './page.ts';
import { takeValues } from './serverValues.ts';
import { t_defaults } from './settings.ts';
import { loadTexts } from './texts.ts';

const CODE_LENGTH = 6;

const values = takeValues<ServerValues>();
/**
 * Later entries win: the server's settings beat this page's own default item, which beats the
 * general defaults.
 */
const settings = { ...t_defaults, t_defaultItem: '2facode', ...values.t_defaults };

void loadTexts(values, settings.t_pathToTranslations).then(() => {
  const email = document.getElementById('primaryemail');
  // Only while the app is being set up can the user give a recovery address. Browsers don't send
  // disabled fields, so it has to be enabled as well as shown.
  if (values.isSetup && email instanceof HTMLInputElement) {
    email.value = settings.primaryEmail ?? '';
    email.disabled = false;
    document.getElementById('primaryemail-container')?.removeAttribute('hidden');
  }
  const field = document.getElementById('2facode');
  if (field instanceof HTMLInputElement) field.oninput = () => keepCode(field);
  const code = tr('2FA Code', 'wlibLoginPage');
  showPage({
    values,
    settings: { ...settings, t_lowerMessage: settings.t_lowerMessage2FALogin ?? settings.t_lowerMessage },
    reasons: CODE_REASONS,
    texts: {
      '2facode': code,
      'label-2facode': code,
      primaryemail: tr('Recovery Email (not your account email)', 'wlibLoginPage'),
      'label-primaryemail': tr('Recovery Email', 'wlibLoginPage'),
      'checkbox-label': tr('Keep me logged in', 'wlibLoginPage'),
      'login-button': tr('Submit 2FA Code', 'wlibLoginPage'),
    },
  });
  const hint = tr('Add this key to your authenticator app, then enter the code that it shows.', 'wlibLoginPage');
  // this element comes with the server's message to users who set the app up
  document.getElementById('keyHint')?.append(hint);
});

/** Apps show the code in groups. A digit too many is refused where it was typed, so that the others stay. */
function keepCode(field: HTMLInputElement): void {
  const caret = field.selectionStart ?? field.value.length;
  // What stands after the caret is kept first, and the part before it gets the room that is left.
  // With a 7 typed into "123456" after the 3, `after` is "456" and `before` shrinks from "1237" to
  // "123".
  const after = field.value.slice(caret).replace(/\s/g, '').slice(0, CODE_LENGTH);
  const before = field.value
    .slice(0, caret)
    .replace(/\s/g, '')
    .slice(0, CODE_LENGTH - after.length);
  // Writing the value moves the caret, so a field that is in order already isn't touched.
  if (field.value === before + after) return;
  field.value = before + after;
  field.setSelectionRange(before.length, before.length);
}
