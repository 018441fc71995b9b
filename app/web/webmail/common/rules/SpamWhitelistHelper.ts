import * as api from '../../api/api.ts';
import { attempt } from '../../api/calls/attempt.ts';
import { inTurns } from './inTurns.ts';

// The record has no version: of two overlapping updates the later would drop the other's addresses.
const inTurn = inTurns();

/** Reads and writes the user's spam settings, one call after another. Errors are shown centrally. */
export const SpamWhitelistHelper = {
  /** Nothing after a failure. */
  loadSettings: (): Promise<api.SpamSettings | undefined> => inTurn(read),

  /**
   * `unchanged` is the whitelist that was edited: what has been added or removed elsewhere since then stays so.
   * `uncertain` are addresses that the server may hold or not, because saving them has failed.
   */
  saveSettings: (
    settings: api.SpamSettings,
    unchanged: readonly string[],
    uncertain: readonly string[] = [],
  ): Promise<boolean> =>
    inTurn(async () => {
      const present = await read();
      if (!present) return false;
      const { whiteList: stored = [] } = present;
      const { whiteList = [] } = settings;
      // an uncertain address that is listed goes out like a new one, otherwise it is removed like a known one
      const known = [...unchanged, ...uncertain].filter((one) => !uncertain.includes(one) || !whiteList.includes(one));
      const edited = whiteList.filter((one) => !known.includes(one) || stored.includes(one));
      return write({ ...settings, whiteList: [...edited, ...stored.filter((one) => !known.includes(one))] });
    }),

  /** True when the addresses are on the whitelist. With `autoWhiteList` only if the user wants that for replies. */
  addSpamRules: (addresses: readonly string[], { autoWhiteList = false } = {}): Promise<boolean> =>
    inTurn(async () => {
      const settings = await read();
      if (!settings || (autoWhiteList && !settings.autoupdateWhiteList)) return false;
      return write({ ...settings, whiteList: [...(settings.whiteList ?? []), ...addresses] });
    }),
};

async function read(): Promise<api.SpamSettings | undefined> {
  const { ok, result } = await attempt(api.Session.getSpamSettings());
  return ok ? result.settings : undefined;
}

async function write({ whiteList = [], ...others }: api.SpamSettings): Promise<boolean> {
  const settings = { ...others, whiteList: withoutDuplicates(whiteList) };
  return (await attempt(api.Session.setSpamSettings({ settings }))).ok;
}

/** Of entries that differ in letter case only, the first stays. */
function withoutDuplicates(addresses: readonly string[]): string[] {
  const firsts = new Map<string, string>();
  for (const address of addresses) if (!firsts.has(address.toLowerCase())) firsts.set(address.toLowerCase(), address);
  return [...firsts.values()];
}
