import { Zone } from '../../locale/Zone.ts';
import { appInterface } from './AppInterface.ts';
import { setClock } from './clock.ts';
import { type Look, lookOf, setConstants } from './constants.ts';
import { settings } from './SettingsManager.ts';
import type { StartRecord } from './startRecord.ts';

/**
 * Sets up settings, constants and clock from the server's start values. Runs before anything that reads them, and after
 * a host has put its own hooks into `appInterface`. `parentSettings` are those of the window that opened this one.
 */
export function startServices(record: StartRecord | undefined, parentSettings?: string): { look: Look; zone: Zone } {
  settings.start({ hooks: appInterface, record, parentSettings });
  const look = lookOf(settings.get('webmail.webmailVersion'));
  setConstants(record, look);

  const { USER_TIME_ZONE_OFFSET, DEFAULT_TIME_ZONE = '' } = record?.constants ?? {};
  // a zone that the browser doesn't know keeps the offset it had at the start
  const fixedOffset = USER_TIME_ZONE_OFFSET ?? -new Date().getTimezoneOffset();
  const zone = new Zone(settings.get('webmail.timeZone') || DEFAULT_TIME_ZONE, fixedOffset);
  setClock(USER_TIME_ZONE_OFFSET, zone);
  return { look, zone };
}
