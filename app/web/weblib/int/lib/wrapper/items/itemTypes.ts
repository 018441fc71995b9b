// The classes of the form items: for each the members that it maps, its defaults, and how its component is made.
import { Button } from '../../../../../ui/buttons/Button.ts';
import type { Component, ComponentConfig } from '../../../../../ui/Component.ts';
import { Container } from '../../../../../ui/Container.ts';
import { DateField } from '../../../../../ui/dates/DateField.ts';
import { Checkbox } from '../../../../../ui/fields/Checkbox.ts';
import { type Choice, ComboBox } from '../../../../../ui/fields/ComboBox.ts';
import { FileChooser } from '../../../../../ui/fields/FileChooser.ts';
import { NumberField } from '../../../../../ui/fields/NumberField.ts';
import { ProgressBar } from '../../../../../ui/fields/ProgressBar.ts';
import { RadioGroup } from '../../../../../ui/fields/RadioGroup.ts';
import { RichTextField } from '../../../../../ui/fields/richText/RichTextField.ts';
import { TextArea } from '../../../../../ui/fields/TextArea.ts';
import { TextField } from '../../../../../ui/fields/TextField.ts';
import { plainSigns } from '../../../../../ui/inputMethods.ts';
import { lib } from '../../namespace.ts';
import type { ItemConstructor } from '../../values/classes.ts';
import type { MappingTable } from '../../values/mapping.ts';
import { type Tree, walk } from '../../values/tree.ts';
import { asFunction, extendTables } from '../BaseComponent.ts';
import { buildItems, FormItem, type ItemConfig } from './FormItem.ts';
import { Fieldset, picture, Slider, Spinner, TriggerField, ViewField } from './fields.ts';

/**
 * `settings` has the members under the component's names, while `config` is what the script wrote.
 * A function takes from `config` what it has to convert or wrap, such as `t_options`, `t_items`
 * and click handlers.
 */
type Make = (settings: ComponentConfig, config: ItemConfig, item: FormItem) => Component;

/**
 * Each call makes a class of its own, so the mapping and defaults given here belong to one item
 * type. `_t_build` passes the item along because the scripts' click handlers get it as their
 * argument.
 */
function itemClass(make: Make, mapping: MappingTable = {}, defaults: Tree = {}): ItemConstructor {
  class Item extends FormItem {
    protected _t_build(settings: ComponentConfig, config: ItemConfig): Component {
      return make(settings, config, this);
    }
  }
  extendTables(Item, { t_value: 'value', ...mapping }, defaults);
  return asFunction(Item);
}

/**
 * Read while the module loads, so `lib.t_constants` must have these members before this module is
 * evaluated.
 */
const { t_TEXT_AREA_MAX_LENGTH, t_TEXT_FIELD_MAX_LENGTH } = lib.t_constants;

const LENGTH = { t_maxLength: 'maxLength' };
const RANGE = { t_minValue: 'minValue', t_maxValue: 'maxValue' };
const LINE = { maxLength: t_TEXT_FIELD_MAX_LENGTH, enforceMaxLength: true };
/**
 * `FormItem` maps `t_width` to `entryWidth`, the width of a field's entry; containers take it as
 * their whole width.
 */
const CONTAINER = { t_width: 'width' };

const choicesOf = (options: ItemConfig['t_options'] = []): Choice<unknown>[] =>
  options.map(({ t_caption, t_value }) => ({ value: t_value, text: t_caption }));

/**
 * The null stands before the spread, so a value in the settings replaces it; the choices stand
 * after it, so they win over the settings.
 */
const select = (settings: ComponentConfig, options: ItemConfig['t_options']) =>
  new ComboBox<unknown>({ value: null, ...settings, choices: choicesOf(options) });

const text: Make = (settings) => new ViewField(settings, (value) => String(value));

/**
 * The template stays fixed, and a later `t_setValue` fills it anew. `Hi {name}{x}` with the value
 * `{ name: 'Al' }` gives `Hi Al`, since a missing member becomes an empty text. Only word
 * characters count as a name: `{a.b}` is left as it stands.
 */
const templateText: Make = (settings, { t_template = '', t_value }) =>
  new ViewField({ ...settings, value: t_value }, (values) =>
    t_template.replace(/\{(\w+)\}/g, (_, name: string) => String(walk(values, [name]) ?? '')),
  );

/**
 * A trigger with an icon shows its caption as the tooltip, one without an icon as the button's
 * text.
 */
const multiTrigger: Make = (settings, { t_triggers = [] }, item) =>
  new TriggerField(
    settings,
    t_triggers.map(({ t_caption, t_iconCls, t_onClick }) => ({
      ...(t_iconCls ? { iconCls: t_iconCls, tooltip: t_caption } : { text: t_caption }),
      // The handler was taken out of its trigger, so it runs without the trigger as `this`; it
      // gets the item instead.
      run: () => t_onClick(item),
    })),
  );

/**
 * `buildItems` looks up the class of each nested item and creates it, so containers nest to any
 * depth. Items of an unknown type are missing from the result.
 */
const container: Make = (settings, { t_items }) => new Container({ ...settings, items: buildItems(t_items) });

export const T_UploadButton = itemClass(
  (settings) => new FileChooser(settings),
  { t_caption: 'buttonText' },
  { label: '' },
);
export const T_SimpleText = itemClass(text, {}, { cls: 'simpleText %+' });
export const T_TemplateText = itemClass(templateText);
export const T_DisplayField = itemClass(text);
export const T_ProgressBar = itemClass((settings) => new ProgressBar(settings), { t_caption: 'text' });
export const T_FormButton = itemClass(
  (settings, { t_onClick }, item) => new Button({ ...settings, run: () => t_onClick?.(item) }),
  { t_caption: 'text', t_width: 'width' },
  { cls: 'formButton %+' },
);
export const T_Checkbox = itemClass((settings) => new Checkbox(settings), { t_caption: 'boxLabel' });
export const T_Radio = itemClass(
  (settings, { t_options }) => new RadioGroup<unknown>({ value: null, ...settings, options: choicesOf(t_options) }),
);
export const T_Select = itemClass((settings, { t_options }) => select(settings, t_options));
/**
 * The list is read when an item is built, not when the module loads, and `t_options` of the config
 * is ignored.
 */
export const T_SelectLanguage = itemClass((settings) => select(settings, lib.t_constants.t_languageList));
export const T_SelectTypeAhead = itemClass(
  (settings, { t_options }) => select(settings, t_options),
  {},
  { typing: 'choices' },
);
export const T_NumberField = itemClass((settings) => new NumberField(settings), RANGE);
export const T_SpinnerField = itemClass((settings) => new Spinner(settings), RANGE);
export const T_DateField = itemClass((settings) => new DateField(settings));
/**
 * `LENGTH` lets a config's `t_maxLength` take the place of the default limit from `LINE`.
 */
export const T_TextField = itemClass((settings) => new TextField(settings), LENGTH, LINE);
export const T_EmailField = itemClass((settings) => new TextField(settings), LENGTH, {
  ...LINE,
  vtype: 'shortMail',
  read: plainSigns,
});
/**
 * `minHeight` stands after the spread, so settings can't change it. In the defaults the longer
 * limit must follow `...LINE` to replace the one for single lines.
 */
export const T_TextArea = itemClass((settings) => new TextArea({ ...settings, minHeight: 80 }), LENGTH, {
  ...LINE,
  maxLength: t_TEXT_AREA_MAX_LENGTH,
});
/**
 * The caption serves twice: as the label, through the mapping of `FormItem`, and as the picture's
 * alternative text.
 */
export const T_ImageField = itemClass(
  (settings, { t_caption }) => new ViewField(settings, (address) => picture(address, t_caption)),
);
export const T_MultiTriggerField = itemClass(multiTrigger, LENGTH, LINE);
export const T_Slider = itemClass((settings) => new Slider(settings), RANGE);
/**
 * `LINE` is left out here, so the length is limited only if the config gives `t_maxLength`.
 */
export const T_HtmlEditor = itemClass((settings) => new RichTextField(settings), LENGTH, { height: 160 });
export const T_FormContainer = itemClass(container, CONTAINER, { layout: 'fields' });
/**
 * Needs no default layout, because `Fieldset` declares its own; its legend comes from the caption,
 * which `FormItem` maps to `label`.
 */
export const T_FieldsetContainer = itemClass(
  (settings, { t_items }) => new Fieldset({ ...settings, items: buildItems(t_items) }),
  CONTAINER,
);
/**
 * Columns and rows share the `row` layout and differ only in their CSS class.
 */
export const T_ColumnContainer = itemClass(container, CONTAINER, { cls: 'formColumns %+', layout: 'row' });
export const T_RowContainer = itemClass(container, CONTAINER, { cls: 'formRow %+', layout: 'row' });
