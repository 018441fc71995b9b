import type { Component } from '../Component.ts';
import { dropDown } from '../floating/dropDown.ts';
import { whenOwnerHides } from '../floating/Floating.ts';
import { layer } from '../floating/layer.ts';
import { child, html, type Markup, nothing } from '../render.ts';
import type { Off } from '../Source.ts';
import { keepKeyboardAway } from '../touch/keepKeyboardAway.ts';
import type { BaseFieldEvents } from './BaseField.ts';
import { type EntryConfig, EntryField } from './EntryField.ts';
import { openPickers } from './openPickers.ts';
import './PickerField.css';

export interface PickerFieldEvents<V> extends BaseFieldEvents<V> {
  expand: [field: PickerField<V>];
  collapse: [field: PickerField<V>];
}

export interface PickerConfig<V> extends EntryConfig<V> {
  /** False: the value can only be picked. */
  editable?: boolean;
  hideTrigger?: boolean;
  /** What drops down is as wide as its widest line, and never narrower than the field. */
  matchLongestValueWidth?: boolean;
  /** Style classes of what drops down. */
  pickerCls?: string;
}

const GAP = 2; // pixels between the entry and what drops down

/** An entry with something that drops down below it. The focus stays in the entry all the while. */
export abstract class PickerField<V, P extends Component = Component> extends EntryField<V> {
  static override readonly alias: string = 'pickerfield';
  static override readonly cls: string = 'field pickerField';
  declare readonly events: PickerFieldEvents<V>;

  readonly editable: boolean;
  protected readonly trigger = document.createElement('button');
  protected readonly pickerHasOwnWidth: boolean = false;
  /** The value is what a text means, such as a date, and `null` for one that can't be read. */
  protected readonly readsText: boolean = false;
  readonly #config: PickerConfig<V>;
  #picker: P | undefined;
  #whileOpen: Off[] = [];

  constructor(config: PickerConfig<V>, empty: V) {
    super(config, empty);
    this.#config = config;
    this.editable = config.editable ?? true;
    this.el.classList.toggle('picksOnly', !this.editable);
    this.input.setAttribute('role', 'combobox');
    this.input.setAttribute('aria-expanded', 'false');
    this.trigger.type = 'button';
    this.trigger.className = 'fieldTrigger';
    this.trigger.tabIndex = -1; // the arrow key does the same
    this.trigger.setAttribute('aria-hidden', 'true');
    this.trigger.append(Object.assign(document.createElement('span'), { className: 'icon menuArrow' }));
    this.listen(this.trigger, 'mousedown', (event) => event.preventDefault());
    this.listen(this.trigger, 'click', () => {
      keepKeyboardAway(this.input);
      this.toggle();
    });
    if (!this.editable) this.listen(this.input, 'click', () => this.toggle());
  }

  get isExpanded(): boolean {
    return openPickers.has(this);
  }

  override setOriginalValue(value: V): void {
    super.setOriginalValue(this.toValue(value));
  }

  /** An unreadable text is a change too: leaving the form would lose it. */
  override isDirty(): boolean {
    return super.isDirty() || (this.#isUnreadable && !this.isOff);
  }

  /** What drops down; made when it is first needed. */
  getPicker(): P {
    if (this.#picker) return this.#picker;
    const picker = this.own(this.createPicker());
    picker.el.classList.add('picker', ...(this.#config.pickerCls?.split(/\s+/).filter(Boolean) ?? []));
    picker.el.id = `${this.entryId}-picker`;
    picker.el.tabIndex = -1;
    this.listen(picker.el, 'mousedown', (event) => event.preventDefault()); // else the focus would go there
    this.listen(picker.el, 'focusout', (event) => this.watchLeaving(event));
    this.#picker = picker;
    this.onPickerMade(picker);
    return picker;
  }

  expand(): void {
    if (this.isExpanded || this.readOnly || this.isOff || !this.live) return;
    if (!this.hasFocus) this.focus();
    const picker = this.getPicker();
    openPickers.add(this);
    layer.open(picker);
    this.#whileOpen = [
      layer.onPressOutside(picker, ({ target }) => {
        if (!(target instanceof Node && this.el.contains(target))) this.leavePicker();
      }),
      whenOwnerHides(this, () => this.collapse()),
      this.listen(window, 'resize', () => this.alignPicker()),
      this.listen(document, 'scroll', ({ target }) => this.#onScroll(target), { capture: true }),
    ];
    this.input.setAttribute('aria-expanded', 'true');
    this.input.setAttribute('aria-controls', picker.el.id);
    this.el.classList.add('expanded');
    this.alignPicker();
    this.fire('expand', this);
  }

  collapse(): void {
    if (!openPickers.delete(this)) return;
    for (const off of this.#whileOpen.splice(0)) off();
    if (this.#picker) layer.close(this.#picker);
    this.input.setAttribute('aria-expanded', 'false');
    this.input.removeAttribute('aria-activedescendant');
    this.el.classList.remove('expanded');
    this.fire('collapse', this);
  }

  toggle(): void {
    if (this.isExpanded) this.leavePicker();
    else this.expand();
  }

  /** Lays the picker along the field again, after either has changed its size. */
  alignPicker(): void {
    if (!this.isExpanded || !this.#picker) return;
    const { el } = this.#picker;
    const box = this.pickerAnchor;
    const { bottom, left, right, top } = box.getBoundingClientRect();
    const width = `${right - left}px`;
    const fitsText = this.#config.matchLongestValueWidth;
    if (!this.pickerHasOwnWidth) {
      el.style.width = fitsText ? 'max-content' : width;
      el.style.minWidth = fitsText ? width : '';
    }
    dropDown(el, { left, right, top: top - GAP, bottom: bottom + GAP }, this.pickerHasOwnWidth);
  }

  override hide(): void {
    this.collapse();
    super.hide();
  }

  override setDisabled(disabled: boolean): void {
    if (disabled) this.collapse();
    super.setDisabled(disabled);
  }

  override destroy(): void {
    this.collapse();
    super.destroy();
  }

  protected abstract createPicker(): P;

  protected onPickerMade(_picker: P): void {}

  /** The user has pressed something else. */
  protected leavePicker(): void {
    this.collapse();
  }

  /** What the picker lies along. */
  protected get pickerAnchor(): HTMLElement {
    return this.input.parentElement ?? this.input;
  }

  protected override body(): Markup {
    return html`<div class="pickerBox">
      ${this.before()}${child(this.input)}${this.#config.hideTrigger ? nothing : child(this.trigger)}
    </div>`;
  }

  /** Markup in front of the text. */
  protected before(): Markup {
    return nothing;
  }

  protected override syncEntry(isReadOnly: boolean, isDisabled: boolean): void {
    super.syncEntry(isReadOnly || !this.editable, isDisabled);
    this.input.setAttribute('aria-readonly', String(isReadOnly)); // the value can be changed, if not the text
    this.trigger.disabled = isReadOnly || isDisabled;
    if (isReadOnly) this.collapse();
  }

  /** True when the key was used by what drops down; it then goes no further. */
  protected usesKey(event: KeyboardEvent): boolean {
    if (event.key === 'Escape' && this.isExpanded) {
      this.collapse();
      return true;
    }
    if (event.key !== 'ArrowDown' || this.isExpanded || event.ctrlKey || event.shiftKey) return false;
    this.expand();
    return this.isExpanded;
  }

  protected override onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Enter') this.#tidyText();
    if (this.usesKey(event)) {
      event.preventDefault();
      event.stopPropagation();
    } else super.onKeyDown(event);
  }

  protected override onBlur(event: FocusEvent): void {
    this.collapse();
    this.#tidyText();
    super.onBlur(event);
  }

  get #isUnreadable(): boolean {
    return this.readsText && this.getValue() === null && !this.isEmpty();
  }

  /** Shows how a typed text was understood. */
  #tidyText(): void {
    if (this.readsText && !this.#isUnreadable) this.showValue(this.getValue());
  }

  #onScroll(target: EventTarget | null): void {
    if (target instanceof Node && target.contains(this.el)) this.alignPicker();
  }
}
