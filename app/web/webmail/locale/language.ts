import { lib } from './namespace.ts';

let supported: readonly string[] | undefined;

/** The codes that have a table, as the server reports them. */
export function t_setSupportedLanguages(codes: readonly string[]): void {
  supported = codes;
}

export function t_getSupportedLanguages(): readonly string[] | undefined {
  return supported;
}

/**
 * The language for a browser with these preferences, most preferred first. It names a script to load, so it is always a
 * supported code, never a text of the browser: "de-AT" gives "de".
 */
export function t_getCalculatedLanguage(preferred: readonly string[]): string {
  const codes = supported ?? [];
  for (const entry of preferred) {
    const wanted = entry.toLowerCase();
    const found = codes.find((code) => code === wanted) ?? codes.find((code) => isSameLanguage(code, wanted));
    if (found) return found;
  }
  return 'en';
}

const isSameLanguage = (one: string, other: string) => one.slice(0, 2) === other.slice(0, 2);

/** The value for the page's language, else `t_default`: for sizes that depend on how long the texts are. */
export function t_languageDependentValue<T>(values: Readonly<Record<string, T>>): T | undefined {
  const language = lib.t_engineConstants?.t_CURRENT_LANGUAGE ?? 'en';
  return (Object.hasOwn(values, language) ? values[language] : undefined) ?? values.t_default;
}
