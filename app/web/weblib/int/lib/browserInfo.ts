import { lib } from '../../../webmail/locale/namespace.ts';

export type BrowserFamily = 'Opera' | 'Firefox' | 'MS_Edge' | 'Chrome' | 'Safari' | 'MSIE' | 'OTHER';

export interface BrowserRecord {
  t_name: BrowserFamily;
  /** 3.6 for version 3 and minor version 6; "wk605" for a page on the home screen of an iPhone or iPad. */
  t_version: number | string;
  t_webKitVersion?: number;
  t_isIPad?: true;
  t_isIPhone?: true;
  /** Any Android device; `t_isSupportedAndroid` tells whether it is big enough. */
  t_isAndroidTablet?: true;
  t_androidProperties?: { t_smallerSize: number };
}

export interface BrowserVersions {
  t_min?: number;
  t_max?: number;
  /** As people know the browser. */
  t_name?: string;
}

/** By browser family; the order is that in which people see them. */
export type BrowserList = Readonly<Record<string, BrowserVersions>>;

/** What a page knows about where it runs. */
export interface Surroundings {
  userAgent: string;
  platform: string;
  maxTouchPoints: number;
  screen: { width: number; height: number };
  documentMode?: number;
}

const SMALLEST_ANDROID = 600; // px of the shorter side
const MOBILE =
  /avantgo|blackberry|bb10|blazer|compal|elaine|fennec|hiptop|iemobile|ip(hone|od|ad)|iris|kindle|lge |maemo|midp|mmp|opera m(ob|in)i|palm( os)?|phone|p(ixi|re)\/|plucker|pocket|psp|symbian|treo|up.(browser|link)|vodafone|wap|windows (ce|phone)|xda|xiino/i;

/** Tells which browser and device run the page, and whether they will do. */
export class BrowserInfo {
  readonly t_supportedBrowsers: BrowserList = {
    MSIE: { t_min: 9, t_max: 11, t_name: 'Internet Explorer' },
    MS_Edge: { t_min: 20, t_name: 'Microsoft Edge' },
    Firefox: { t_min: 23, t_name: 'Firefox' },
    Safari: { t_min: 5, t_name: 'Safari' },
    Chrome: { t_min: 31, t_name: 'Google Chrome' },
  };
  readonly t_blockedBrowsers: BrowserList = { MSIE: { t_min: 0, t_max: 6 }, Firefox: { t_min: 0, t_max: 2 } };

  _t_currentBrowser: BrowserRecord | null = null;
  readonly #surroundings: () => Surroundings;

  constructor(surroundings: () => Surroundings) {
    this.#surroundings = surroundings;
  }

  _t_getBrowserInfo(): BrowserRecord {
    this._t_currentBrowser ??= detect(this.#surroundings(), this.t_supportedBrowsers.Chrome.t_min ?? 0);
    return this._t_currentBrowser;
  }

  /** @param kind asks for one of the two bounds alone */
  t_isSupported(own?: BrowserList, kind?: 't_min' | 't_max'): boolean {
    const list = this.t_mergeBrowsersVersions(own, this.t_supportedBrowsers);
    return (kind === 't_max' || this._t_isSupportedMin(list)) && (kind === 't_min' || this._t_isSupportedMax(list));
  }

  _t_isSupportedMin(list: BrowserList): boolean {
    const { t_name, t_version } = this._t_getBrowserInfo();
    return Number(t_version) >= (list[t_name]?.t_min ?? Number.NaN);
  }

  /** Browsers that renew themselves have no last version. */
  _t_isSupportedMax(list: BrowserList): boolean {
    const { t_name, t_version, t_isIPad } = this._t_getBrowserInfo();
    if (isAlwaysSupported(t_name) || t_isIPad || this.t_isSupportedAndroid()) return true;
    return Number(t_version) <= (list[t_name]?.t_max ?? Number.NaN);
  }

  t_isBlocked(own?: BrowserList): boolean {
    const { t_name, t_version } = this._t_getBrowserInfo();
    const { t_min = Number.NaN, t_max = Number.NaN } =
      this.t_mergeBrowsersVersions(own, this.t_blockedBrowsers)[t_name] ?? {};
    return Number(t_version) >= t_min && Number(t_version) <= t_max;
  }

  /** The application's versions over the library's; browsers that only the application names come last. */
  t_mergeBrowsersVersions(own: BrowserList = {}, library: BrowserList): BrowserList {
    const merged: Record<string, BrowserVersions> = {};
    for (const [family, versions] of Object.entries(library)) merged[family] = { ...versions, ...own[family] };
    return {
      ...merged,
      ...Object.fromEntries(Object.entries(own).filter(([family]) => !Object.hasOwn(merged, family))),
    };
  }

  t_isSupportedAndroid(): boolean {
    const { t_isAndroidTablet, t_androidProperties } = this._t_getBrowserInfo();
    return !!t_isAndroidTablet && (t_androidProperties?.t_smallerSize ?? 0) >= SMALLEST_ANDROID;
  }

  t_isMobileDevice(): boolean {
    return !this.t_isSupportedAndroid() && MOBILE.test(this.#surroundings().userAgent);
  }
}

const published: typeof lib & { t_browserInfo?: BrowserInfo } = lib;

/** One for each page: several scripts carry the detection, and the first one defines it. */
export const t_browserInfo: BrowserInfo = (published.t_browserInfo ??= new BrowserInfo(() => ({
  userAgent: navigator.userAgent,
  platform: navigator.platform,
  maxTouchPoints: navigator.maxTouchPoints,
  screen,
  documentMode: 'documentMode' in document ? Number(document.documentMode) : undefined,
})));

/** True for browsers of which every later version will do. */
export function isAlwaysSupported(family: string): boolean {
  return /^(chrome|firefox|ms_edge|safari)$/i.test(family);
}

function detect({ platform, maxTouchPoints, screen, ...rest }: Surroundings, androidVersion: number): BrowserRecord {
  const agent = rest.userAgent.toLowerCase();
  const [name, major, minor] = familyOf(agent, rest.documentMode);
  const record: BrowserRecord = { t_name: name, t_version: Number(`${major}.${minor}`) };
  const webKit = /applewebkit\/(\d+)\.\d+/.exec(agent);
  if (webKit) record.t_webKitVersion = Number(webKit[1]);

  const system = /os (\d+)[\d_]* like mac/.exec(agent);
  // today's iPads pass for a Mac, but no Mac has a touch screen
  if (platform.includes('iPad') ? Number(system?.[1]) >= 5 : platform === 'MacIntel' && maxTouchPoints > 1) {
    record.t_isIPad = true;
  }
  if (platform.includes('iPhone')) record.t_isIPhone = true;
  if ((record.t_isIPad || record.t_isIPhone) && name === 'OTHER') {
    record.t_name = 'Safari';
    record.t_version = `wk${record.t_webKitVersion ?? ''}`;
  }
  if (agent.includes('android')) {
    if (name === 'Safari') Object.assign(record, { t_name: 'Chrome', t_version: androidVersion });
    record.t_isAndroidTablet = true;
    record.t_androidProperties = { t_smallerSize: Math.min(screen.width, screen.height) };
  }
  return record;
}

type Found = [family: BrowserFamily, major: number | string, minor: number | string];

/** The order counts: most browsers also name the ones that they resemble. */
function familyOf(agent: string, documentMode: number | undefined): Found {
  const find = (pattern: RegExp) => pattern.exec(agent);
  let found: RegExpExecArray | null;
  if ((found = find(/webkit.*\Wopr\/(\d+)\.(\d+)/))) return ['Opera', found[1], found[2]];
  if ((found = find(/firefox[/\s](\d+)\.(\d+)/))) return ['Firefox', found[1], found[2]];
  if ((found = find(/edge\/(\d+)/))) return ['MS_Edge', edgeVersion(Number(found[1])), 0];
  if ((found = find(/(?:chrome|crios)\/(\d+)/))) return ['Chrome', found[1], 0];
  if ((found = find(/safari\/(\d+)/))) return ['Safari', ...safariVersion(Number(found[1]), agent)];
  if ((found = find(/msie (\d+)\.(\d+)/))) return ['MSIE', documentMode ?? found[1], found[2]];
  if (find(/trident\/.*like gecko/)) return ['MSIE', documentMode ?? 0, 0];
  return ['OTHER', Number.NaN, 0];
}

/** The agent tells the version of the engine. */
function edgeVersion(engine: number): number {
  if (engine < 12) return 19;
  return { 12: 20, 13: 25 }[engine] ?? 31;
}

/** Old ones tell their build alone. */
function safariVersion(build: number, agent: string): [major: number | string, minor: number | string] {
  if (build <= 419) return [build > 412 ? 2 : 1, 0];
  const [, major = 3, minor = 0] = /version\/(\d+)\.(\d+)/.exec(agent) ?? [];
  return [major, minor];
}
