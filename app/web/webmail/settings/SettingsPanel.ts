import { Button } from '../../ui/buttons/Button.ts';
import type { Component } from '../../ui/Component.ts';
import { Container } from '../../ui/Container.ts';
import { BaseField } from '../../ui/fields/BaseField.ts';
import type { Form } from '../../ui/fields/Form.ts';
import { ListPlaceholder } from '../../ui/lists/ListPlaceholder.ts';
import { Panel, type PanelConfig, type PanelEvents } from '../../ui/panel/Panel.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { tr } from '../locale/translate.ts';
import './SettingsPanel.css';

export interface SettingsPanelEvents extends PanelEvents {
  /** The page couldn't be loaded, and the user wants another try. */
  retry: [panel: SettingsPanel];
}

export interface SettingsPanelConfig extends Omit<PanelConfig, 'items' | 'buttons'> {
  /** True or missing: the Save button. False: no footer. Or the page's own buttons. */
  footer?: boolean | readonly Component[];
}

/** `loading` and `failed` take the page out of reach. */
export type LoadState = 'loading' | 'failed' | 'ready';

/** The view of a settings page: a title, one column of sections, and Save. Its constructor ends with `setItems`. */
export class SettingsPanel extends Panel {
  static override readonly alias: string = 'settingspanel';
  static override readonly cls: string = 'panel settingspanel';
  static override readonly handleKeys = ['Enter'] as const;
  declare readonly events: SettingsPanelEvents;

  /**
   * The controller uses it for changes and errors, and the host gets its values: a form with secrets needs another
   * name.
   */
  readonly form: Form | undefined = undefined;
  /** The names that a host uses for the page. */
  readonly aliases: string[];

  readonly #failure = new ListPlaceholder(document.createElement('div'));
  #hasBeenReady = false;

  constructor({ footer = true, ...config }: SettingsPanelConfig = {}) {
    super({ ...config, buttons: footer === true ? [SettingsPanel.createSaveButton()] : footer || [] });
    this.aliases = [`widget.${new.target.alias}`];
    this.el.classList.add('panel', 'settingspanel');
    this.contentEl.before(this.#failure.el);
  }

  /** For a footer of the page's own that has Save among its buttons. */
  static createSaveButton(): Button {
    return new Button({
      itemId: 'settingsSaveBtn',
      cls: 'settingsSaveBtn',
      text: tr('Save', 'common'),
      isDefault: true,
    });
  }

  setLoadState(state: LoadState, failure = tr('The settings could not be loaded.', 'settings')): void {
    const footer = this.el.querySelector(':scope > .panelFooter');
    for (const part of [this.contentEl, footer]) part?.toggleAttribute('inert', state !== 'ready');
    this.#hasBeenReady ||= state === 'ready';
    // empty fields would look like the user's settings
    this.el.classList.toggle('hasNoValues', state === 'failed' || !this.#hasBeenReady);
    if (state === 'failed') this.#failure.showError(failure, () => this.#retry());
    else this.#failure.hide();
  }

  /** Until the next load has ended: other clients may have changed them since the last visit. */
  hideValues(): void {
    this.#hasBeenReady = false;
  }

  /** Brings the first field that is marked as wrong into view. */
  revealInvalidField(): void {
    this.el.querySelector('.field.invalid')?.scrollIntoView({ block: 'center' });
  }

  /** Shows the page's top-level components, as the host wants them. Named fields that it adds join the form. */
  protected setItems(items: readonly Component[]): void {
    const ownFields = new Set(items.flatMap(fieldsIn));
    for (const item of appInterface.modifySettingItems(this.aliases, [...items])) {
      this.add(item);
      for (const field of fieldsIn(item)) if (field.name && !ownFields.has(field)) this.form?.add(field.name, field);
    }
  }

  #retry(): void {
    // the button vanishes, and the keyboard must go on from here
    this.el.tabIndex = -1;
    this.el.focus({ preventScroll: true });
    this.fire('retry', this);
  }
}

function fieldsIn(item: Component): BaseField<unknown>[] {
  if (item instanceof BaseField) return [item];
  return item instanceof Container ? item.items.flatMap(fieldsIn) : [];
}

declare global {
  interface ComponentAliases {
    settingspanel: SettingsPanel;
  }
}
