/*
 * Starts the sign-in page as soon as it is imported: it takes the server's values, lays its
 * settings over the defaults, and shows the page once the texts are loaded.
 */
import '../styles/client.css';
import './login.css';
import { tr } from '../locale/translate.ts';
import { LOGIN_REASONS } from './messages.ts';
import { type ServerValues, showPage } from './page.ts';
import { takeValues } from './serverValues.ts';
import { t_defaults } from './settings.ts';
import { loadTexts } from './texts.ts';

const values = takeValues<ServerValues>();
const settings = { ...t_defaults, ...values.t_defaults };

void loadTexts(values, settings.t_pathToTranslations).then(() => {
  // Translated once for two places, the field and its label.
  const username = tr('Username', 'wlibLoginPage');
  const password = tr('Password', 'wlibLoginPage');
  showPage({
    values,
    settings,
    reasons: LOGIN_REASONS,
    texts: {
      username,
      'label-username': username,
      password,
      'label-password': password,
      'checkbox-label': tr('Keep me logged in', 'wlibLoginPage'),
      'login-button': tr('Login', 'wlibLoginPage'),
    },
  });
});
