/*
 * Builds the row of formatting controls above a mail text and ties it to one editor. The
 * constructor lays out the controls for the current look; they do nothing to a text until an
 * editor is bound. From then on a click or choice calls the editor, and the editor's events come
 * back to set what the buttons and choosers show. The editor thus holds the truth about the
 * format, and the bar only mirrors it. Showing the HTML source disables everything but the button
 * that leads back.
 */
import { Button, type ButtonConfig } from '../../../ui/buttons/Button.ts';
import { Separator } from '../../../ui/buttons/Separator.ts';
import { Toolbar, type ToolbarConfig } from '../../../ui/buttons/Toolbar.ts';
import { environment } from '../../../ui/environment.ts';
import type { Choice } from '../../../ui/fields/ComboBox.ts';
import { FileChooser } from '../../../ui/fields/FileChooser.ts';
import { ToolbarComboBox } from '../../../ui/fields/ToolbarComboBox.ts';
import { Menu } from '../../../ui/floating/Menu.ts';
import { ColorPicker } from '../../frame/shell/ColorPicker.ts';
import { tr } from '../../locale/translate.ts';
import type { Editor } from './Editor.ts';
import './EditorToolbar.css';
import type { Format } from './formats.ts';

/**
 * The bar fills itself, so a caller can't pass items.
 */
export interface EditorToolbarConfig extends Omit<ToolbarConfig, 'items'> {
  enableEditSource?: boolean;
  /** The older look always has the button. */
  enableInsertImage?: boolean;
}

/**
 * Taken from the editor's own signature, so that a new action there fails to compile until the
 * table of buttons has it too.
 */
type ButtonAction = Parameters<Editor['applyAction']>[0];

/**
 * The actions that can hold at the caret; indent and outdent are missing because they are plain
 * commands with no pressed state. The names are also looked up as keys in a reported format.
 */
const TOGGLES = ['bold', 'italic', 'underline', 'bullets', 'numbering'] as const;
/**
 * A value has to equal the font name that the editor reports, less its quotes, or the chooser
 * falls back to Default.
 */
const FONTS: readonly Choice<string>[] = [
  { value: 'Arial', text: 'Arial', cls: 'arial' },
  { value: 'Comic Sans MS', text: 'Comic Sans MS', cls: 'comicSans' },
  { value: 'Times New Roman', text: 'Times New Roman', cls: 'times' },
  { value: 'Courier New', text: 'Courier New', cls: 'courier' },
];
/** What the sizes from 1 up are called. */
const SIZES = { older: ['8', '10', '12', '16', '20', '24', '30'], newer: ['10', '13', '16', '18', '24', '32'] };
/** The newer look doesn't offer size 7, but mails have it. */
const LARGEST_SIZE = '48';
// biome-ignore format: the rows of the palette
const COLORS = [
  '720000', '006300', '00607F', '994DCE', '000000',
  'CD0000', '00AB00', '00A1E1', '862D00', '666666',
  'FF0010', '11E200', '35D1FF', 'FF8F00', '999999',
];

/** The formatting bar of an editor: shows what holds at the caret, and never takes the selection from the text. */
export class EditorToolbar extends Toolbar {
  static override readonly alias: string = 'thtmleditortoolbar';
  static override readonly cls: string = 'webmailToolbar htmlEditorToolbar';

  /**
   * The value is the command's size, counted from 1, and the text is its label: in the newer look
   * 24 is the fifth, so its value is '5'. Must stay above the size chooser, whose initializer
   * reads it.
   */
  readonly #sizes = SIZES[environment.look].map((text, n) => ({ value: String(n + 1), text }));
  readonly #font = new ToolbarComboBox({
    itemId: 'fontComboBox',
    name: 'font',
    cls: 'fontComboBox',
    pickerCls: 'fontComboBoxList',
    matchLongestValueWidth: true,
    value: '',
    choices: [
      { value: '', text: tr('Default', 'emailEditor', { t_comment: 'the usual font' }), cls: 'default' },
      ...FONTS,
    ],
  });
  readonly #size = new ToolbarComboBox({
    itemId: 'fontSizeComboBox',
    name: 'fontSize',
    cls: 'fontSizeCls',
    matchLongestValueWidth: true,
    value: '2', // the usual one, until the editor tells the user's
    choices: this.#sizes,
  });
  /**
   * The keys are what the editor is told, and differ from the item ids in places: bullets has the
   * id bullist.
   */
  readonly #actions: Readonly<Record<ButtonAction, Button>> = {
    bold: toggle('bold', 'iconBold', tr('Bold', 'htmltoolbar')),
    italic: toggle('italic', 'iconItalic', tr('Italic', 'htmltoolbar')),
    underline: toggle('underline', 'iconUnderline', tr('Underline', 'htmltoolbar')),
    bullets: toggle('bullist', 'iconList', tr('Unordered list', 'htmltoolbar')),
    numbering: toggle('numlist', 'iconNumbered', tr('Ordered list', 'htmltoolbar')),
    indent: button('indent', 'iconIndent', tr('Indent', 'htmltoolbar')),
    outdent: button(
      'outdent',
      'iconOutdent',
      tr('Outdent', 'htmltoolbar', { t_comment: 'a verb: reduce the indentation' }),
    ),
  };
  /**
   * Picking the colour that is already chosen must still count, since the selection may be another
   * one by then.
   */
  readonly #palette = new ColorPicker({
    cls: 'colorPicker',
    colors: COLORS,
    value: '000000',
    allowReselect: true,
    label: tr('Text color', 'htmltoolbar'),
  });
  readonly #paletteMenu = new Menu({ cls: 'colorPickerMenu', items: [this.#palette], keepsFocusOutside: true });
  readonly #color = button('textColor', 'iconColor', tr('Text color', 'htmltoolbar'), {
    cls: 'iconColorButton',
    menu: this.#paletteMenu,
  });
  readonly #link = button('linkEditorBtn', 'linkEditorIcon', tr('Insert a link or edit the selected link', 'mail'));
  readonly #image = new FileChooser({
    itemId: 'addImageBtn',
    tooltip: tr('Insert image', 'mail'),
    buttonIconCls: 'addInlineImg',
    buttonConfig: { isFlat: true, isTabStop: false },
    allowedMimeTypes: ['image/*'],
    isFormField: false,
  });
  readonly #source = toggle('sourceedit', 'iconSourceEdit', tr('Edit HTML source', 'htmltoolbar'));
  /**
   * Unset until the bar is bound; cleaning copes with that.
   */
  #editor: Editor | undefined;

  /**
   * The two switches are taken out here, so the base class gets only its own settings.
   */
  constructor({ enableEditSource = false, enableInsertImage = false, ...config }: EditorToolbarConfig = {}) {
    // The fields above get their values only once this returns, so nothing that the base
    // constructor calls can use them.
    super(config);
    const { bold, bullets, indent, italic, numbering, outdent, underline } = this.#actions;
    const isOlder = environment.look === 'older';
    // The newer look puts this button in no group, so it is tied to the bar here, whatever the
    // look.
    this.own(this.#link);
    this.#font.input.ariaLabel = tr('Font', 'htmltoolbar');
    this.#size.input.ariaLabel = tr('Font size', 'htmltoolbar');
    // Visibility has to be settled before the groups are added, because the separators depend on
    // it.
    this.#image.setVisible(isOlder || enableInsertImage);
    this.#source.setVisible(enableEditSource);
    const groups = [
      [this.#font, this.#size],
      [bold, italic, underline, this.#color],
      isOlder ? [bullets, numbering, indent, outdent] : [outdent, indent, bullets, numbering],
      isOlder ? [this.#link, this.#image, this.#source] : [this.#image, this.#source],
    ];
    for (const [n, group] of groups.entries()) {
      // A group with nothing to show gets no separator: in the newer look with both switches off,
      // the bar ends after the lists. Hidden items are still added.
      if (n > 0 && group.some((item) => !item.hidden)) this.add(new Separator());
      for (const item of group) this.add(item);
    }
    // a press would move the focus, and with it the sight of the selection, out of the text
    for (const { el } of [this, this.#paletteMenu]) this.listen(el, 'mousedown', (event) => event.preventDefault());
  }

  /** Connects the bar to its editor, once. */
  bindHtmlEditor(editor: Editor): void {
    // A second call would attach every handler again, and one click would then apply its command
    // twice.
    if (this.#editor) return;
    this.#editor = editor;
    for (const [action, actionButton] of Object.entries(this.#actions)) {
      actionButton.on('click', () => {
        // the click has flipped the toggle, but only the editor knows whether the command had an effect
        if (actionButton.enableToggle) actionButton.toggle();
        editor.applyAction(action as ButtonAction); // the keys of the table
      });
    }
    // Default arrives here as an empty name.
    this.#font.on('select', (_, { value }) => editor.fontName(value));
    this.#size.on('select', (_, { value }) => editor.fontSize(Number(value)));
    // the focus returns to the text also when a list is closed without a choice
    for (const chooser of [this.#font, this.#size]) {
      // Only while the chooser's own input has the focus; if the user has moved on to another
      // field, the focus stays there.
      chooser.on('collapse', () => document.activeElement === chooser.input && editor.focus());
    }
    this.#palette.on('select', (_, digits) => {
      this.#paletteMenu.hide();
      editor.color(digits);
    });
    this.#link.on('click', () => editor.openLinkEditor());
    this.#image.on('change', () => editor.selectImages(this.#image));
    // The flip made by the click isn't taken back here, unlike with the formats; the editor's mode
    // event below sets the button outright, and so also covers a change that began elsewhere.
    this.#source.on('click', () => {
      editor.toggleSourceEdit();
      editor.focus();
    });
    // Replaces the provisional size 2 with the editor's own.
    this.listen(editor, 'initialize', () => this.#showSize(editor.getFontSize()));
    this.listen(editor, 'formatChange', (_, changes) => this.#showFormat(editor, changes));
    this.listen(editor, 'editmodechange', (_, isSource) => {
      this.#source.toggle(isSource);
      this.disableItems(isSource);
    });
  }

  /** The button that leads back from the source stays usable. */
  disableItems(disable: boolean): void {
    for (const item of this.items) if (item !== this.#source) item.setDisabled(disable);
  }

  /** Returns the bar and its editor to how they began. */
  clean(): void {
    // Indent and outdent have no state to clear.
    for (const action of TOGGLES) this.#actions[action].toggle(false);
    this.#font.reset();
    this.#color.el.style.removeProperty('--ink');
    this.#editor?.reset();
    // Shows the editor's default rather than the chooser's initial 2, which may differ. Without an
    // editor the size stays as it is.
    if (this.#editor) this.#showSize(this.#editor.defaultFontSize);
  }

  #showFormat(editor: Editor, changes: Format): void {
    // A key that is missing means no change and leaves its button alone; a key that is present but
    // undefined releases it.
    for (const action of TOGGLES) if (action in changes) this.#actions[action].toggle(changes[action] ?? false);
    if ('fontName' in changes) {
      const name = withoutQuotes(editor.getFontName());
      // The editor's default font shows as Default even if it is listed: with Arial as the
      // default, text in Arial selects the empty value.
      const isListed = name !== withoutQuotes(editor.defaultFont) && FONTS.some(({ value }) => value === name);
      this.#font.setValue(isListed ? name : '');
    }
    if ('fontSize' in changes) this.#showSize(editor.getFontSize());
    // A report without a colour leaves the last one on the button.
    if (changes.color) this.#color.el.style.setProperty('--ink', changes.color);
  }

  #showSize(size: number): void {
    // Size 5 finds index 4. In the newer look size 7 finds nothing at index 6, so the chooser
    // shows 48, which its list doesn't offer; the older look has a seventh entry, 30.
    this.#size.setValue(this.#sizes[size - 1]?.value ?? LARGEST_SIZE);
  }
}

/**
 * The given config is spread last, so it can override the flat look and the missing tab stop.
 */
function button(itemId: string, iconCls: string, tooltip: string, config?: ButtonConfig): Button {
  return new Button({ itemId, iconCls, tooltip, isFlat: true, isTabStop: false, ...config });
}

/**
 * The click handler of the actions checks this flag to know whether there is a flip to take back.
 */
function toggle(itemId: string, iconCls: string, tooltip: string): Button {
  return button(itemId, iconCls, tooltip, { enableToggle: true });
}

/**
 * A name with spaces may come quoted, as in "Courier New", and would then match no entry. Only
 * quotes go: a list such as Arial, serif stays whole and counts as unlisted.
 */
function withoutQuotes(fontName: string): string {
  return fontName.replace(/['"]/g, '');
}

declare global {
  // The key has to be the same string as the class's alias.
  interface ComponentAliases {
    thtmleditortoolbar: EditorToolbar;
  }
}
