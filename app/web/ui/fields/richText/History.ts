import { isElement } from './nodes.ts';

/** Edits of one kind that follow each other at the caret are one step. */
export type Run = 'typing' | 'deleting';

export interface HistoryHooks {
  /** These nodes are about to be changed by undo or redo. */
  beforeRevert(nodes: readonly Node[]): void;
  /** The document has changed; `elements` were added or have other attributes. */
  changed(elements: readonly Element[]): void;
}

type SavedSelection = readonly [anchor: Node, anchorOffset: number, focus: Node, focusOffset: number] | undefined;

interface Step {
  records: MutationRecord[];
  run: Run | undefined;
  before: SavedSelection;
  after: SavedSelection;
}

const MAX_STEPS = 100;
const EVERYTHING: MutationObserverInit = {
  subtree: true,
  childList: true,
  attributeOldValue: true,
  characterDataOldValue: true,
};

/**
 * Undo and redo for an editable element. The browser's own history misses changes made by script, so this one records
 * every mutation and plays them backwards. A step costs what it changed, however long the text is, and brings back the
 * very same nodes.
 */
export class History {
  readonly #hooks: HistoryHooks;
  readonly #observer = new MutationObserver((records) => {
    this.#collect(records);
    this.commit();
  });
  /** Steps from before the frame was loaded anew still name the root of that time. */
  readonly #formerRoots = new WeakSet<Node>();
  #root: HTMLElement | undefined;
  #undoSteps: Step[] = [];
  #redoSteps: Step[] = [];
  #records: MutationRecord[] = [];
  #announced: { run: Run | undefined; before: SavedSelection; continues: boolean } | undefined;
  #depth = 0;

  constructor(hooks: HistoryHooks) {
    this.#hooks = hooks;
  }

  get canRedo(): boolean {
    return this.#redoSteps.length > 0;
  }

  /** Watches an element. The content of the one before moves into it, and keeps its steps. */
  attach(root: HTMLElement): void {
    this.untracked(() => {
      if (this.#root) {
        this.#formerRoots.add(this.#root);
        root.replaceChildren(...this.#root.childNodes);
      }
      this.#root = root;
    });
  }

  /** The browser is about to edit. With `continues` that is a part of the edit before, wherever the selection is. */
  announce(run?: Run, continues = false): void {
    this.commit();
    // an edit that is still announced has changed nothing, so only what it continued can go on
    const { continues: hasBegun = true } = this.#announced ?? {};
    this.#announced = { run, before: this.#selection, continues: continues && hasBegun };
  }

  /** Everything that a function changes becomes one step. */
  record(change: () => void): void {
    if (this.#depth === 0) this.announce();
    this.recordAnnounced(change);
  }

  /** The same for a change that was announced already. */
  recordAnnounced(change: () => void): void {
    this.#depth++;
    try {
      change();
    } finally {
      this.#depth--;
      this.commit();
    }
  }

  /**
   * Makes a change that is no undo step. It may set attributes; after adding or removing nodes, `clear` must be called.
   */
  untracked(change: () => void): void {
    this.commit();
    this.#observer.disconnect();
    try {
      change();
    } finally {
      if (this.#root) this.#observer.observe(this.#root, EVERYTHING);
    }
  }

  /** Closes the step of what has changed so far. */
  commit(): void {
    this.#collect(this.#observer.takeRecords());
    if (this.#depth > 0 || this.#records.length === 0) return;
    const records = this.#records;
    const after = this.#selection;
    const { before, continues, run } = this.#announced ?? {};
    this.#records = [];
    // extensions of the browser recolour what is new, and would do so again after each undo
    if (!this.#announced && records.every(({ type }) => type === 'attributes')) return;
    this.#announced = undefined;
    const last = this.canRedo ? undefined : this.#undoSteps.at(-1);
    if (last && (continues || (run && last.run === run && isSame(last.after, before)))) {
      for (const record of records) if (!repeats(last.records.at(-1), record)) last.records.push(record);
      last.after = after;
    } else if (this.#undoSteps.push({ records, run, before, after }) > MAX_STEPS) this.#undoSteps.shift();
    this.#redoSteps = [];
    this.#hooks.changed(changedElements(records));
  }

  undo(): void {
    this.commit();
    this.#revert(this.#undoSteps, this.#redoSteps);
  }

  redo(): void {
    this.commit();
    this.#revert(this.#redoSteps, this.#undoSteps);
  }

  clear(): void {
    this.#undoSteps = [];
    this.#redoSteps = [];
    this.#announced = undefined;
  }

  destroy(): void {
    this.#observer.disconnect();
    this.#root = undefined;
    this.clear();
  }

  #collect(records: MutationRecord[]): void {
    for (const record of records) {
      // the root's own attributes are no part of the text
      if (record.type !== 'attributes' || record.target !== this.#root) this.#records.push(record);
    }
  }

  /** Reverting is recorded like any change, and that record is the opposite step. */
  #revert(from: Step[], to: Step[]): void {
    const step = from.pop();
    if (!step) return;
    this.#announced = undefined;
    this.#hooks.beforeRevert(step.records.flatMap(({ addedNodes, target }) => [target, ...addedNodes]));
    for (const record of step.records.toReversed()) revertRecord(record, this.#present(record.target));
    const records = this.#observer.takeRecords();
    to.push({ records, run: undefined, before: step.after, after: step.before });
    this.#select(step.before);
    this.#hooks.changed(changedElements(records));
  }

  #present(node: Node): Node {
    return this.#formerRoots.has(node) ? (this.#root ?? node) : node;
  }

  get #liveSelection(): Selection | null | undefined {
    return this.#root?.ownerDocument.defaultView?.getSelection();
  }

  get #selection(): SavedSelection {
    const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = this.#liveSelection ?? {};
    return anchorNode && focusNode ? [anchorNode, anchorOffset, focusNode, focusOffset] : undefined;
  }

  #select(saved: SavedSelection): void {
    if (!saved) return;
    const [anchor, focus] = [this.#present(saved[0]), this.#present(saved[2])];
    if (anchor.isConnected && focus.isConnected)
      this.#liveSelection?.setBaseAndExtent(anchor, saved[1], focus, saved[3]);
  }
}

function revertRecord(record: MutationRecord, target: Node): void {
  const { attributeName, attributeNamespace, nextSibling, oldValue } = record;
  if (record.type === 'characterData') target.nodeValue = oldValue;
  else if (attributeName !== null && isElement(target)) {
    // Chromium writes a style that was set by property only when it is read, and would leave an empty attribute
    target.getAttribute(attributeName);
    if (oldValue === null) target.removeAttributeNS(attributeNamespace, attributeName);
    else if (attributeNamespace) target.setAttributeNS(attributeNamespace, attributeName, oldValue);
    else target.setAttribute(attributeName, oldValue);
  } else {
    for (const node of record.addedNodes) if (node.parentNode === target) target.removeChild(node);
    const before = nextSibling?.parentNode === target ? nextSibling : null;
    for (const node of record.removedNodes) target.insertBefore(node, before);
  }
}

/** Of many changes of one text only the first record is needed: it holds the text before all of them. */
function repeats(last: MutationRecord | undefined, record: MutationRecord): boolean {
  return record.type === 'characterData' && last?.type === 'characterData' && last.target === record.target;
}

function isSame(one: SavedSelection, other: SavedSelection): boolean {
  return one?.every((part, n) => part === other?.[n]) ?? false;
}

function changedElements(records: readonly MutationRecord[]): Element[] {
  return records
    .flatMap(({ addedNodes, target, type }) => (type === 'attributes' ? [target] : [...addedNodes]))
    .filter(isElement);
}
