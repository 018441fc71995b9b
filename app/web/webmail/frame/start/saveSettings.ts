import { settings } from './SettingsManager.ts';
import type { SettingValues } from './settingValues.ts';

let last: Promise<boolean> | undefined;

/**
 * Sets and saves settings; false when that failed, which the user has been shown. The window then holds what the server
 * holds, or the old values where the server can't say. Saves go out one after another, since requests that run side by
 * side may arrive in another order.
 *
 *     if (await saveSettings({ 'webmail.pageSize': 100 })) …
 */
export function saveSettings(values: Partial<SettingValues>): Promise<boolean> {
  return inTurn(() => write(values));
}

/** Reads what another client may have changed. No save runs meanwhile, whose new values the answer would replace. */
export function readSettingsAnew(keys: readonly string[]): Promise<boolean> {
  return inTurn(() => loadSettings(keys, true));
}

/** Reads settings from the server into `settings`; false when that failed. */
export function loadSettings(keys: readonly string[], quiet = false): Promise<boolean> {
  return new Promise((done) => settings.load(keys, { quiet, success: () => done(true), failure: () => done(false) }));
}

function inTurn(call: () => Promise<boolean>): Promise<boolean> {
  const turn = (last?.then(call) ?? call()).finally(() => {
    if (last === turn) last = undefined;
  });
  last = turn;
  return turn;
}

async function write(values: Partial<SettingValues>): Promise<boolean> {
  const keys = Object.keys(values);
  const before = keys.map((key) => settings.get(key));
  for (const [key, value] of Object.entries(values)) settings.set(key, value);
  const isSaved = await new Promise<boolean>((done) =>
    settings.save(keys, { success: () => done(true), failure: () => done(false) }),
  );
  if (isSaved) return true;
  for (const [n, key] of keys.entries()) settings.set(key, before[n]);
  await loadSettings(keys, true); // a part of it may have been stored all the same
  return false;
}
