import { Container, type ContainerEvents } from '../../../ui/Container.ts';
import type * as api from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import type { EditedField } from '../../common/items/EditedRecord.ts';
import { whileSaving } from '../../common/items/whileSaving.ts';
import type { ContactData } from '../../common/people/cache/ContactData.ts';
import type { WriteSettings } from '../../common/people/cache/ContactWriter.ts';
import type { ContactForm } from '../data/settleChanges.ts';

export interface ContactFormEvents extends ContainerEvents {
  /** `isDirty` or `canSave` may have changed. */
  change: [];
}

/** Writes what the form holds, and gives the contact once the server has accepted it. */
export type ContactWrite = (settings?: WriteSettings) => Promise<ContactData | undefined>;

/** What the forms of a person and of a group share. Each fills and reads itself, in the server's form of a contact. */
export abstract class AbstractContactForm extends Container implements ContactForm {
  declare readonly events: ContactFormEvents;

  reading?: AbortController;
  #loaded: api.Contact = {};
  /** Changes were sent, and the server may hold them. */
  #isSent = false;
  #isSaving = false;

  /** Without an id it is a new contact. */
  get loaded(): api.Contact {
    return this.#loaded;
  }

  get isSaving(): boolean {
    return this.#isSaving;
  }

  /** Changed, and without a wrong value; marks no field. */
  get canSave(): boolean {
    return this.isDirty();
  }

  /** Shows a complete contact, as the unchanged state. */
  setData(contact: api.Contact): void {
    this.#loaded = contact;
    this.reset();
  }

  /** Goes back to the loaded values. */
  reset(): void {
    this.interrupt();
    this.#isSent = false;
    this.fill(this.#loaded);
    this.fire('change');
  }

  /** Also after a failed save, whatever the fields hold by now: the server may have stored it. */
  isDirty(): boolean {
    return this.#isSent || this.hasChanges();
  }

  /** The fields that the user has changed. */
  abstract getData(): api.Contact;

  abstract readonly editedFields: readonly EditedField<api.Contact>[];

  /** Only the notes on a person are merged. */
  showTexts(_texts: api.Contact): boolean {
    return true;
  }

  abstract setReadOnly(isReadOnly: boolean): void;

  /** Shows the errors, or asks about them. */
  abstract mayBeSaved(): Promise<boolean>;

  /** The form takes no input until the write has ended, and keeps its input when that fails. One save runs at a time. */
  async submit(write: ContactWrite): Promise<ContactData | undefined> {
    if (this.#isSaving) return undefined;
    this.#isSaving = true;
    try {
      return await whileSaving(this, this.#writeWithRetry(write));
    } finally {
      this.#isSaving = false;
    }
  }

  /** Gives up an attempt to save. False when its write has been sent: the server may carry it out. */
  interrupt(): boolean {
    this.reading?.abort();
    return !this.#isSaving || this.reading !== undefined;
  }

  protected abstract hasChanges(): boolean;

  protected abstract fill(contact: api.Contact): void;

  /** Ends what must come before a write; false when that has failed. */
  protected async prepare(_isRepeated: boolean): Promise<boolean> {
    return true;
  }

  /** What the server doesn't find may be a photo that was uploaded in a session that has ended. */
  async #writeWithRetry(write: ContactWrite): Promise<ContactData | undefined> {
    let isUploadLost = false;
    const saved = await this.#write(write, {
      handles: ({ code }) => (isUploadLost = code === ErrorCodeNoSuchEntity && this.getData().photo !== undefined),
    });
    return isUploadLost ? this.#write(write) : saved;
  }

  async #write(write: ContactWrite, settings?: WriteSettings): Promise<ContactData | undefined> {
    const loaded = this.#loaded;
    if (!(await this.prepare(this.#isSent)) || loaded !== this.#loaded) return undefined;
    this.#isSent = this.isDirty();
    return write(settings);
  }
}
