/*
 * Puts a used amount and its limit into words, as sentences for the older look and as short
 * figures for the newer one. Both kinds tell apart no limit, a limit kept and a limit exceeded;
 * the sentences also have a text for one just reached. Storage amounts go through
 * `bytesToBestUnits`, item counts are written as they are.
 */
import { bytesToBestUnits } from '../../frame/utils/sizes.ts';
import { tr } from '../../locale/translate.ts';

/** A limit of 0 or less means that there is none. */
export interface Usage {
  /**
   * Bytes for the space texts, a plain count for the items texts.
   */
  used: number;
  limit: number;
}

/** The sentence of the older look. */
export function spaceSentence({ limit, used }: Usage): string {
  const sizes = (...bytes: number[]) => ({ t_args: bytes.map(bytesToBestUnits) });
  // Has to be the first test: with a limit of 0, 2048 used bytes would otherwise count as exceeded
  // by 2048.
  if (limit <= 0) return tr('Your account uses %1 of disk space.', 'common', sizes(used));
  if (used > limit) return tr('Space limit %1 was exceeded by %2.', 'common', sizes(limit, used - limit));
  if (used === limit) return tr('Space limit %1 has been reached.', 'common', sizes(limit));
  return tr('Your account uses %1 out of %2 disk space.', 'settings', sizes(used, limit));
}

/**
 * The same order of cases as in `spaceSentence`; the last one is left for a count below the limit.
 */
export function itemsSentence({ limit, used }: Usage): string {
  if (limit <= 0) return tr('Your account contains %1 items.', 'common', { t_args: [used] });
  if (used > limit) return tr('Items count limit %1 was exceeded by %2.', 'common', { t_args: [limit, used - limit] });
  if (used === limit) return tr('Items count limit %1 has been reached.', 'common', { t_args: [limit] });
  return tr('Your account contains %1 out of %2 items allowed.', 'common', { t_args: [used, limit] });
}

/** The figures of the newer look. */
export function spaceFigures(usage: Usage): string {
  return figures(usage, bytesToBestUnits, (t_args) =>
    tr('%1 of %2', 'common', {
      t_args,
      t_comment: 'used and allowed storage, such as "2 GB of 5 GB"; %2 may be "Unlimited"',
    }),
  );
}

export function itemsFigures(usage: Usage): string {
  return figures(usage, String, (t_args) =>
    tr('%1 out of %2', 'common', { t_args, t_comment: 'used and allowed number of items; %2 may be "Unlimited"' }),
  );
}

/**
 * `write` formats the used amount, the limit and the excess alike, and `join` gets the first two
 * in that order. For 2048 of 2000 items the line is "2048 out of 2000", followed by "(exceeded by
 * 48)".
 */
function figures({ limit, used }: Usage, write: (amount: number) => string, join: (texts: string[]) => string): string {
  const line = join([
    write(used),
    limit > 0 ? write(limit) : tr('Unlimited', 'common', { t_comment: 'in place of a limit: "2 GB of Unlimited"' }),
  ]);
  // A limit that is exactly reached gets no addition.
  if (limit <= 0 || used <= limit) return line;
  return `${line} ${tr('(exceeded by %1)', 'common', { t_args: [write(used - limit)], t_comment: 'follows "5 GB of 4 GB"; %1 is a size or a number of items' })}`;
}
