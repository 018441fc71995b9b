import type { FieldConfig } from '../../../../ui/fields/BaseField.ts';
import { type Choice, ComboBox, type ComboBoxEvents } from '../../../../ui/fields/ComboBox.ts';
import { inOneLine } from '../../../../ui/fields/inOneLine.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import type { Question } from '../../../../ui/Source.ts';
import { type Room, readRooms } from './rooms.ts';

export interface ResourceComboEvents extends ComboBoxEvents<string> {
  /** A read of the rooms has ended, also a failed one. */
  load: [field: ResourceCombo];
  /** A refusal hides the status of the room that the field names. */
  resourceiconright: Question<[]>;
}

const UNKNOWN = 'NotLoadedYet';

/** The place of an event: any text, or the name of a room, which then shows its status as an icon. */
export class ResourceCombo extends ComboBox<string> {
  static override readonly alias: string = 't_calendarresourcecombo';
  declare readonly events: ResourceComboEvents;

  #rooms: readonly Room[] = [];
  /** By the room's name. A status is also the class of its icon. */
  readonly #statuses = new Map<string, string>();
  #lastRead = 0;

  constructor(config: FieldConfig<string> & { emptyText?: string }) {
    super({ ...config, value: '', typing: 'free' });
  }

  get rooms(): readonly Room[] {
    return this.#rooms;
  }

  /** After a failure the list stays as it was. */
  async loadRooms(): Promise<void> {
    const read = ++this.#lastRead;
    const rooms = await readRooms();
    if (read !== this.#lastRead) return;
    if (rooms) {
      this.#rooms = rooms;
      this.setChoices(rooms.map(({ name }) => ({ value: name, text: name })));
    }
    this.fire('load', this);
  }

  /** By the exact address, or else by the exact name. */
  getResourceByValue(text = this.getValue()): Room | undefined {
    if (text === '') return undefined;
    return this.#rooms.find(({ address }) => address === text) ?? this.#rooms.find(({ name }) => name === text);
  }

  /** Sets the status of every room; `statusOf` gives nothing where it isn't known. */
  setPartStatuses(statusOf: (room: Room) => string | undefined): void {
    this.#statuses.clear();
    for (const room of this.#rooms) this.#statuses.set(room.name, statusOf(room) ?? UNKNOWN);
    if (this.isExpanded) this.getPicker().refresh();
    this.requestUpdate();
  }

  override reset(): void {
    super.reset();
    this.setPartStatuses(() => undefined);
  }

  /** Only the exact name is the room; the base class would ignore letter case and blanks. */
  protected override parse(text: string): string {
    this.requestUpdate();
    return text;
  }

  protected override format(text: string): string {
    return inOneLine(super.format(text));
  }

  protected override before(): Markup {
    const { choice } = this;
    return choice && this.ask('resourceiconright') ? this.#icon(choice) : nothing;
  }

  protected override row(choice: Choice<string>): Markup {
    return html`${this.#icon(choice)}<span class="text">${choice.text}</span>`;
  }

  #icon({ value }: Choice<string>): Markup {
    return html`<span class="icon calPartStatusIcon ${this.#statuses.get(value) ?? UNKNOWN}" aria-hidden="true"></span>`;
  }
}

declare global {
  interface ComponentAliases {
    t_calendarresourcecombo: ResourceCombo;
  }
}
