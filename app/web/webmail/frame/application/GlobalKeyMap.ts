import { Source } from '../../../ui/Source.ts';

export interface KeyBinding {
  /** As `KeyboardEvent.key` has them, in any case. */
  keys: readonly string[];
  /** Whether the key must be held, or must not; missing: it doesn't matter. */
  ctrl?: boolean;
  alt?: boolean;
  shift?: boolean;
  run(event: KeyboardEvent): void;
}

/** Keys that act wherever in an element the focus is, also when a part in between would use them up. */
export class GlobalKeyMap extends Source {
  readonly #border: Element;

  constructor(border: Element, bindings: KeyBinding | readonly KeyBinding[]) {
    super();
    this.#border = border;
    const all = [bindings].flat();
    this.listen(document.body, 'keydown', (event) => this.#pressed(event, all));
  }

  #pressed(event: KeyboardEvent, bindings: readonly KeyBinding[]): void {
    if (!(event.target instanceof Node) || !this.#border.contains(event.target)) return;
    for (const { alt, ctrl, keys, run, shift } of bindings) {
      const held: [wanted: boolean | undefined, is: boolean][] = [
        [ctrl, event.ctrlKey],
        [alt, event.altKey],
        [shift, event.shiftKey],
      ];
      const isMeant = keys.some((key) => key.toLowerCase() === event.key.toLowerCase());
      if (isMeant && held.every(([wanted, is]) => wanted === undefined || wanted === is)) run(event);
    }
  }
}
