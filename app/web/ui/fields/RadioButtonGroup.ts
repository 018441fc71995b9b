import { RadioGroup } from './RadioGroup.ts';

/** The same choice as joined buttons, of which one is down. */
export class RadioButtonGroup<V = unknown> extends RadioGroup<V> {
  static override readonly alias: string = 'radiobuttongroup';
  static override readonly cls: string = 'field radioGroup radioButtonGroup';
}

declare global {
  interface ComponentAliases {
    radiobuttongroup: RadioButtonGroup;
  }
}
