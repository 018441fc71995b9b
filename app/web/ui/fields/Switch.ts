/*
 * Keeps the checkbox's behaviour and value, and only gives its input the `switch` role, so that
 * assistive technology announces on or off, not ticked.
 */
import { Checkbox, type CheckboxConfig } from './Checkbox.ts';
import './Switch.css';

/** An on/off switch, for what takes effect at once. */
export class Switch extends Checkbox {
  static override readonly alias: string = 'switch';
  static override readonly cls: string = 'field checkboxField switchField';

  constructor(config: CheckboxConfig = {}) {
    super(config);
    this.input.setAttribute('role', 'switch');
  }
}

declare global {
  interface ComponentAliases {
    switch: Switch;
  }
}
