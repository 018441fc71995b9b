/** The texts of one source text for the grammar categories of a count. */
export interface PluralText {
  t_singular?: string;
  t_dual?: string;
  t_plural?: string;
}

/** One language's texts: `t_currentLanguage`, and a member for each context. */
export interface TranslationTable {
  readonly [context: string]: string | { readonly [source: string]: string | PluralText } | undefined;
  readonly t_currentLanguage?: string;
}

/**
 * What the scripts of a page share under the name `dedov.lib`. A table's script is a bare assignment to
 * `dedov.lib.translation`, so a page creates `dedov.lib` before it.
 */
export interface Library {
  translation?: TranslationTable;
  /** The table in use, where it is another than the loaded one. */
  t_translation?: TranslationTable;
  t_engineConstants?: { t_CURRENT_LANGUAGE?: string };
  /** A host's own encoder of values and its own error reporter. */
  t_htmlEncode?(value: string): string;
  t_reportError?(message: string, source: string, line?: string | number, stack?: string): void;
}

// scripts outside the modules reach this object by its name, so no declaration can type it
const page = globalThis as { dedov?: { lib?: Library } };
page.dedov ??= {};

/** A table's file is a script of this one assignment, ended by a semicolon. */
export const TABLE_START = 'dedov.lib.translation = ';

export const lib: Library = (page.dedov.lib ??= {});

/** The code of the table in use. Login tables name no language; their page does. */
export const currentLanguage = (): string =>
  (lib.t_translation ?? lib.translation)?.t_currentLanguage ?? lib.t_engineConstants?.t_CURRENT_LANGUAGE ?? 'en';
