/*
 * Builds the form once, from fields that are created with it, and arranges them in blocks for the
 * older or the newer look. The look decides only the order and the nesting; which blocks show
 * depends on the mode in the rights and can change while the form is open. Editable blocks and
 * their text twins stand side by side in the body, and the mode picks between them. The summary
 * and the reply lie outside the body, so they stay in place when it scrolls.
 */
import './EditorPanel.css';
import type { Component } from '../../../../ui/Component.ts';
import { Container } from '../../../../ui/Container.ts';
import { environment } from '../../../../ui/environment.ts';
import { createFields } from './fields.ts';
import type { Rights } from './Rights.ts';

/**
 * The item id is also the first CSS class, so renaming a block also changes what a style sheet or
 * a query can find it by.
 */
const block = (itemId: string, items: readonly Component[] = [], cls = 'editorBlock') =>
  new Container({ itemId, cls: `${itemId} ${cls}`, items });
const row = (itemId: string, items: readonly Component[]) => block(itemId, items, 'editorRow');

/** The form of the event editor: the place of every field in the two looks, and which blocks show. */
export class EditorPanel extends Container {
  static override readonly alias: string = 'calEditorPanel';
  static override readonly cls: string = 'calEditorPanel';
  static override readonly layout = 'column' as const;

  /**
   * Has to stay above the containers: initializers run from top to bottom, and `travelContainer`
   * and `#response` already take fields from here.
   */
  readonly fields = createFields();

  // The parts put their own widgets into these four, and show and hide them.
  readonly attendeesContainer = block('attendeesContainer');
  readonly fbContainer = block('fbContainer');
  readonly ruleContainer = block('ruleContainer');
  readonly fileAttachContainer = block('fileAttachContainer');

  readonly travelContainer = row('travelContainer', [this.fields.travelMinutes, this.fields.travelUnit]);

  /**
   * Made here but filled last, by one of the two arrange methods, because its order differs
   * between the looks.
   */
  readonly #body = this.own(block('eventEditorBody'));
  readonly #general = block('wGeneralInfoContainer');
  readonly #generalTexts = block('roGeneralInfoContainer');
  readonly #settings = block('wPersonalizeContainer');
  readonly #settingTexts = block('roPersonalizeContainer');
  readonly #response = block('responseContainer', [this.fields.myResponse, this.fields.replyComment]);

  constructor() {
    super({ itemId: 'editorPanel' });
    const { fields } = this;
    this.add(block('summaryContainer', [fields.summary]));
    this.add(this.#body);
    this.add(this.#response);
    fill(this.#generalTexts, [fields.cancelled, fields.roWhere, fields.roWhen]);
    const { roTravelTime, roReminder, roFolderId, roLabel, roCategories, roFreeBusy } = fields;
    fill(this.#settingTexts, [roTravelTime, roReminder, roFolderId, roLabel, roCategories, roFreeBusy]);

    const times = row('timesContainer', [fields.start, fields.end]);
    const { description, roDescription, descriptionHtml, roDescriptionHtml } = fields;
    const texts = block('descriptionContainer', [description, roDescription, descriptionHtml, roDescriptionHtml]);
    // Both arrange methods get the same two ready blocks; everything else they take from the panel
    // itself.
    if (environment.look === 'newer') this.#arrangeNewer(times, texts);
    else this.#arrangeOlder(times, texts);
  }

  /**
   * In `partial`, for example, a guest sees the general data as text, the settings as fields, and
   * the reply. In `readonly` both groups are text and the reply is gone. The rule shows for
   * `editable` alone.
   */
  showBlocks({ mode }: Rights): void {
    this.#general.setVisible(mode === 'editable');
    this.#generalTexts.setVisible(mode !== 'editable');
    this.ruleContainer.setVisible(mode === 'editable');
    this.#settings.setVisible(mode !== 'readonly');
    this.#settingTexts.setVisible(mode === 'readonly');
    this.#response.setVisible(mode === 'partial');
  }

  /**
   * By a class, not by `hidden`: a hidden field would always be valid, and the parts hide some of these fields
   * themselves.
   */
  showMoreFields(show: boolean): void {
    this.el.classList.toggle('lessOptions', !show);
  }

  scrollToTop(): void {
    this.#body.el.scrollTop = 0;
  }

  #arrangeOlder(times: Component, texts: Component): void {
    const { location, isAllDay, reminder, defaultReminder, label, freeBusy, folderId, isPrivate } = this.fields;
    // This look has no place for the box, so it is in no block, but it still belongs to the panel.
    this.own(defaultReminder);
    fill(this.#general, [location, isAllDay, times]);
    fill(this.#settings, [this.travelContainer, reminder, label, freeBusy, folderId, isPrivate]);
    fill(this.#body, [
      this.#general,
      this.#generalTexts,
      this.attendeesContainer,
      this.fbContainer,
      this.ruleContainer,
      this.#settings,
      this.#settingTexts,
      texts,
      this.fileAttachContainer,
    ]);
  }

  /**
   * Unlike in the older look, the travel time stands in the body itself and not among the
   * settings, so `showBlocks` doesn't switch it. The rule shares a row with "All day" inside the
   * general block and therefore also disappears with that block.
   */
  #arrangeNewer(times: Component, texts: Component): void {
    const { location, isAllDay, reminder, defaultReminder, label, freeBusy, folderId, isPrivate } = this.fields;
    const showAs = row('freeBusyContainer', [freeBusy, isPrivate]);
    // Only this look marks blocks in this way; the class on the panel that `showMoreFields`
    // toggles is the counterpart.
    for (const { el } of [this.travelContainer, showAs, label]) el.classList.add('moreOption');
    fill(this.#general, [times, row('allDayContainer', [isAllDay, this.ruleContainer]), location]);
    fill(this.#settings, [folderId, showAs, row('reminderContainer', [reminder, defaultReminder]), label]);
    fill(this.#body, [
      this.attendeesContainer,
      this.#general,
      this.#generalTexts,
      this.fbContainer,
      this.travelContainer,
      texts,
      this.fileAttachContainer,
      this.#settings,
      this.#settingTexts,
    ]);
  }
}

/**
 * The order of the items is the order in the container.
 */
function fill(container: Container, items: readonly Component[]): void {
  for (const item of items) container.add(item);
}

declare global {
  interface ComponentAliases {
    calEditorPanel: EditorPanel;
  }
}
