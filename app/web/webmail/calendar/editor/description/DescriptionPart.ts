/*
 * Keeps the description of an edited event in one of two forms, plain text or HTML, each with a
 * field for the creator and a read-only one for others. `fill` chooses the form and the field, and
 * remembers the filtered HTML in `#shown`; that this is set tells the other methods which form is
 * in use. Changes are read back through `getChanges`, which converts edited HTML to its stored
 * form. Pictures in the HTML are attachments of the event, so `filesOf` and `getPictures` split
 * the two by the same filtering.
 */
import { environment } from '../../../../ui/environment.ts';
import type * as api from '../../../api/api.ts';
import { frozenNotice } from '../../../common/html/frozenNotice.ts';
import { frozenTexts } from '../../../common/html/frozenTexts.ts';
import type { OccurrenceValues } from '../../data/occurrenceFields.ts';
import { type EditedEvent, EditorPart, fillField, type Invalid, isTouched } from '../EditorPart.ts';
import type { EditorFields } from '../form/fields.ts';
import type { Rights } from '../form/Rights.ts';
import { showLine } from '../form/readOnlyTexts.ts';
import { isBlankHtml, type ShownHtml, toShown, toStored } from './htmlDescription.ts';
import { joinWrappedLinks } from './joinWrappedLinks.ts';

/**
 * Counted in characters; for HTML the markup counts too.
 */
const MAX_LENGTH = 102_400;

/** The description, as plain text or, where the event has it so, as HTML. */
export class DescriptionPart extends EditorPart {
  readonly #fields: EditorFields;
  #event: EditedEvent | undefined;
  /** What the editor was filled with; missing while the description is plain text. */
  #shown: ShownHtml | undefined;
  /**
   * The last filtering with its three inputs, by which a repeated request is recognized.
   */
  #filtered: { stored: string; attachments: readonly api.Attachment[]; isOwn: boolean; shown: ShownHtml } | undefined;

  constructor(fields: EditorFields) {
    super();
    this.#fields = fields;
    const { description, descriptionHtml } = fields;
    // a stored text may be longer, and must not prevent other changes from being saved
    description.validator = (text) =>
      text.length <= MAX_LENGTH ||
      !isTouched(description) ||
      environment.texts.fields.maxLength.replace('{0}', String(MAX_LENGTH));
    this.listen(description, 'keydown', (_, event) => {
      const { selectionStart, selectionEnd } = description.input;
      // Typing over a selection replaces text, so the limit is applied only at a bare caret.
      if (selectionStart === selectionEnd) refuseAtLimit(event, () => description.getValue());
    });
    this.listen(descriptionHtml, 'keydown', (_, event) => {
      const { body, selection } = descriptionHtml.frame;
      // The cheap estimate comes first; the exact length is taken only when the text may be near
      // the limit.
      if (!body || !selection?.isCollapsed || hasMuchRoom(body)) return;
      // one pasted picture is longer than any text, and must not end the typing
      const getText = () => descriptionHtml.getValue().replace(/"data:image\/[^"]*"/g, '');
      refuseAtLimit(event, getText);
    });
    this.listen(description, 'change', () => this.notifyChange());
    this.listen(descriptionHtml, 'change', () => this.notifyChange());
  }

  /** The attachments that are no pictures of this description. */
  filesOf({ descriptionHtml = '', attachments = [] }: OccurrenceValues, { isCreator }: Rights): api.Attachment[] {
    // Matching is by identity, so the filter has to return the very objects of `attachments`.
    const { pictures } = this.#filter(descriptionHtml, attachments, isCreator);
    return attachments.filter((one) => !pictures.includes(one));
  }

  /** The pictures in the present description. They are attachments of the event. */
  getPictures(): readonly api.Attachment[] {
    return (this.#isHtmlChanged ? this.#editedHtml() : this.#shown)?.pictures ?? [];
  }

  /**
   * Sets all four fields, the hidden ones to empty, so that no text of the event shown before
   * remains in them.
   */
  fill(event: EditedEvent): void {
    const { description, descriptionHtml, roDescription, roDescriptionHtml } = this.#fields;
    const { record, rights } = event;
    const shown = this.#filter(record.get('descriptionHtml'), record.get('attachments'), rights.isCreator);
    const hasHtml = !isBlankHtml(shown.html);
    // HTML takes precedence; the plain text is used only where the filtered HTML is blank.
    const [text, html] = hasHtml ? ['', shown.html] : [record.get('description'), ''];
    this.#event = event;
    this.#shown = hasHtml ? shown : undefined;
    const id = record.get('eventId') ?? record.id; // all occurrences have the same text
    const isForeign = !record.phantom;
    // Only plain text of a stored event can be held back. A notice then stands in its place until
    // the user asks for the text.
    const isFrozen = isForeign && !hasHtml && frozenTexts.has(id);
    descriptionHtml.origin = roDescriptionHtml.origin = isForeign && hasHtml ? id : undefined;
    if (isForeign && text && !isFrozen) frozenTexts.watch(id, (rights.isCreator ? description : roDescription).el);

    description.setVisible(rights.isCreator && !hasHtml && !isFrozen);
    descriptionHtml.setVisible(rights.isCreator && hasHtml);
    roDescriptionHtml.setVisible(!rights.isCreator && hasHtml);
    fillField(description, rights.isCreator ? text : '');
    fillField(descriptionHtml, rights.isCreator ? html : '');
    fillField(roDescriptionHtml, rights.isCreator ? '' : html);
    showLine(roDescription, rights.isCreator || isFrozen ? '' : joinWrappedLinks(text));
    roDescription.collapse();
    if (!isFrozen) return;
    // The text has to be allowed before filling again, because `fill` asks `frozenTexts` anew.
    const show = () => {
      frozenTexts.allow(id);
      this.fill(event);
    };
    // Comes after `showLine`, which has just emptied this field. The creator sees the notice here
    // too, as the editable field is hidden.
    roDescription.setValue(frozenNotice(show));
    roDescription.setVisible(true);
  }

  follow(event: EditedEvent): void {
    const before = this.#event;
    const isSame = (name: 'description' | 'descriptionHtml') => event.record.get(name) === before?.record.get(name);
    const isAsBefore = isSame('description') && isSame('descriptionHtml') && event.rights.mode === before?.rights.mode;
    this.#event = event;
    // Text that the user has edited is kept even if the record has changed; otherwise a new text
    // or mode fills the fields again.
    if (!isAsBefore && !this.isChanged()) this.fill(event);
  }

  restore({ description, descriptionHtml }: OccurrenceValues): void {
    const record = this.#event?.record;
    // The form was chosen by `fill`, which therefore has to run first.
    if (!this.#shown) {
      if (description !== undefined) this.#fields.description.setValue(description);
    } else if (descriptionHtml !== undefined && descriptionHtml !== record?.get('descriptionHtml')) {
      this.#fields.descriptionHtml.setValue(toShown(descriptionHtml, this.#shown.pictures, true).html);
    }
  }

  /** What is unchanged is given as stored: filtering and the editor's way of writing markup are no changes. */
  getValues(): OccurrenceValues {
    const { description, descriptionHtml } = this.#event?.record.getData() ?? {};
    // Changes are spread last, so they win over the stored values.
    return { description, descriptionHtml, ...this.getChanges() };
  }

  getChanges(): OccurrenceValues {
    const { description } = this.#fields;
    if (this.#isHtmlChanged) return { descriptionHtml: this.#editedHtml().html };
    // Edited plain text also empties the HTML, which would otherwise take precedence at the next
    // opening.
    return isTouched(description) ? { description: description.getValue(), descriptionHtml: '' } : {};
  }

  override validate(): Invalid {
    return { count: this.#fields.description.validate() ? 0 : 1 };
  }

  get #isHtmlChanged(): boolean {
    return this.#shown !== undefined && isTouched(this.#fields.descriptionHtml);
  }

  #editedHtml(): ShownHtml {
    const html = this.#fields.descriptionHtml.getValue();
    // Blank markup is stored as an empty text, so that the event counts as having no HTML.
    return toStored({ html: isBlankHtml(html) ? '' : html, pictures: this.#shown?.pictures ?? [] });
  }

  /** An opening asks twice, for the files and for the text. */
  #filter(stored: string, attachments: readonly api.Attachment[], isOwn: boolean): ShownHtml {
    const last = this.#filtered;
    // The attachments are compared by identity: a new array is filtered again even if its content
    // is equal.
    if (last?.stored === stored && last.attachments === attachments && last.isOwn === isOwn) return last.shown;
    const shown = toShown(stored, attachments, isOwn);
    this.#filtered = { stored, attachments, isOwn, shown };
    return shown;
  }
}

function refuseAtLimit(event: KeyboardEvent, getText: () => string): void {
  // Keys that type have a name of one character, such as "a"; "Backspace" or "ArrowLeft" pass, and
  // so do shortcuts with Ctrl or Meta. At 102,399 characters one more is accepted, at 102,400
  // none.
  const adds = (event.key.length === 1 || event.key === 'Enter') && !event.ctrlKey && !event.metaKey;
  if (adds && getText().length >= MAX_LENGTH) event.preventDefault();
}

/** Saves reading the markup with each key, which takes long when pictures were pasted. */
function hasMuchRoom(body: HTMLElement): boolean {
  // An estimate from the text, the tag names and the attribute values. It leaves out brackets and
  // attribute names: `<b>hi</b>` counts 4 instead of 9. Hence only half the limit is taken as much
  // room.
  let length = body.textContent?.length ?? 0;
  for (const { attributes, localName } of body.querySelectorAll('*')) {
    length += 2 * localName.length;
    // Embedded data are left out, as the exact count drops pasted pictures too.
    for (const { value } of attributes) if (!value.startsWith('data:')) length += value.length;
  }
  return length < MAX_LENGTH / 2;
}
