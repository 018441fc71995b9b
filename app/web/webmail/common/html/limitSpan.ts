const MOST_COLUMNS = 100;
const MOST_PLACES = 1000;

/**
 * The `colspan` or `rowspan` of a cell, without what no real table needs: browsers lay out every place that a cell
 * covers, and may be told to cover millions.
 */
export function limitSpan(name: 'colspan' | 'rowspan', value: string, colspan: string | null | undefined): string {
  const span = Number.parseInt(value, 10);
  const columns = Math.min(Math.max(Number.parseInt(colspan ?? '', 10) || 1, 1), MOST_COLUMNS);
  const most = name === 'colspan' ? MOST_COLUMNS : Math.floor(MOST_PLACES / columns);
  const isEndless = name === 'rowspan' && span === 0; // down to the end of the table
  return isEndless || span > most ? String(most) : value;
}
