import type { Source } from './Source.ts';

/** One step of a selector: a class alias, an item id, or both. */
interface Step {
  readonly alias?: string;
  readonly itemId?: string;
}

/** The alternatives of a comma list; each is a chain of steps from the outermost owner to the target. */
export type Selector = readonly (readonly Step[])[];

const parsed = new Map<string, Selector>();
const aliases = new WeakMap<object, ReadonlySet<string>>();

/** Reads `alias`, `#itemId`, `alias#itemId`, chains separated by blanks, and comma lists of these. */
export function parseSelector(text: string): Selector {
  const known = parsed.get(text);
  if (known) return known;
  const selector = text.split(',').map((chain) => chain.trim().split(/\s+/).map(parseStep));
  parsed.set(text, selector);
  return selector;
}

function parseStep(text: string): Step {
  const [, alias, itemId] = /^([\w.-]*)(?:#([\w.:-]+))?$/.exec(text) ?? [];
  if (!alias && !itemId) throw new Error(`'${text}' is no selector`);
  return { alias: alias || undefined, itemId };
}

/** The aliases of a class and of all that it derives from: a selector for the base finds the derived ones too. */
export function aliasesOf(source: Source): ReadonlySet<string> {
  const known = aliases.get(source.constructor);
  if (known) return known;
  const found = new Set<string>();
  for (let type = source.constructor; typeof type === 'function'; type = Object.getPrototypeOf(type)) {
    const alias = (type as { alias?: string }).alias; // only component classes declare one
    if (alias) found.add(alias);
  }
  aliases.set(source.constructor, found);
  return found;
}

export function matchesSelector(source: Source, selector: Selector): boolean {
  return selector.some((chain) => matchesChain(source, chain));
}

function matchesChain(source: Source, chain: readonly Step[]): boolean {
  let rest = chain.length - 1;
  if (!matchesStep(source, chain[rest])) return false;
  for (let owner = source.owner; rest > 0 && owner; owner = owner.owner) {
    if (matchesStep(owner, chain[rest - 1])) rest--;
  }
  return rest === 0;
}

function matchesStep(source: Source, step: Step): boolean {
  if (step.itemId !== undefined && step.itemId !== source.itemId) return false;
  return step.alias === undefined || aliasesOf(source).has(step.alias);
}
