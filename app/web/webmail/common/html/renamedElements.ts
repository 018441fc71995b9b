const BLOCKS =
  'article aside details dt figcaption figure footer header hgroup main marquee menu nav search section summary';

/**
 * Elements that aren't allowed, and the allowed ones that are written in their place. Merely unwrapped, their words would
 * run together, lose their ground, or look valid though they are struck out.
 */
export const RENAMED_ELEMENTS: ReadonlyMap<string, string> = new Map([
  ...BLOCKS.split(' ').map((name) => [name, 'div'] as const),
  ['del', 's'],
  ['ins', 'u'],
]);

/** The class by which the message's rules still find such an element. */
export function renamedClass(name: string, prefix: string): string {
  return `${prefix}-${name}`;
}
