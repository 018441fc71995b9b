import { MAX_DEPTH } from '../elements.ts';
import { BLOCK_ELEMENTS, SELF_CLOSING_TAGS } from './HTMLConstants.ts';

export interface HTMLElem {
  /** What it is written as; empty for the root. */
  name: string;
  /** What the source calls it. */
  originalName: string;
  /** Decoded, and not yet checked. */
  attributes: Map<string, string>;
  /** Texts are decoded. */
  children: (HTMLElem | string)[];
}

/** Which open elements a start tag ends, and those at which the search for them stops. */
interface ImpliedEnd {
  ends: readonly string[];
  within: readonly string[];
}

const CELLS = ['td', 'th', 'caption'];
const SECTIONS = ['thead', 'tbody', 'tfoot', 'colgroup'];
const HEADINGS = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'];
const IN_TABLE = ['table'];
const IN_CELL = ['table', ...CELLS];
const TABLE_PARTS = new Set([...CELLS, ...SECTIONS, 'tr', 'col']);
const PARAGRAPH: ImpliedEnd = { ends: ['p'], within: IN_CELL };
/**
 * A browser ends these elements by itself. Where the tree didn't, their closing tags would be left over in the result,
 * and close what the client has put around it.
 */
const IMPLIED_ENDS: ReadonlyMap<string, ImpliedEnd> = new Map([
  ['a', { ends: ['a'], within: IN_CELL }],
  ['li', { ends: ['li'], within: ['ul', 'ol', 'dir', ...IN_CELL] }],
  ['dd', { ends: ['dd'], within: ['dl', ...IN_CELL] }],
  ['table', { ends: ['table'], within: CELLS }],
  ['td', { ends: CELLS, within: IN_TABLE }],
  ['th', { ends: CELLS, within: IN_TABLE }],
  ['tr', { ends: ['tr', ...CELLS], within: IN_TABLE }],
  ['col', { ends: ['tr', ...CELLS], within: IN_TABLE }],
  // not only a heading that is the parent: a wrapper between the two may be left out of the result
  ...HEADINGS.map((name): [string, ImpliedEnd] => [name, { ends: HEADINGS, within: IN_CELL }]),
  ...[...SECTIONS, 'caption'].map((name): [string, ImpliedEnd] => [
    name,
    { ends: [...SECTIONS, 'tr', ...CELLS], within: IN_TABLE },
  ]),
]);

/** Builds the tree of a document from its tags, never deeper than browsers can lay out. */
export class TreeBuilder {
  readonly root: HTMLElem = { name: '', originalName: '', attributes: new Map(), children: [] };
  readonly #open: HTMLElem[] = [];

  /** Joins a text to the one before: the limits for long texts must see what only a dropped tag has divided. */
  addText(text: string): void {
    const { children } = this.#current;
    const last = children.at(-1);
    if (typeof last === 'string') children[children.length - 1] = last + text;
    else children.push(text);
  }

  start(element: HTMLElem, isSelfClosed = false): void {
    const { name } = element;
    if (TABLE_PARTS.has(name) && !this.#open.findLast((open) => open.name === 'table')) return;
    const implied = IMPLIED_ENDS.get(name);
    if (implied) this.#endImplied(implied);
    if (BLOCK_ELEMENTS.has(name) || name === 'li' || name === 'dd') this.#endImplied(PARAGRAPH);
    const isVoid = SELF_CLOSING_TAGS.has(name);
    if (this.#open.length >= MAX_DEPTH && !isVoid) return;
    this.#current.children.push(element);
    if (!isVoid && !isSelfClosed) this.#open.push(element);
  }

  /** Closes the nearest element of a name, unless a table is open inside it. */
  end(name: string): void {
    const at = this.#open.findLastIndex(
      (open) => open.originalName === name || open.name === name || open.name === 'table',
    );
    const found = this.#open[at];
    if (found?.originalName === name || found?.name === name) this.#open.length = at;
  }

  get #current(): HTMLElem {
    return this.#open.at(-1) ?? this.root;
  }

  #endImplied({ ends, within }: ImpliedEnd): void {
    for (let at = this.#open.length - 1; at >= 0; at--) {
      const { name } = this.#open[at];
      if (within.includes(name) && !ends.includes(name)) return;
      if (!ends.includes(name)) continue;
      this.#open.length = at;
      if (name === 'table') return;
    }
  }
}
