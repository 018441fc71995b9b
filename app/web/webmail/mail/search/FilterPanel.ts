/*
 * Turns what the user fills in into search terms and raises each under a fixed name, so that a new
 * value replaces the old one and `undefined` removes it. Typed dates and sizes wait for a pause,
 * while picked people and changed units are reported at once. A folder is no term and has an event
 * of its own. The owner supplies the folders with `setFolders` and empties the other fields with
 * `clear`.
 */
import { Component, type ComponentEvents } from '../../../ui/Component.ts';
import { DateField } from '../../../ui/dates/DateField.ts';
import { environment } from '../../../ui/environment.ts';
import { ComboBox } from '../../../ui/fields/ComboBox.ts';
import { NumberField } from '../../../ui/fields/NumberField.ts';
import { child, html } from '../../../ui/render.ts';
import type { Timer } from '../../../ui/timers.ts';
import type { FolderNode } from '../../common/folders/data/FolderNode.ts';
import { tr } from '../../locale/translate.ts';
import { AddressField } from './AddressField.ts';
import './FilterPanel.css';

export interface FilterPanelEvents extends ComponentEvents {
  /** A term in the server's search language was set or, without one, removed. */
  termchange: [name: string, term: string | undefined];
  folderpick: [folderId: string];
}

/**
 * Milliseconds without typing before a date or size is reported.
 */
const TYPING_DELAY = 500;
/**
 * One to eight digits, then optionally a point and up to eight more: "1.5" fits, "-1", "1." and
 * the exponent form "1e-7" don't.
 */
const SIZE_NUMBER = /^\d{1,8}(\.\d{1,8})?$/;

/** The fields below the mail hints of the newer look: dates, people, folder and size. */
export class FilterPanel extends Component {
  static override readonly cls: string = 'mailFilterPanel';
  declare readonly events: FilterPanelEvents;

  readonly start = this.own(new DateField({ itemId: 'start', emptyText: tr('Start date', 'mail'), looksBack: true }));
  readonly end = this.own(new DateField({ itemId: 'end', emptyText: tr('End date', 'mail'), looksBack: true }));
  readonly from = this.own(
    new AddressField({
      itemId: 'addressFromField',
      emptyText: tr('Sent from', 'mail', { t_comment: 'placeholder: the sender to search for' }),
    }),
  );
  readonly to = this.own(new AddressField({ itemId: 'addressToField', emptyText: tr('Sent to', 'mail') }));
  readonly folder = this.own(
    new ComboBox({ itemId: 'folderFilter', value: '', emptyText: tr('Select folder', 'mail') }),
  );
  readonly sizeComparator = this.own(
    new ComboBox({
      itemId: 'sizeComparator',
      value: '>',
      choices: [
        { value: '>', text: tr('Greater than', 'mail', { t_comment: 'a size follows' }) },
        { value: '<', text: tr('Less than', 'mail') },
      ],
    }),
  );
  readonly sizeValue: NumberField = this.own(
    new NumberField({
      itemId: 'sizeValue',
      allowDecimals: true,
      minValue: 0,
      emptyText: tr('Number', 'mail', { t_comment: 'placeholder of a size' }),
      // An empty field is valid and means no limit; any other content must give a size that can be
      // sent.
      validator: () => this.sizeValue.isEmpty() || this.#size !== undefined || environment.texts.fields.invalid,
    }),
  );
  readonly sizeUnit = this.own(
    new ComboBox({
      itemId: 'sizeUnit',
      value: 'M',
      choices: [
        { value: 'K', text: tr('KB', 'mail') },
        { value: 'M', text: tr('MB', 'mail') },
        { value: 'G', text: tr('GB', 'mail') },
      ],
    }),
  );

  /**
   * One timer for both dates. It is made in the constructor, because its callback needs `write`.
   */
  readonly #dateWait: Timer;
  readonly #sizeWait = this.timer(() => this.#writeSize());

  constructor() {
    super({ itemId: 'mailFilterPanel' });
    this.el.role = 'group';
    this.el.ariaLabel = tr('Filter', 'mail', { t_comment: 'a noun: what the search is limited to' });
    for (const { input } of [this.start, this.end, this.folder, this.sizeValue]) input.ariaLabel = input.placeholder;
    this.sizeComparator.input.ariaLabel = tr('Size', 'mail');
    this.sizeUnit.input.ariaLabel = tr('Unit', 'mail');

    // Without a value the bare word would be a broken term, so `undefined` goes out and removes
    // the term.
    const write = (name: string, word: string, value: string) =>
      this.fire('termchange', name, value ? word + value : undefined);
    // Both dates are reported even if one changed, so a listener must cope with a repeated term. 5
    // March 2024 as the start gives "date>20240305".
    this.#dateWait = this.timer(() => {
      write('start', 'date>', digitsOf(this.start.getValue()));
      write('end', 'date<', digitsOf(this.end.getValue()));
    });
    for (const field of [this.start, this.end]) {
      // half a typed date is a date too: "1" is the first of this month
      field.on('change', () => this.#dateWait.restart(TYPING_DELAY));
      // Picking a day or leaving the field ends the wait, so the search doesn't lag behind a
      // finished date.
      for (const name of ['select', 'blur'] as const) field.on(name, () => this.#dateWait.flush());
    }
    this.from.on('pick', (_, text) => write('from', 'sender:', text));
    this.to.on('pick', (_, text) => write('to', 'recipients:', text));
    this.folder.on('select', (_, { value }) => this.fire('folderpick', value));
    // An emptied field drops its term at once; a number may still be growing, as "1" on the way to
    // "15".
    this.listen(this.sizeValue.input, 'input', () => {
      if (this.sizeValue.isEmpty()) this.#writeSize();
      else this.#sizeWait.restart(TYPING_DELAY);
    });
    for (const field of [this.sizeComparator, this.sizeUnit]) field.on('change', () => this.#writeSize());
  }

  /** Offers the folders of a tree as they are now. */
  setFolders(root: FolderNode | undefined, openId = ''): void {
    // All nodes under the given one, each parent before its children; the root itself isn't
    // offered.
    const below = (node: FolderNode): FolderNode[] => node.childNodes.flatMap((one) => [one, ...below(one)]);
    const nodes = (root ? below(root) : []).filter((node) => !node.folder.isFakeFolder() && node.isSelectable());
    // Groups folders by kind. The sort is stable, so those of the same kind stay in the order of
    // the tree, and the fixed locale keeps the groups alike in every language.
    nodes.sort((one, other) => one.folder.subType.localeCompare(other.folder.subType, 'en'));
    // Counted after filtering, so a hidden folder doesn't make a name ambiguous. Two folders "Old"
    // under "Anna" and "Ben" become "Old (Anna)" and "Old (Ben)"; a single "Old" stays as it is.
    const counts = new Map<string, number>();
    for (const { name } of nodes) counts.set(name, (counts.get(name) ?? 0) + 1);
    const textOf = ({ name, parentNode }: FolderNode) =>
      counts.get(name) !== 1 && parentNode?.name ? `${name} (${parentNode.name})` : name;
    this.folder.setChoices(nodes.map((node) => ({ value: node.id, text: textOf(node) })));
    this.folder.setValue(openId);
  }

  /** Empties the fields without an event. */
  clear(): void {
    // A wait still running would raise `termchange` after the fields were emptied. The folder
    // keeps its value, which `setFolders` sets to the open one.
    this.#dateWait.cancel();
    this.#sizeWait.cancel();
    for (const field of [this.start, this.end, this.sizeValue]) {
      field.setValue(null, { silent: true });
      field.clearInvalid();
    }
    this.from.clear();
    this.to.clear();
    this.sizeComparator.setValue('>', { silent: true });
    this.sizeUnit.setValue('M', { silent: true });
  }

  override focus(): void {
    this.start.input.focus();
  }

  protected override template() {
    return html`<div class="dates">${child(this.start)}<span>${tr('to', 'mail', { t_comment: 'between two dates' })}</span>${child(this.end)}</div>
      ${child(this.from)}${child(this.to)}${child(this.folder)}
      <div class="size">${child(this.sizeComparator)}${child(this.sizeValue)}${child(this.sizeUnit)}</div>`;
  }

  /** The typed number as the server reads it, with a point in every language. */
  get #size(): string | undefined {
    // An empty field ends as `undefined` too, since the text of a missing value has no digits.
    const text = String(this.sizeValue.getValue());
    return SIZE_NUMBER.test(text) ? text : undefined;
  }

  /**
   * Reports number, comparator and unit as one term: 1.5 with ">" and "M" gives "size>1.5M".
   * Without a valid number the term is removed, so changing only the unit sets no limit.
   */
  #writeSize(): void {
    const size = this.#size;
    // A changed unit can come while a typed number still waits; this one term covers both.
    this.#sizeWait.cancel();
    this.sizeValue.validate();
    this.fire('termchange', 'size', size && `size${this.sizeComparator.getValue()}${size}${this.sizeUnit.getValue()}`);
  }
}

/** YYYYMMDD */
function digitsOf(date: Date | null): string {
  // Year, month and day are added into one number: 20240000 + 300 + 5 = 20240305. The padding
  // keeps eight digits for years before 1000, so 5 March 99 is "00990305".
  return date
    ? String(date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate()).padStart(8, '0')
    : '';
}
