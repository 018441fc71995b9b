import { DisplayField, type DisplayFieldConfig } from './DisplayField.ts';

/** A line for the errors of a form. It keeps its height while it is empty, so that nothing jumps. */
export class ErrorField extends DisplayField {
  static override readonly alias: string = 'errorfield';
  static override readonly cls: string = 'field displayField errorField';

  constructor({ hidden = false, ...config }: DisplayFieldConfig = {}) {
    super({ label: '', ...config });
    this.el.setAttribute('role', 'alert');
    this.el.classList.toggle('vacant', hidden);
  }

  override get hidden(): boolean {
    return this.el.classList.contains('vacant');
  }

  override show(): void {
    if (!this.hidden || !this.ask('beforeshow', this)) return;
    this.el.classList.remove('vacant');
    this.fire('show', this);
  }

  override hide(): void {
    if (this.hidden) return;
    this.el.classList.add('vacant');
    this.fire('hide', this);
  }
}

declare global {
  interface ComponentAliases {
    errorfield: ErrorField;
  }
}
