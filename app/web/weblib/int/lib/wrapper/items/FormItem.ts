import type { Component } from '../../../../../ui/Component.ts';
import { environment } from '../../../../../ui/environment.ts';
import { BaseField, type Verdict } from '../../../../../ui/fields/BaseField.ts';
import { ProgressBar } from '../../../../../ui/fields/ProgressBar.ts';
import { plainSigns } from '../../../../../ui/inputMethods.ts';
import { isShortMail } from '../../../../../webmail/locale/mailCheck.ts';
import { tr } from '../../../../../webmail/locale/translate.ts';
import { lib, reportInternal } from '../../namespace.ts';
import { t_isEmpty } from '../../values/texts.ts';
import { own } from '../../values/tree.ts';
import { _T_BaseComponent, type BaseConfig, extendTables } from '../BaseComponent.ts';

export interface ItemConfig extends BaseConfig {
  /** A key of `_t_typeToConstructorMap`; a text field by default. */
  t_type?: string;
  t_id?: string;
  t_caption?: string;
  t_value?: unknown;
  t_validator?: { t_functionName?: string; t_allowBlank?: boolean };
  t_onChange?(item: FormItem, value: unknown): void;
  /** Of texts. */
  t_maxLength?: number;
  /** Of numbers, spinners and sliders. */
  t_minValue?: number;
  t_maxValue?: number;
  /** Of selects and radio buttons. */
  t_options?: readonly { t_value: unknown; t_caption: string }[];
  /** Of a template text: `{name}` is replaced by that member of the value. */
  t_template?: string;
  /** Of a button. */
  t_onClick?(item: FormItem): void;
  /** The buttons beside the entry of a multi-trigger field. */
  t_triggers?: readonly { t_caption: string; t_iconCls?: string; t_onClick(item: FormItem): void }[];
  /** Of containers. */
  t_items?: readonly ItemConfig[];
}

/** The validations that `t_functionName` can name; an application may add its own. */
export const t_validators: Record<string, (value: string) => Verdict> = {
  t_aliasName: (value) =>
    /^[\p{L}\p{M}\d._+-]+$/u.test(plainSigns(value)) ||
    tr('Use only letters, digits and the characters . _ + -', 'wlibAlerts'),
  t_isEmail: (value) => isShortMail(value) || environment.texts.fields.mail,
};

/** One item of a form: a field, something to look at or press, or a container of further items. */
export abstract class FormItem extends _T_BaseComponent<Component, ItemConfig> {
  /** Its component, if that has a value for the form. */
  get t_field(): BaseField<unknown> | undefined {
    return this.t_extWidget instanceof BaseField ? this.t_extWidget : undefined;
  }

  t_getValue(): unknown {
    return this.t_extWidget instanceof ProgressBar ? this.t_extWidget.value : this.t_field?.getValue();
  }

  t_setValue(value: unknown): void {
    if (this.t_extWidget instanceof ProgressBar) this.t_extWidget.updateProgress(Number(value));
    else this.t_field?.setValue(value);
  }

  override _t_construct(id: string | undefined, config: ItemConfig = {}): void {
    super._t_construct(id, config);
    if (this.t_field && config.t_validator) this.t_field.validator = validatorOf(config.t_validator);
  }

  _t_onChange(_field: Component, value: unknown): void {
    const { t_onChange } = this._t_mappedListeners;
    if (typeof t_onChange === 'function') t_onChange(this, value);
  }
}

extendTables(FormItem, {
  t_caption: 'label',
  t_width: 'entryWidth',
  t_onChange: { t_extName: 'change', t_listener: 'this._t_onChange', t_scope: 'this' },
});

/** The components of these items; an unknown type is reported and left out. */
export function buildItems(configs: readonly ItemConfig[] = []): Component[] {
  return configs.flatMap((config) => {
    const Item = lib._t_getItemConstructor(config.t_type ?? 't_text');
    return Item ? [new Item(config.t_id, config).t_extWidget] : [];
  });
}

function validatorOf({ t_allowBlank = true, t_functionName }: NonNullable<ItemConfig['t_validator']>) {
  const check = t_functionName === undefined ? undefined : own(t_validators, t_functionName);
  if (t_functionName !== undefined && !check) reportInternal(`undefined validation ${t_functionName}`);
  return (value: unknown): Verdict => {
    const isBlank = t_isEmpty(typeof value === 'string' ? value.trim() : value);
    if (isBlank && !t_allowBlank) return environment.texts.fields.blank;
    return t_isEmpty(value) || (check?.(String(value)) ?? true);
  };
}
