import { Component, type ComponentConfig } from '../Component.ts';
import { environment } from '../environment.ts';
import { layer } from '../floating/layer.ts';
import { afterPress } from '../press.ts';
import { html, type Markup, nothing } from '../render.ts';
import { ErrorTip } from './ErrorTip.ts';
import type { Field, FieldEvents, FocusEvents, KeyEvents, SetOptions } from './Field.ts';
import './fields.css';

export interface BaseFieldEvents<V = unknown>
  extends FieldEvents<V>,
    KeyEvents<BaseField<V>>,
    FocusEvents<BaseField<V>> {
  /** Other errors are shown than before. */
  errorchange: [field: BaseField<V>, errors: readonly string[]];
}

/** True, or what is wrong. */
export type Verdict = true | string;

export interface FieldConfig<V> extends ComponentConfig {
  name?: string;
  /** Words beside the field; an empty text keeps their place. */
  label?: Markup;
  /** The label is above the field, not beside it. */
  labelAbove?: boolean;
  /** The greatest width of the entry in pixels; `width` and its like include the label. */
  entryWidth?: number;
  value?: V;
  readOnly?: boolean;
  isFormField?: boolean;
  validator?(value: V): Verdict;
  /** Whether changes are judged at once, and not only when the user leaves the field. */
  validateOnChange?: boolean;
  validateOnBlur?: boolean;
  /** `none`: the field shows no message; the owner shows the error of `errorchange`. */
  msgTarget?: 'tip' | 'none';
}

const SPECIAL_KEYS = new Set([
  'Enter',
  'Escape',
  'Tab',
  'ArrowUp',
  'ArrowDown',
  'ArrowLeft',
  'ArrowRight',
  'Home',
  'End',
  'PageUp',
  'PageDown',
  'Backspace',
  'Delete',
  'Insert',
]);

let made = 0;

/**
 * A value on the screen, with its label, its baseline and its verdict. A derived class gives the markup of the entry in
 * `body`, shows a value in `showValue`, and hands in what the user does by `take`.
 */
export abstract class BaseField<V> extends Component implements Field<V> {
  static override readonly alias: string = 'field';
  static override readonly cls: string = 'field';
  declare readonly events: BaseFieldEvents<V>;

  name: string;
  readonly isFormField: boolean;
  /** May be replaced, also by a function that calls the former validator first. */
  validator: ((value: V) => Verdict) | undefined;
  /** The id to which the label points. */
  protected readonly entryId = `field-${++made}`;

  readonly #config: FieldConfig<V>;
  readonly #empty: V;
  #value: V;
  #originalValue: V;
  #isOriginalKnown = true;
  #label: Markup;
  #isReadOnly: boolean;
  #hasFocus = false;
  #wasDirty = false;
  #wasValid: boolean | undefined;
  #errors: readonly string[] = [];
  #tip: ErrorTip | undefined;

  constructor(config: FieldConfig<V>, empty: V) {
    super({ ...config, tooltip: undefined });
    this.#config = config;
    this.#empty = empty;
    this.#value = this.#originalValue = config.value ?? empty;
    this.#label = config.label;
    this.#isReadOnly = config.readOnly ?? false;
    this.name = config.name ?? '';
    this.isFormField = config.isFormField ?? true;
    this.validator = config.validator;
    this.el.dataset.field = '';
    if (config.tooltip) this.el.title = config.tooltip;
    if (config.labelAbove) this.el.classList.add('labelAbove');
    if (config.entryWidth !== undefined) this.el.style.setProperty('--entry-width', `${config.entryWidth}px`);
    this.el.addEventListener('keydown', (event) => this.onKeyDown(event));
    this.el.addEventListener('keyup', (event) => this.fire('keyup', this, event));
    this.el.addEventListener('focusin', (event) => this.#focusCame(event));
    this.el.addEventListener('focusout', (event) => this.watchLeaving(event));
  }

  // --- the value

  getValue(): V {
    return this.#value;
  }

  setValue(value: V | null | undefined, options: SetOptions = {}): void {
    const next = this.toValue(value);
    this.showValue(next);
    this.#apply(next, options);
  }

  /** The value that the field had when it was last loaded, saved or reset. */
  get originalValue(): V {
    return this.#originalValue;
  }

  isEqual(one: V, other: V): boolean {
    if (one instanceof Date && other instanceof Date) return one.getTime() === other.getTime();
    return Object.is(one, other);
  }

  isDirty(): boolean {
    return !this.isOff && !(this.#isOriginalKnown && this.isEqual(this.#value, this.#originalValue));
  }

  reset(): void {
    this.#isOriginalKnown = true;
    this.setValue(this.#originalValue);
    this.clearInvalid();
  }

  resetOriginalValue(): void {
    this.setOriginalValue(this.#value);
  }

  setOriginalValue(value: V): void {
    this.#originalValue = value;
    this.#isOriginalKnown = true;
    this.#notifyDirty();
  }

  forgetOriginalValue(): void {
    this.#isOriginalKnown = false;
    this.#notifyDirty();
  }

  // --- the verdict

  /** What is wrong with a value, in words. */
  getErrors(value: V = this.#value): string[] {
    const verdict = this.validator?.(value) ?? true;
    return verdict === true ? [] : [verdict || environment.texts.fields.invalid];
  }

  isValid(): boolean {
    return this.isOff || this.getErrors().length === 0;
  }

  validate(): boolean {
    const errors = this.isOff ? [] : this.getErrors();
    this.markInvalid(errors);
    this.#notifyValid(errors.length === 0);
    return errors.length === 0;
  }

  /** The errors on screen. */
  getActiveErrors(): readonly string[] {
    return this.#errors;
  }

  /** Shows errors that others have found, until the value changes. */
  markInvalid(errors: string | readonly string[]): void {
    const next = typeof errors === 'string' ? [errors] : errors;
    if (next.length === this.#errors.length && next.every((error, n) => error === this.#errors[n])) return;
    this.#errors = next;
    this.el.classList.toggle('invalid', next.length > 0);
    this.#tip ??= this.own(new ErrorTip(this));
    this.#tip.setText(this.#config.msgTarget === 'none' ? '' : next.join('\n'));
    this.#describe();
    this.fire('errorchange', this, next);
  }

  clearInvalid(): void {
    this.markInvalid([]);
  }

  // --- states

  get label(): Markup {
    return this.#label;
  }

  setLabel(label: Markup): void {
    this.#label = label;
    this.requestUpdate();
  }

  get readOnly(): boolean {
    return this.#isReadOnly;
  }

  setReadOnly(isReadOnly: boolean): void {
    this.#isReadOnly = isReadOnly;
    this.requestUpdate();
  }

  override setDisabled(disabled: boolean): void {
    super.setDisabled(disabled);
    if (disabled) this.clearInvalid();
    this.#notifyDirty();
  }

  get hasFocus(): boolean {
    return this.#hasFocus;
  }

  /** Focuses the entry, unless a listener refuses. */
  override focus(): void {
    if (!this.ask('beforefocus', this)) return;
    this.update(); // it may have been enabled or shown in this very turn
    this.entry.focus({ preventScroll: true });
  }

  // --- for derived classes

  /** The element that takes the focus and that a screen reader reads. */
  protected abstract get entry(): HTMLElement;

  protected abstract body(): Markup;

  /** Shows a value that didn't come from the user. */
  protected abstract showValue(value: V): void;

  /** Brings read-only and disabled state to the elements. */
  protected syncEntry(_isReadOnly: boolean, _isDisabled: boolean): void {}

  protected toValue(value: V | null | undefined): V {
    return value ?? this.#empty;
  }

  /** The user has given this value. */
  protected take(value: V): void {
    this.#apply(value, {});
  }

  /** Disabled, also by something around it, or hidden itself: it has no value then, and nothing can be wrong. */
  protected get isOff(): boolean {
    return this.hidden || this.el.closest('[data-disabled]') !== null;
  }

  protected onKeyDown(event: KeyboardEvent): void {
    this.fire('keydown', this, event);
    if (SPECIAL_KEYS.has(event.key)) this.fire('specialkey', this, event);
  }

  protected onFocus(_event: FocusEvent): void {}

  /** The user has left the field. */
  protected onBlur(_event: FocusEvent): void {
    if ((this.#config.validateOnBlur ?? true) && !this.#isReadOnly) this.validate();
  }

  /** Finds out whether the focus has left the field, with its list or picker, for good. */
  protected watchLeaving(event: FocusEvent): void {
    const look = () => {
      for (const off of offs) off();
      if (!this.#hasFocus || layer.isWithin(this, document.activeElement)) return;
      this.#hasFocus = false;
      this.el.classList.remove('focus');
      if (!this.el.isConnected) return;
      this.onBlur(event);
      this.fire('blur', this, event);
    };
    // where it goes, and whether the field itself is vanishing, is known when this turn is over; a click comes first, and
    // a Save button must find what the field does when it is left
    const offs = [this.after(0, () => afterPress(this, look)), this.listen(window, 'click', look, { capture: true })];
  }

  protected override draw(): void {
    this.syncEntry(this.#isReadOnly, this.el.closest('[data-disabled]') !== null);
    this.el.classList.toggle('readOnly', this.#isReadOnly);
    this.el.classList.toggle('noLabel', this.#label === undefined);
    super.draw();
    this.#describe();
  }

  protected override template() {
    const label = this.#label;
    return html`${
      label === undefined
        ? nothing
        : html`<label class="fieldLabel" id="${this.entryId}-label" for=${this.entryId}>${label}</label>`
    }<div class="fieldBody">${this.body()}</div>`;
  }

  #apply(value: V, { initial, silent }: SetOptions): void {
    const before = this.#value;
    this.#value = value;
    if (initial) {
      this.#originalValue = value;
      this.#isOriginalKnown = true;
    }
    if (!this.isEqual(before, value)) {
      this.clearInvalid();
      if (!silent) this.fire('change', this, value, before);
      if (!silent && (this.#config.validateOnChange ?? true)) this.#notifyValid(this.isValid());
    }
    if (!silent) this.#notifyDirty();
  }

  #notifyDirty(): void {
    const isDirty = this.isDirty();
    if (isDirty === this.#wasDirty) return;
    this.#wasDirty = isDirty;
    this.fire('dirtychange', this, isDirty);
  }

  #notifyValid(isValid: boolean): void {
    if (isValid === this.#wasValid) return;
    this.#wasValid = isValid;
    this.fire('validitychange', this, isValid);
  }

  #describe(): void {
    const { entry } = this;
    if (this.#errors.length === 0) {
      entry.removeAttribute('aria-invalid');
      entry.removeAttribute('aria-describedby');
    } else {
      entry.setAttribute('aria-invalid', 'true');
      if (this.#tip) entry.setAttribute('aria-describedby', this.#tip.el.id);
    }
  }

  #focusCame(event: FocusEvent): void {
    if (this.#hasFocus) return;
    this.#hasFocus = true;
    this.el.classList.add('focus');
    this.onFocus(event);
    this.fire('focus', this, event);
  }
}

declare global {
  interface ComponentAliases {
    field: BaseField<unknown>;
  }
}
