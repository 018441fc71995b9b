import { type DatePatterns, LocalesProvider, type Look, type RegionalSettings } from './LocalesProvider.ts';
import { Zone } from './Zone.ts';

export interface RegionOptions {
  settings: RegionalSettings;
  look: Look;
  /** The server's start values: its guess of the user's locale, its own zone, the user's offset in minutes. */
  constants: { DETECTED_LOCALES?: string; DEFAULT_TIME_ZONE?: string; USER_TIME_ZONE_OFFSET?: number };
  /** The user's clock. */
  now(): Date;
}

/** The user's formats of dates and times, and the first day of the week. */
export interface Region {
  readonly locales: LocalesProvider;
  readonly patterns: DatePatterns;
  readonly zone: Zone;
  now(): Date;
}

let current = makeRegion({ settings: {}, look: 'newer', constants: {}, now: () => new Date() });

/** Set once, when the client starts; new settings hold from the next start on. */
export function setRegion(options: RegionOptions): Region {
  current = makeRegion(options);
  return current;
}

export function region(): Region {
  return current;
}

function makeRegion({ settings, look, constants, now }: RegionOptions): Region {
  const locales = new LocalesProvider(settings, constants.DETECTED_LOCALES ?? 'en-us', look);
  const { DEFAULT_TIME_ZONE, USER_TIME_ZONE_OFFSET } = constants;
  const zone = settings.timeZone || DEFAULT_TIME_ZONE || Intl.DateTimeFormat().resolvedOptions().timeZone;
  return {
    locales,
    patterns: locales.getDatePatternsForLocales(),
    zone: new Zone(zone, USER_TIME_ZONE_OFFSET ?? 0),
    now,
  };
}
