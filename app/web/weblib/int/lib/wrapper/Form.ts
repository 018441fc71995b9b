import type { ComponentConfig } from '../../../../ui/Component.ts';
import { Container } from '../../../../ui/Container.ts';
import { Form } from '../../../../ui/fields/Form.ts';
import { lib } from '../namespace.ts';
import { type BaseConfig, extendTables, widgetsIn } from './BaseComponent.ts';
import { _T_BaseWidget } from './BaseWidget.ts';
import { buildItems, FormItem, type ItemConfig } from './items/FormItem.ts';

export interface FormConfig extends BaseConfig {
  /** The least width of the labels; longer ones widen their column. */
  t_labelWidth?: number;
  t_items?: readonly ItemConfig[];
}

/** Items with their labels. Observers get `t_CHANGED` when a value changes. */
export class T_Form extends _T_BaseWidget<Container, FormConfig> {
  declare _t_items: FormItem[];
  declare _t_form: Form;

  /** At any depth. */
  t_getItem(id: string): FormItem | undefined {
    return this._t_items.find((item) => item.t_id === id);
  }

  /** The values by the ids of their items, without those of disabled and hidden ones. */
  t_getData(): Record<string, unknown> {
    return this._t_form.values;
  }

  /** Back to the values of the configuration, without marks. */
  t_reset(): void {
    this._t_form.reset();
  }

  /** Marks the fields that are wrong, and gives the focus to the first of them. */
  t_isValid(): boolean {
    if (this._t_form.isValid()) return true;
    this._t_form
      .getFields()
      .find((field) => !field.isValid())
      ?.focus();
    return false;
  }

  protected _t_build(settings: ComponentConfig, config: FormConfig): Container {
    const { t_DEFAULT_LABEL_WIDTH, t_EVENT, t_FORM_INDENT } = lib.t_constants;
    const { t_items, t_labelWidth = t_DEFAULT_LABEL_WIDTH } = config;
    const container = new Container({ ...settings, items: buildItems(t_items) });
    container.el.style.setProperty('--label-width', `${t_labelWidth}px`);
    container.el.style.setProperty('--indent', `${t_FORM_INDENT}px`);
    this._t_items = widgetsIn(container).filter((widget) => widget instanceof FormItem);
    this._t_form = container.own(new Form({}));
    for (const { t_field, t_id } of this._t_items) if (t_field) this._t_form.add(t_id, t_field);
    this._t_form.on('change', () => lib.t_notify(this, t_EVENT.t_TYPES.t_CHANGED));
    return container;
  }
}

extendTables(T_Form, {}, { cls: 'libraryForm %+', layout: 'fields' });
