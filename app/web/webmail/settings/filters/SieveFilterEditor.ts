/*
 * Shows a rule's script as text and lets the user edit it. The first mode other than `name` starts
 * the loading; until the script arrives, the field is read-only and Save is disabled. getValues
 * gives a script only if the user has changed it, which lets RuleEditing rename or re-mark a rule
 * without rewriting its script.
 */
import { TextArea } from '../../../ui/fields/TextArea.ts';
import { Mask } from '../../../ui/panel/Mask.ts';
import { child, html, nothing } from '../../../ui/render.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractFilterEditor } from './AbstractFilterEditor.ts';
import { type EditorMode, type EditorValues, isStructured, type RuleRow } from './editorTypes.ts';
import { named } from './fields.ts';
import { formatScript } from './formatScript.ts';

const goneText = () =>
  tr('This rule was changed or removed elsewhere. Its script can be copied, but not saved.', 'Filters');

/** Shows and edits the script of a rule. */
export class SieveFilterEditor extends AbstractFilterEditor {
  static override readonly alias: string = 'sieveFilterEditor';

  readonly isSieveEditor = true;
  protected readonly editButton = this.button(tr('Edit Source', 'Filters'), 'filterEdit');

  readonly #backButton = this.button(
    tr('Back', 'Filters', { t_comment: "from the script to the rule's form" }),
    'editBack',
  );
  readonly #source = this.own(
    named(
      tr('Script', 'Filters', { t_comment: 'a noun: the rule as a program' }),
      new TextArea({ cls: 'ruleScript', validateOnBlur: false }),
    ),
  );
  readonly #mask = this.own(new Mask(this, { text: tr('Loading…', 'common') }));
  readonly #loadScript: () => Promise<string | undefined>;
  #isLoading = false;
  /** As received. */
  #script: string | undefined;
  /**
   * Stays true once the script has been viewed. Editing then puts the focus in the script and
   * hides Back.
   */
  #wasViewed = false;

  /** `loadScript` gives nothing after a failure. */
  constructor(row: RuleRow, loadScript: () => Promise<string | undefined>) {
    super(row);
    this.#loadScript = loadScript;
    const { input } = this.#source;
    input.spellcheck = false;
    input.autocapitalize = 'off';
    input.dir = 'ltr';
  }

  override setMode(mode: EditorMode): void {
    this.#wasViewed ||= mode === 'view';
    super.setMode(mode);
    this.#showState();
    // Renaming from the list needs no script. After a failed load `#script` is still undefined, so
    // the next change of mode tries again.
    if (mode !== 'name' && this.#script === undefined && !this.#isLoading) void this.#load();
  }

  override getValues(): EditorValues {
    const text = this.#source.getValue();
    // The field holds the formatted text, which can differ from the script as received, so a
    // difference alone doesn't prove an edit.
    const isEdited = this.#script !== undefined && this.#source.isDirty() && text !== this.#script;
    // RuleEditing takes its baseline while the script is still loading. JSON leaves out undefined,
    // so the script's arrival doesn't make the editor dirty.
    return { ...super.getValues(), script: isEdited ? text : undefined };
  }

  validate(): boolean {
    if (this.row.state === 'gone') msg().cantBeDone(tr('Invalid filter', 'Filters'), goneText());
    // False stops the save before anything is sent, as the rule has no place on the server any
    // more.
    return this.row.state !== 'gone';
  }

  override focus(): void {
    if (this.mode === 'edit' && this.#wasViewed) this.#source.focus();
    else super.focus();
  }

  protected override template() {
    return html`${child(this.#source)}
      ${this.row.state === 'gone' ? html`<p class="ruleGone" role="alert">${goneText()}</p>` : nothing}
      ${this.bar(this.editButton, this.#backButton)}`;
  }

  #showState(): void {
    this.#backButton.setVisible(isStructured(this.row.rule) && (this.mode !== 'edit' || !this.#wasViewed));
    this.#source.setReadOnly(this.mode !== 'edit' || this.#script === undefined);
    this.saveButton.setDisabled(this.#script === undefined || this.row.state === 'gone');
  }

  async #load(): Promise<void> {
    this.#isLoading = true;
    this.#mask.show();
    const script = await this.#loadScript();
    // The editor may have been closed while the script was on its way.
    if (this.destroyed) return;
    this.#isLoading = false;
    this.#mask.hide();
    this.#script = script;
    // After a failure the field shows the error text. `#script` stays undefined, so that text can
    // neither be edited nor returned as a script.
    this.#source.setValue(script === undefined ? tr('Loading error', 'Filters') : formatScript(script), {
      initial: true,
    });
    this.#source.selectText(0, 0);
    this.#showState();
  }
}

declare global {
  interface ComponentAliases {
    sieveFilterEditor: SieveFilterEditor;
  }
}
