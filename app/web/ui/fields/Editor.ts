import { Component, type ComponentConfig, type ComponentEvents } from '../Component.ts';
import { whenOwnerHides } from '../floating/Floating.ts';
import { layer } from '../floating/layer.ts';
import { moveTo, type Rect, regionOf } from '../floating/placement.ts';
import { child, type Markup } from '../render.ts';
import type { Off, Question } from '../Source.ts';
import type { EntryField } from './EntryField.ts';
import { TextField } from './TextField.ts';
import './Editor.css';

export interface EditorEvents extends ComponentEvents {
  startedit: [editor: Editor, value: string];
  /** A listener that refuses keeps the editor open. */
  beforecomplete: Question<[editor: Editor, value: string, startValue: string]>;
  /** The user is done, be the value another one or not. */
  complete: [editor: Editor, value: string, startValue: string];
  canceledit: [editor: Editor];
  specialkey: [editor: Editor, event: KeyboardEvent];
}

export interface EditorConfig extends ComponentConfig {
  /** What one types into; missing: a plain text field. */
  field?: EntryField<string>;
  /** All three are true by default. */
  completeOnEnter?: boolean;
  cancelOnEsc?: boolean;
  /** False: the editor stays open when it loses the focus, and its owner decides what happens. */
  completeOnBlur?: boolean;
  /** As wide as what it lies on; else it grows with the text. */
  matchesWidth?: boolean;
}

const TAKES_FOCUS_BACK = 20; // milliseconds
const NARROWEST = 140; // room to type into, however short the text is

/**
 * Edits a text in place: a field that floats over an element of a list or calendar. It writes nothing there; the owner
 * listens to `complete` and saves.
 *
 *     editor.startEdit(row.querySelector('.name'), folder.get('name'));
 */
export class Editor extends Component {
  static override readonly alias: string = 'editor';
  static override readonly cls: string = 'editor';
  declare readonly events: EditorEvents;

  readonly field: EntryField<string>;
  readonly #config: EditorConfig;
  #element: HTMLElement | undefined;
  #startValue = '';
  #hasOwnWidth = false;
  /** What the element scrolls in: the editor is cut off where the element is. */
  #scrollers: HTMLElement[] = [];
  #frame = 0;
  #whileOpen: Off[] = [];

  constructor(config: EditorConfig = {}) {
    super({ ...config, hidden: true });
    this.#config = config;
    this.field = this.own(config.field ?? new TextField({ validateOnBlur: false }));
    this.field.on('specialkey', (_, event) => this.#onSpecialKey(event));
    this.field.on('blur', (_, event) => this.onBlur(event));
  }

  get editing(): boolean {
    return this.#element !== undefined;
  }

  /** What the editor lies on. */
  get element(): HTMLElement | undefined {
    return this.#element;
  }

  get startValue(): string {
    return this.#startValue;
  }

  getValue(): string {
    return this.field.getValue();
  }

  setValue(value: string): void {
    this.field.setValue(value);
  }

  /** A width for this edit and those to come; without one the editor grows with the text. */
  setWidth(width: number): void {
    this.#hasOwnWidth = true;
    this.#widen(width);
  }

  /** Opens over an element; by default with the element's text as its value. An edit in progress ends first. */
  startEdit(element: HTMLElement, value = element.textContent?.trim() ?? ''): void {
    if (this.editing) this.completeEdit();
    if (this.editing || this.destroyed) return; // the edit in progress has an error, or a listener refused to end it
    this.#startValue = value;
    this.field.setValue(value, { initial: true });
    this.field.clearInvalid();
    this.#lieOn(element);
    layer.open(this);
    this.#whileOpen = [whenOwnerHides(this, () => this.#endUnseen())];
    this.realign();
    this.#follow();
    this.field.focus();
    this.fire('startedit', this, value);
  }

  /** Ends the edit with the present value, unless that is wrong or a listener refuses. */
  completeEdit(): void {
    if (!this.editing) return;
    const value = this.getValue();
    const startValue = this.#startValue;
    if (!this.field.validate() || !this.ask('beforecomplete', this, value, startValue)) return;
    if (!this.editing) return;
    this.#close();
    this.fire('complete', this, value, startValue);
  }

  cancelEdit(): void {
    if (!this.editing) return;
    this.#close();
    this.fire('canceledit', this);
  }

  /** Moves an open edit over another element for the same thing, as after a redraw of the list. */
  moveTo(element: HTMLElement): void {
    if (!this.editing) return;
    this.#lieOn(element);
    this.realign();
  }

  /** Lays the editor over its element again. */
  realign(): void {
    const element = this.#element;
    if (!element) return;
    const { style } = this.el;
    if (!element.isConnected) {
      style.clipPath = 'inset(50%)'; // scrolled out of a list that draws only what is near
      return;
    }
    const { height, right, top, width, x } = element.getBoundingClientRect();
    const beginsRight = this.#hasOwnWidth && getComputedStyle(element).direction === 'rtl';
    const left = beginsRight ? right - Number.parseFloat(style.width) : x;
    const region = this.#region();
    moveTo(this.el, Math.round(left), Math.round(top));
    style.height = `${Math.round(height)}px`;
    if (this.#config.matchesWidth) this.#widen(width);
    else if (!this.#hasOwnWidth) style.minWidth = `${Math.max(width, NARROWEST)}px`;
    style.maxWidth = `${Math.max(region.right - left, NARROWEST)}px`;
    const above = Math.max(region.top - top, 0);
    const below = Math.max(top + height - region.bottom, 0);
    // the frame around the text needs some room of its own
    style.clipPath = above || below ? `inset(${above || -4}px -9px ${below || -4}px)` : '';
  }

  override focus(): void {
    this.field.focus();
  }

  override destroy(): void {
    if (this.editing) this.#close();
    super.destroy();
  }

  protected override template(): Markup {
    return child(this.field);
  }

  /** The user has gone elsewhere. */
  protected onBlur(_event: FocusEvent): void {
    if (!this.editing) return;
    if (this.#config.completeOnBlur ?? true) this.completeEdit();
    this.takeFocusBack();
  }

  /** Its owner may end the edit in a moment; the focus then stays where the user has put it. */
  protected takeFocusBack(): void {
    this.after(TAKES_FOCUS_BACK, () => {
      if (this.editing && !this.field.hasFocus) this.field.focus();
    });
  }

  #widen(width: number): void {
    this.el.style.width = `${width}px`;
    this.el.style.minWidth = '';
  }

  #lieOn(element: HTMLElement): void {
    this.#element = element;
    this.#scrollers = [];
    for (let at = element.parentElement; at; at = at.parentElement) {
      if (getComputedStyle(at).overflowY !== 'visible') this.#scrollers.push(at);
    }
    this.field.input.style.font = getComputedStyle(element).font; // the text stays what it was
  }

  #region(): Rect {
    const region = regionOf(undefined, 0);
    for (const scroller of this.#scrollers) {
      const { bottom, right, top } = scroller.getBoundingClientRect();
      region.top = Math.max(region.top, top);
      region.right = Math.min(region.right, right);
      region.bottom = Math.min(region.bottom, bottom);
    }
    return region;
  }

  /** Another screen has come up: what was typed isn't lost, unless it can't be taken. */
  #endUnseen(): void {
    this.completeEdit();
    this.cancelEdit();
  }

  #onSpecialKey(event: KeyboardEvent): void {
    const { cancelOnEsc = true, completeOnEnter = true } = this.#config;
    this.fire('specialkey', this, event);
    if (event.defaultPrevented || !this.editing) return;
    const ends = (event.key === 'Enter' && completeOnEnter) || (event.key === 'Escape' && cancelOnEsc);
    if (!ends) return;
    event.preventDefault();
    event.stopPropagation(); // a dialog around it isn't meant
    if (event.key === 'Enter') this.completeEdit();
    else this.cancelEdit();
  }

  #close(): void {
    for (const off of this.#whileOpen.splice(0)) off();
    cancelAnimationFrame(this.#frame);
    this.#element = undefined;
    layer.close(this);
  }

  /** Rows move by scrolling, sorting and growing, without an event. */
  #follow(): void {
    this.#frame = requestAnimationFrame(() => {
      if (!this.editing) return;
      this.realign();
      this.#follow();
    });
  }
}

declare global {
  interface ComponentAliases {
    editor: Editor;
  }
}
