import { elementAt, isElement, topLevelOf } from '../../../../ui/fields/richText/nodes.ts';
import { Source } from '../../../../ui/Source.ts';
import { DarkContent } from './DarkContent.ts';

export interface DarkViewHost {
  /** Gives the root the dark page's own text colour and ground, or makes it white paper. */
  setDarkPage(isDark: boolean): void;
  /** The content has the colours in which it will be painted, dark or light. */
  adapted?(): void;
  /** Runs every recolouring, for a host that must not take it for an edit. */
  untracked?(recolor: () => void): void;
}

/** Further than any browser lets the pointer go before a drag begins. */
const DRAG_DISTANCE = 12;

/**
 * Keeps the content of an element dark for as long as the theme is. Whenever the browser copies styles (copy, cut, drag,
 * edits) the content has its own colours, and it is dark again before the next paint.
 */
export class DarkView extends Source {
  readonly #root: HTMLElement;
  readonly #host: DarkViewHost;
  /** The children of the root that are recoloured and haven't changed since. */
  readonly #adapted = new WeakSet<Node>();
  #isDarkTheme = DarkContent.isDarkTheme();
  #isDarkPage = false;
  #frameRequest: number | undefined;
  #press: MouseEvent | undefined;

  constructor(root: HTMLElement, host: DarkViewHost) {
    super();
    this.#root = root;
    this.#host = host;
    const theme = new MutationObserver(() => this.#followTheme());
    theme.observe(document.documentElement, { attributeFilter: ['data-mode'] });
    this.own(() => {
      theme.disconnect();
      cancelAnimationFrame(this.#frameRequest ?? 0);
    });
    this.#protectCopy();
    this.adapt();
  }

  /** Takes the colours off these nodes' blocks, or off everything, until the next paint. */
  restore(nodes: readonly Node[] = [...this.#root.children]): void {
    if (!this.#isDarkTheme) return;
    this.#setDarkPage(false);
    this.#restoreBlocks(nodes);
    this.#adaptBeforePaint();
  }

  /** These nodes, or all, are new or styled in another way: their blocks are judged afresh before the next paint. */
  refresh(nodes: readonly Node[] = [...this.#root.children]): void {
    if (!this.#isDarkTheme || this.destroyed || nodes.length === 0) return;
    for (const block of this.#blocksOf(nodes)) this.#adapted.delete(block);
    this.#adaptBeforePaint();
  }

  /** Recolours now what waits for it. */
  adapt(): void {
    cancelAnimationFrame(this.#frameRequest ?? 0);
    this.#frameRequest = undefined;
    const root = this.#root;
    // what is too large stays on white paper
    this.#setDarkPage(this.#isDarkTheme && !DarkContent.isTooLarge(root));
    const blocks = [...root.children].filter((block) => this.#adapted.has(block) !== this.#isDarkPage);
    if (this.#isDarkPage) {
      this.#recolor(() => DarkContent.adapt(root, { blocks }));
      for (const block of blocks) this.#adapted.add(block);
    } else this.#restoreBlocks(blocks);
    this.#host.adapted?.();
  }

  /** Turns a text colour as the browser reports it at a node into the text's original colour. */
  getOriginalColor(shown: string, node: Node): string {
    const element = elementAt(node);
    if (!this.#isDarkPage || !element) return shown;
    if (this.#frameRequest !== undefined) this.adapt(); // until then its own colour shows, of which nothing is known
    return getComputedStyle(element).color === shown ? DarkContent.getOriginalColor(element) : shown;
  }

  #followTheme(): void {
    if (this.#isDarkTheme === DarkContent.isDarkTheme()) return;
    this.#isDarkTheme = !this.#isDarkTheme;
    this.#restoreBlocks([...this.#root.children]);
    this.adapt();
  }

  #protectCopy(): void {
    const doc = this.#root.ownerDocument;
    const selected = () => {
      const selection = doc.defaultView?.getSelection();
      const range = selection?.rangeCount && !selection.isCollapsed ? selection.getRangeAt(0) : undefined;
      return range?.intersectsNode(this.#root) ? range : undefined;
    };
    for (const name of ['copy', 'cut']) this.listen(doc, name, () => selected() && this.restore(), { capture: true });

    // the browser has filled a drag with the styled text before `dragstart`, right after a move of the pointer
    this.listen(this.#root, 'mousedown', (event) => {
      const rects = this.#isDarkPage ? (selected()?.getClientRects() ?? []) : [];
      const { clientX: x, clientY: y } = event;
      const isOnSelection = [...rects].some(
        (rect) => x >= rect.left && x <= rect.right && y >= rect.top && y <= rect.bottom,
      );
      this.#press = isOnSelection ? event : undefined;
    });
    this.listen(doc, 'mousemove', ({ buttons, clientX, clientY }) => {
      const press = this.#press;
      if (!press) return;
      if (buttons & 1) this.restore();
      const isFar = Math.hypot(clientX - press.clientX, clientY - press.clientY) > DRAG_DISTANCE;
      if (isFar || !(buttons & 1)) this.#press = undefined;
    });
  }

  #restoreBlocks(nodes: readonly Node[]): void {
    if (nodes.length === 0) return;
    this.#recolor(() => {
      for (const block of this.#blocksOf(nodes)) {
        DarkContent.restoreBlock(block);
        this.#adapted.delete(block);
      }
    });
  }

  #blocksOf(nodes: readonly Node[]): Set<HTMLElement> {
    return new Set(nodes.map((node) => topLevelOf(this.#root, node)).filter(isElement));
  }

  #setDarkPage(isDark: boolean): void {
    if (isDark === this.#isDarkPage) return;
    this.#isDarkPage = isDark;
    this.#host.setDarkPage(isDark);
  }

  #adaptBeforePaint(): void {
    this.#frameRequest ??= requestAnimationFrame(() => this.adapt());
  }

  #recolor(change: () => void): void {
    if (this.#host.untracked) this.#host.untracked(change);
    else change();
  }
}
