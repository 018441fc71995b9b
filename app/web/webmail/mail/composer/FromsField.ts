import { environment } from '../../../ui/environment.ts';
import { ComboBox } from '../../../ui/fields/ComboBox.ts';
import { html } from '../../../ui/render.ts';
import { getMyMail } from '../../frame/start/constants.ts';
import { MailFromStore, type SenderIdentity } from '../data/MailFromStore.ts';
import type { Email } from '../data/mailFields.ts';
import { isSamePerson } from './MailValues.ts';

/** The identity that a mail is to come from. */
export interface WantedSender {
  address?: string;
  /** What is selected while the user has no identity with that address. */
  otherwise: 'first' | 'firstOwn' | 'main';
}

/**
 * The addresses from which the user may write. Delegations arrive late and the list may be rebuilt at any time, so the
 * field remembers what is wanted, and selects it whenever it is there.
 */
export class FromsField extends ComboBox<Email> {
  static override readonly alias: string = 'fromsfield';
  static override readonly cls: string = 'field pickerField comboBox mailFromsField';

  readonly #store = MailFromStore.getInstance();
  #wanted: WantedSender = { otherwise: 'first' };
  /** The wanted identity has been selected: its loss is news to the user. */
  #hadWanted = false;

  constructor(label: string) {
    super({
      itemId: 'fromsField',
      name: 'from',
      label,
      value: {},
      pickerCls: 'mailFromsField-boundlist',
      row: ({ value }) =>
        html`<span class="text">${value.name} <span class="mailAddress">${`<${value.address}>`}</span></span>`,
    });
    this.on('select', (_, { value }) => {
      this.#wanted = { ...this.#wanted, address: value.address };
      this.#hadWanted = true;
    });
    for (const name of ['datachanged', 'refresh', 'update'] as const)
      this.listen(this.#store, name, () => this.#follow());
    this.#follow();
  }

  /** Empty while the fallback is used. */
  get wantedAddress(): string {
    return this.#wanted.address?.toLowerCase() ?? '';
  }

  /** Without a wish the default identity is selected. */
  want(sender: WantedSender = { otherwise: 'first' }): void {
    this.#wanted = sender;
    this.#hadWanted = false;
    this.#select();
  }

  /** Waits for the delegations while the wanted identity may be among them; false when they can't be loaded. */
  async whenKnown(): Promise<boolean> {
    return !this.#isWantedMissing || this.#store.loadInboundDelegations();
  }

  /** From where the mail was to come until the right to that ended, perhaps since the draft was saved. */
  get lostAddress(): string | undefined {
    const { address, otherwise } = this.#wanted;
    return this.#isWantedMissing && (this.#hadWanted || otherwise === 'main') ? address : undefined;
  }

  /** Whether mails from this address are sent on behalf of another user. */
  useSender(address = ''): boolean {
    return this.#identity(address)?.get('useSender') ?? false;
  }

  override isEqual(one: Email, other: Email): boolean {
    return isSamePerson(one, other);
  }

  get #isWantedMissing(): boolean {
    return this.wantedAddress !== '' && !this.#identity(this.wantedAddress);
  }

  #follow(): void {
    const addresses = this.#store.getRange().map((identity) => this.#store.getAddressFomModel(identity));
    this.setChoices(addresses.map((value) => ({ value, text: `${value.name} <${value.address}>` })));
    this.#select(this.getValue().address);
  }

  /** `shown` stays while it exists, unless the wanted identity has come. */
  #select(shown = ''): void {
    const { address = '', otherwise } = this.#wanted;
    const all = this.#store.getRange();
    const fallbacks = {
      first: all.at(0),
      firstOwn: all.find((identity) => !identity.get('useSender')),
      main: this.#identity(getMyMail().address),
    };
    const wanted = this.#identity(address);
    this.#hadWanted ||= wanted !== undefined;
    const identity = wanted ?? this.#identity(shown) ?? fallbacks[otherwise];
    this.setValue(identity ? this.#store.getAddressFomModel(identity) : getMyMail(), { initial: true });
    // the user must see that the mail comes from another address than expected
    this.setVisible(environment.look === 'newer' || all.length > 1 || this.#isWantedMissing);
  }

  #identity(address: string): SenderIdentity | undefined {
    const position = this.#store.contains(address);
    return position === false ? undefined : this.#store.getAt(position);
  }
}

declare global {
  interface ComponentAliases {
    fromsfield: FromsField;
  }
}
