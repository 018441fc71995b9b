import { changeDistributor, endpoints } from '../../api/api.ts';
import { appInterface } from '../start/AppInterface.ts';
import { constants } from '../start/constants.ts';
import { windowMode } from '../start/windowMode.ts';

/** Whether the connection to the server is encrypted. */
export function isUsedHttps(): boolean {
  const isSecure = appInterface.getServerWithProtocol().startsWith('https');
  return isSecure && (!endpoints.HOST_NAME || endpoints.HOST_NAME.startsWith('https'));
}

export function isHttpsSupported(): boolean {
  return Boolean(constants.IS_RUNNING_HTTPS);
}

/** The connection is as secure as the server allows. */
export function useHttps(): boolean {
  return isUsedHttps() || !isHttpsSupported();
}

/** Goes to the secure login page, from where the user returns to `hash`. */
export function switchSecureConnection(hash = '#settings'): void {
  if (windowMode.isInWindow) {
    window.name = '';
    window.opener = null;
  }
  const address = secureLoginAddress(new URL(appInterface.getServerWithProtocol()).hostname, location.pathname) + hash;
  changeDistributor.killRunningRequest(() => appInterface.changeLocation(window, address));
}

export function secureLoginAddress(host: string, path: string): string {
  const port = constants.HTTPS_PORT;
  const isPort = typeof port === 'number' && Number.isInteger(port) && port > 0 && port < 65_536;
  return `https://${host}${isPort ? `:${port}` : ''}${/\/webmail2\//i.test(path) ? path : '/webmail/login/'}`;
}
