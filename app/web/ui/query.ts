import { Component } from './Component.ts';
import { announce } from './creation.ts';
import type { Source } from './Source.ts';
import { matchesSelector, parseSelector, type Selector } from './selectors.ts';

type Split<S extends string> = S extends `${infer A},${infer B}` ? Trim<A> | Split<B> : Trim<S>;
type Trim<S extends string> = S extends ` ${infer R}` ? Trim<R> : S extends `${infer R} ` ? Trim<R> : S;
type Last<S extends string> = S extends `${string} ${infer R}` ? Last<R> : S;
/** The alias of what a chain finds; empty when only an item id is given. */
type Target<S extends string> = Last<S> extends `${infer A}#${string}` ? A : Last<S>;
type One<A extends string> = A extends '' ? Component : A extends keyof ComponentAliases ? ComponentAliases[A] : never;
type Each<S extends string> = S extends unknown ? One<Target<S>> : never;
type Unknown<S extends string> = S extends unknown ? ([One<Target<S>>] extends [never] ? Target<S> : never) : never;

/** The type of what a selector finds, read from its text. */
export type Found<S extends string> = string extends S ? Component : Each<Split<S>>;

/** The selector itself, or a sentence that names the unknown alias. */
export type Known<S extends string> = string extends S
  ? S
  : [Unknown<Split<S>>] extends [never]
    ? S
    : `no component has the alias '${Unknown<Split<S>>}'`;

// components without an owner that are looked for window-wide: viewport, windows, menus
const roots = new Set<Component>();

export function addRoot(component: Component): void {
  roots.add(component);
  component.own(() => roots.delete(component));
  announce(component);
}

/** All components that match, in their order on the screen; below one source, or in the whole window. */
export function queryAll<const S extends string>(selector: S & Known<S>, below?: Source): Found<S>[] {
  const found: Component[] = [];
  search(parseSelector(selector), below, (component) => {
    found.push(component);
    return false;
  });
  return found as Found<S>[]; // an alias matches its class and the derived ones
}

/** The first component that matches. Item ids repeat in the window, so name the source to look below. */
export function query<const S extends string>(selector: S & Known<S>, below?: Source): Found<S> | undefined {
  let first: Component | undefined;
  search(parseSelector(selector), below, (component) => {
    first = component;
    return true;
  });
  return first as Found<S> | undefined;
}

/** Everything below a source that has an item id, by that id; of several with the same one the last. */
export function partsById(below: Source): Record<string, Source | undefined> {
  const found: Record<string, Source | undefined> = {};
  for (const part of partsOf(below)) {
    if (part.itemId) found[part.itemId] = part;
    Object.assign(found, partsById(part));
  }
  return found;
}

export function is(source: Source, selector: string): boolean {
  return matchesSelector(source, parseSelector(selector));
}

function search(selector: Selector, below: Source | undefined, found: (component: Component) => boolean): boolean {
  const visit = (source: Source): boolean => {
    if (source instanceof Component && matchesSelector(source, selector) && found(source)) return true;
    return partsOf(source).some(visit);
  };
  return below ? partsOf(below).some(visit) : [...roots].filter((root) => !root.owner).some(visit);
}

/** The parts in their order on the screen, which changes when items are inserted or moved. */
function partsOf(source: Source): Source[] {
  const items = (source as { items?: unknown }).items;
  if (!Array.isArray(items) || items.length < 2) return source.parts;
  const ordered = new Set<Source>(items);
  return [...ordered, ...source.parts.filter((part) => !ordered.has(part))];
}
