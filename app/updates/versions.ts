/** Two to four numbers with points between them: it becomes the name of a folder. */
export const isVersion = (text: unknown): text is string =>
  typeof text === 'string' && /^\d{1,9}(?:\.\d{1,9}){1,3}$/.test(text);

/** Below 0 when the first is older. Missing numbers are 0. */
export function compareVersions(one: string, other: string): number {
  const [left, right] = [one, other].map((version) => version.split('.').map(Number));
  return [0, 1, 2, 3].map((n) => (left[n] ?? 0) - (right[n] ?? 0)).find(Boolean) ?? 0;
}
