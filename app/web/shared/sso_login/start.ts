/*
 * Starts the sign-on page: takes the server's record, loads the texts for it, and only then hands
 * settings, record and browser facts to `main`.
 */
import '../../webmail/styles/client.css';
import '../../webmail/login/login.css';
import './sso.css';
import { t_browserInfo } from '../../weblib/int/lib/browserInfo.ts';
import { blocksCookies } from '../../webmail/login/obstacle.ts';
import { takeValues } from '../../webmail/login/serverValues.ts';
import { loadTexts } from '../../webmail/login/texts.ts';
import { getCookie, websocketConnect } from './leaving.ts';
import { main } from './loginPage.ts';
import { loginCfg, type SsoRecord } from './settings.ts';

const record = takeValues<SsoRecord>();

void loadTexts(record.constants ?? {}, loginCfg.translationsPath).then(() =>
  main(loginCfg, record, {
    search: location.search,
    blocksCookies: blocksCookies(),
    browser: t_browserInfo._t_getBrowserInfo(),
    screen,
  }),
);
// Doesn't wait for the texts; without a `relogin_id` cookie no connection is asked for.
if (getCookie('relogin_id')) websocketConnect(record.ssoLogin?.reloginPort);
