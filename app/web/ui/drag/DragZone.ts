import type { Component } from '../Component.ts';
import { environment } from '../environment.ts';
import type { Markup } from '../render.ts';
import { Source } from '../Source.ts';
import { textBeside } from '../typing.ts';
import { DragLabel } from './DragLabel.ts';
import { type DropSign, type DropZone, dropZoneAt } from './DropZone.ts';
import { EdgeScroller } from './EdgeScroller.ts';
import { trackDrag } from './trackDrag.ts';

/** What travels with a drag. */
export interface DragData {
  /** Ctrl is held, on macOS Alt: set anew with every move. */
  copy: boolean;
}

export interface DragZoneConfig<D extends DragData> {
  /** A drag reaches only the drop zones of its group. */
  group: string;
  /** What is dragged from here; without an answer no drag begins. */
  getDragData?(press: PointerEvent): D | undefined;
  /** The text of the label at the pointer. */
  getDragText?(data: D): Markup;
  onStartDrag?(data: D): void;
  /** A zone has taken the drop. */
  afterValidDrop?(target: DropZone, data: D, event: PointerEvent): void;
  /** No target took it, or the drag was cancelled. */
  afterInvalidDrop?(data: D): void;
}

let locks = 0;

/** Holds back all drags in the window while something must not move, such as a row whose name is being typed. */
export function lockDrags(): void {
  locks++;
}

export function unlockDrags(): void {
  locks = Math.max(locks - 1, 0);
}

/** The area of a component from which things are dragged. */
export class DragZone<D extends DragData = DragData> extends Source {
  #isLocked = false;

  constructor(
    readonly component: Component,
    protected readonly config: DragZoneConfig<D>,
  ) {
    super();
    component.own(this);
    this.listen(component.el, 'pointerdown', (press) => this.press(press));
  }

  /** A locked zone starts no drag. */
  lock(): void {
    this.#isLocked = true;
  }

  unlock(): void {
    this.#isLocked = false;
  }

  /** Takes a press that may become a drag; a zone that is made during its first press gets it handed on. */
  press(press: PointerEvent): void {
    const scrolls = press.pointerType === 'touch' && !this.isHandle(press);
    if (press.button !== 0 || scrolls || this.#isLocked || locks > 0) return;
    const text = textBeside(this.component.el); // the press is about to take the focus from it
    let drag: Drag<D> | undefined;
    trackDrag(press, {
      endsOnEscape: true,
      start: () => {
        const data = this.#isLocked || locks > 0 ? undefined : this.getDragData(press);
        if (!data) return false;
        drag = new Drag(this.config.group, data, this.getDragText(data));
        this.config.onStartDrag?.(data);
        return true;
      },
      move: (event) => drag?.move(event),
      end: (event) => {
        if (!drag) return;
        text?.focus({ preventScroll: true });
        const target = drag.end(event);
        if (target && event) this.afterValidDrop(target, drag.data, event);
        else this.config.afterInvalidDrop?.(drag.data);
      },
    });
  }

  /** A finger scrolls, except on a handle, whose style must say `touch-action: none`. */
  protected isHandle(_press: PointerEvent): boolean {
    return false;
  }

  protected getDragData(press: PointerEvent): D | undefined {
    return this.config.getDragData?.(press);
  }

  protected getDragText(data: D): Markup {
    return this.config.getDragText?.(data);
  }

  /** The target doesn't get the focus: keys go on in the list, or in the text that had them. */
  protected afterValidDrop(target: DropZone, data: D, event: PointerEvent): void {
    this.config.afterValidDrop?.(target, data, event);
  }
}

/** One drag in progress: knows the zone under the pointer and that zone's answer. */
class Drag<D extends DragData> {
  readonly #label: DragLabel;
  readonly #scroller = new EdgeScroller(() => this.#look());
  #last: PointerEvent | undefined;
  #target: DropZone | undefined;
  #sign: DropSign = 'none';
  readonly #group: string;

  constructor(
    group: string,
    readonly data: D,
    text: Markup,
  ) {
    this.#group = group;
    this.#label = new DragLabel(text);
    // frames would swallow the pointer
    document.documentElement.classList.add('x-drag-drop-fix');
    addEventListener('keydown', this.#onKey, true);
    addEventListener('keyup', this.#onKey, true);
  }

  move(event: PointerEvent): void {
    this.#last = event;
    this.data.copy = environment.isMac ? event.altKey : event.ctrlKey;
    this.#look();
  }

  /** Ends the drag; the zone that has taken the drop, if any. */
  end(event: PointerEvent | undefined): DropZone | undefined {
    if (event) this.move(event);
    removeEventListener('keydown', this.#onKey, true);
    removeEventListener('keyup', this.#onKey, true);
    document.documentElement.classList.remove('x-drag-drop-fix');
    this.#scroller.destroy();
    this.#label.destroy();
    const target = this.#target;
    const isTaken = event && target && this.#sign !== 'none' ? target.notifyDrop(this.data, event) : false;
    target?.notifyOut(this.data);
    return isTaken ? target : undefined;
  }

  #look(): void {
    const event = this.#last;
    if (!event) return;
    const element = document.elementFromPoint(event.clientX, event.clientY);
    const target = dropZoneAt(element, this.#group);
    if (target !== this.#target) {
      this.#target?.notifyOut(this.data);
      this.#target = target;
    }
    this.#sign = target?.notifyOver(this.data, event) ?? 'none';
    this.#label.show(event, this.#sign);
    this.#scroller.follow(target?.scrolls ? target.component.el : undefined, event);
  }

  /** The copy key works also while the pointer rests. */
  readonly #onKey = (event: KeyboardEvent): void => {
    this.data.copy = environment.isMac ? event.altKey : event.ctrlKey;
    this.#look();
  };
}
