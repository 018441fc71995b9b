/**
 * What is selected when rows leave a list, so that the user goes on reading at the same place: those selected that stay,
 * else the next row that stays, else the last one before.
 */
export function selectionWithout<R>(rows: readonly R[], selected: readonly R[], leaving: readonly R[]): readonly R[] {
  const gone = new Set(leaving);
  const stays = (row: R) => !gone.has(row);
  const staying = selected.filter(stays);
  if (staying.length > 0 || selected.length === 0) return staying;
  const last = Math.max(...selected.map((row) => rows.indexOf(row)));
  const next = rows.slice(last + 1).find(stays) ?? rows.slice(0, Math.max(last, 0)).findLast(stays);
  return next === undefined ? [] : [next];
}
