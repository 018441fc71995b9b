import { place } from '../../../ui/place.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { EventBox } from './box/EventBox.ts';
import { PressedBox } from './PressedBox.ts';
import type { EventPart, Layout } from './parts.ts';
import type { RangeViewPanel } from './RangeViewPanel.ts';

interface Drawn {
  record: Occurrence;
  parts: readonly EventPart[];
  isDisplayed: boolean;
}

/** The boxes of one panel. An occurrence keeps its boxes from one layout to the next, and with them the focus. */
export class DrawnBoxes {
  readonly #panel: RangeViewPanel;
  readonly #pressed: PressedBox;
  #byRecord = new Map<Occurrence, Drawn>();
  /** The pressed box, when there is no room for it any more. It stays, unseen, for what the press leads to. */
  #crowdedOut: EventBox | undefined;

  constructor(panel: RangeViewPanel) {
    this.#panel = panel;
    this.#pressed = new PressedBox(panel);
  }

  partsOf(record: Occurrence): readonly EventPart[] {
    return this.#byRecord.get(record)?.parts ?? [];
  }

  /** Hides or shows the boxes of an occurrence, also those that later layouts make for it. */
  setDisplayed(record: Occurrence, isDisplayed: boolean): void {
    const drawn = this.#byRecord.get(record);
    if (!drawn) return;
    drawn.isDisplayed = isDisplayed;
    for (const part of drawn.parts) part.t_eventBox?.setDisplayed(isDisplayed);
  }

  /** Makes, updates and removes boxes until they match the layout. */
  draw(layout: Layout): void {
    const focused = this.#focused();
    const stale = new Set([...this.#byRecord.values()].flatMap(({ parts }) => boxesOf(parts)));
    const pressed = this.#pressed.element;
    const spare = spareBoxes(stale, layout, [focused?.t_eventEl, pressed]);
    if (this.#crowdedOut) stale.add(this.#crowdedOut);
    const all = [...layout].map(([record, parts]): Drawn => {
      const before = this.#byRecord.get(record);
      const isDisplayed = before?.isDisplayed ?? true;
      for (const part of parts) {
        if (part.t_isOverflow) continue;
        const kept = before?.parts.find(({ t_container }) => t_container === part.t_container)?.t_eventBox;
        const box = kept ?? spare.get(part.t_container)?.pop();
        if (box) stale.delete(box);
        box?.t_update(record, part);
        part.t_eventBox = box ?? new EventBox(record, this.#panel, part);
        if (!isDisplayed) part.t_eventBox.setDisplayed(false);
      }
      return { record, parts, isDisplayed };
    });
    this.#byRecord = new Map(all.map((drawn) => [drawn.record, drawn]));

    this.#crowdedOut = [...stale].find((box) => box.t_eventEl === pressed && isCrowdedOut(box, layout));
    if (this.#crowdedOut) hide(this.#crowdedOut.t_eventEl);
    for (const box of stale) if (box !== this.#crowdedOut) box.destroy();
    const boxes = all.flatMap(({ parts }) => boxesOf(parts));
    putInOrder(boxes, pressed);
    if (focused && stale.has(focused)) this.#handFocusOn(focused.t_record);
  }

  #focused(): EventBox | undefined {
    const { activeElement } = document;
    if (!this.#panel.el.contains(activeElement)) return undefined;
    return [...this.#byRecord.values()]
      .flatMap(({ parts }) => boxesOf(parts))
      .find(({ t_eventEl }) => t_eventEl.contains(activeElement));
  }

  #handFocusOn(record: Occurrence): void {
    const [successor] = boxesOf(this.partsOf(record));
    if (successor) successor.t_eventEl.focus({ preventScroll: true });
    else this.#panel.focus();
  }
}

export function boxesOf(parts: readonly EventPart[]): EventBox[] {
  return parts.flatMap(({ t_eventBox }) => t_eventBox ?? []);
}

/**
 * The boxes that their occurrences no longer need, by container, the first one last. Filling these anew makes a step to
 * other days far cheaper than making new ones.
 */
function spareBoxes(boxes: Iterable<EventBox>, layout: Layout, kept: readonly (Element | undefined)[]) {
  const spare = new Map<HTMLElement, EventBox[]>();
  for (const box of [...boxes].reverse()) {
    const container = box.part.t_container;
    const isNeeded = layout.get(box.t_record)?.some((part) => part.t_container === container && !part.t_isOverflow);
    if (isNeeded || kept.includes(box.t_eventEl) || box.isMarked) continue;
    const known = spare.get(container) ?? [];
    spare.set(container, known);
    known.push(box);
  }
  return spare;
}

function isCrowdedOut({ part, t_record }: EventBox, layout: Layout): boolean {
  const now = layout.get(t_record)?.find(({ t_container }) => t_container === part.t_container);
  return now?.t_isOverflow === true;
}

function hide(element: HTMLElement): void {
  element.blur(); // the browser would take the focus away only later
  element.hidden = true;
}

/**
 * The order of the elements is that of the Tab key. Boxes that follow each other already aren't touched. The pressed one
 * never is, or the browser would drop its click: what is in its place goes to the end, and from there to its own.
 */
function putInOrder(boxes: readonly EventBox[], pressed: Element | undefined): void {
  const lastIn = new Map<Element, Element>();
  for (const { t_eventEl: element } of boxes) {
    const parent = element.parentElement;
    if (!parent) continue;
    const next = () => lastIn.get(parent)?.nextElementSibling ?? parent.firstElementChild;
    if (element !== pressed) place(parent, element, next());
    else for (let other = next(); other && other !== element; other = next()) place(parent, other);
    lastIn.set(parent, element);
  }
}
