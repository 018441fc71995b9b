/*
 * Gathers the texts that the code asks for, turns them into keys and checks the form of the
 * translation tables. The paths are relative, so it has to run from the project's root folder. The
 * texts from `collectProject` feed the other two functions, which read the tables from disk at
 * each call.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { SERVER_MESSAGES } from '../../server/messages.ts';
import { type Collected, collect, type FoundText } from './collect.ts';
import { type Key, listKeys } from './keys.ts';
import { checkTable, readTable } from './tables.ts';

export const translations = 'app/web/webmail/translations';
export const folders = { tables: translations, glossaries: 'tools/texts/glossaries' };

/** The translator itself passes on texts that aren't literals. */
const translator = 'app/web/webmail/locale/translate.ts';

/** All texts below `app`, and those that the server sends. */
export function collectProject(): Collected {
  const texts: FoundText[] = SERVER_MESSAGES.map((text) => ({
    text,
    context: 'serverMessage',
    place: 'server/messages.ts',
  }));
  const faults: string[] = [];
  const tooEarly: string[] = [];
  for (const entry of readdirSync('app', { recursive: true, encoding: 'utf8' })) {
    // With plain slashes, the comparison with `translator` and the gallery's prefix in `listKeys`
    // hold on Windows, too.
    const file = join('app', entry).replaceAll('\\', '/');
    if (!file.endsWith('.ts') || file.endsWith('.test.ts') || file === translator) continue;
    const found = collect(file, readFileSync(file, 'utf8'));
    texts.push(...found.texts);
    faults.push(...found.faults);
    tooEarly.push(...found.tooEarly);
  }
  return { texts, faults, tooEarly };
}

/**
 * `readTable` cuts and parses without a check, so an `en.js` that is no JSON throws here instead
 * of giving a fault.
 */
export function projectKeys(texts: readonly FoundText[]): Key[] {
  return listKeys(texts, readTable(readFileSync(join(translations, 'en.js'), 'utf8')));
}

/** The form of the tables that exist. */
export function checkTables(texts: readonly FoundText[]): string[] {
  return readdirSync(translations)
    .filter((file) => file.endsWith('.js'))
    .flatMap((file) => checkTable(file.slice(0, -3), readFileSync(join(translations, file), 'utf8'), texts));
}
