import type { Component } from '../Component.ts';
import { Source } from '../Source.ts';
import type { DragData } from './DragZone.ts';

/** What a drop here would do: nothing, move or copy. */
export type DropSign = 'none' | 'move' | 'copy';

export interface DropZoneConfig<D extends DragData> {
  group: string;
  /** The things inside the zone on which drops land; without this it is the zone as a whole. */
  getTargetFromEvent?(event: PointerEvent): HTMLElement | undefined;
  onNodeEnter?(node: HTMLElement, data: D, event: PointerEvent): void;
  /** Asked with every move; without this every node takes the drop. */
  onNodeOver?(node: HTMLElement, data: D, event: PointerEvent): DropSign;
  onNodeOut?(node: HTMLElement, data: D): void;
  /** True when the drop was taken. */
  onNodeDrop?(node: HTMLElement, data: D, event: PointerEvent): boolean;
}

const zones = new WeakMap<Element, Set<DropZone>>();

/** The innermost open zone of this group around an element. */
export function dropZoneAt(element: Element | null, group: string): DropZone | undefined {
  for (let at = element; at; at = at.parentElement) {
    for (const zone of zones.get(at) ?? []) if (zone.group === group && !zone.isLocked) return zone;
  }
  return undefined;
}

/** The area of a component on which things can be dropped. */
export class DropZone<D extends DragData = DragData> extends Source {
  readonly group: string;
  /** The component scrolls while a drag is held near its upper or lower edge. */
  readonly scrolls: boolean = false;
  isLocked = false;

  #node: HTMLElement | undefined;

  constructor(
    readonly component: Component,
    protected readonly config: DropZoneConfig<D>,
  ) {
    super();
    this.group = config.group;
    component.own(this);
    const known = zones.get(component.el) ?? new Set();
    const me = this as unknown as DropZone; // zones of one group take the same kind of data
    zones.set(component.el, known.add(me));
    this.own(() => known.delete(me));
  }

  /** A locked zone takes no drop. */
  lock(): void {
    this.isLocked = true;
  }

  unlock(): void {
    this.isLocked = false;
  }

  notifyOver(data: D, event: PointerEvent): DropSign {
    const node = this.getTargetFromEvent(event);
    if (node !== this.#node) {
      this.notifyOut(data);
      this.#node = node;
      if (node) this.onNodeEnter(node, data, event);
    }
    return node ? this.onNodeOver(node, data, event) : 'none';
  }

  notifyOut(data: D): void {
    const node = this.#node;
    this.#node = undefined;
    if (node) this.onNodeOut(node, data);
  }

  notifyDrop(data: D, event: PointerEvent): boolean {
    return this.#node ? this.onNodeDrop(this.#node, data, event) : false;
  }

  protected getTargetFromEvent(event: PointerEvent): HTMLElement | undefined {
    return this.config.getTargetFromEvent ? this.config.getTargetFromEvent(event) : this.component.el;
  }

  protected onNodeEnter(node: HTMLElement, data: D, event: PointerEvent): void {
    this.config.onNodeEnter?.(node, data, event);
  }

  protected onNodeOver(node: HTMLElement, data: D, event: PointerEvent): DropSign {
    return this.config.onNodeOver?.(node, data, event) ?? (data.copy ? 'copy' : 'move');
  }

  protected onNodeOut(node: HTMLElement, data: D): void {
    this.config.onNodeOut?.(node, data);
  }

  protected onNodeDrop(node: HTMLElement, data: D, event: PointerEvent): boolean {
    return this.config.onNodeDrop?.(node, data, event) ?? false;
  }
}
