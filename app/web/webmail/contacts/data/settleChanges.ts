import type * as api from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { type EditedForm, EditedRecord, type EditQuestions, Missing } from '../../common/items/EditedRecord.ts';
import { type ContactData, hasId, isGroup } from '../../common/people/cache/ContactData.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { defaultFolderId, withoutIdentity } from '../../common/people/cache/ownContacts.ts';
import { commonNameFor } from '../form/contactValues.ts';
import { isWriteable } from './cachedContacts.ts';

export interface ContactForm extends EditedForm<api.Contact> {
  /** What the form was filled with; without an id for a new contact. */
  readonly loaded: api.Contact;
  /** Ends an attempt to save, until its write is sent. */
  reading?: AbortController;
}

/** By the contact with which a form was filled, so that they last until it is filled again. */
const records = new WeakMap<api.Contact, EditedRecord<api.Contact>>();

/**
 * What a form comes to when the contact may have been changed elsewhere: the changes under its id, or all values of a new
 * contact, without an id. Nothing when the user goes on editing.
 */
export async function settleChanges(form: ContactForm, questions: EditQuestions): Promise<api.Contact | undefined> {
  const { loaded } = form;
  if (!hasId(loaded)) return { ...loaded, ...form.getData() };
  const record = records.get(loaded) ?? new EditedRecord<api.Contact>(form, questions);
  if (!records.has(loaded)) record.follow(loaded, loaded);
  records.set(loaded, record);
  const cache = GlobalContactStore.getInstance();
  let current: ContactData = loaded;
  const read = async () => {
    const request = { fromServerCache: false, isLoadOnChanges: true, quiet: true };
    const { contacts, errors } = await cache.loadContacts(cache.moved.presentId(loaded.id), request);
    if (errors.some(({ code }) => code === ErrorCodeNoSuchEntity)) return new Missing();
    return (current = contacts[0] ?? current); // after a failure the write will tell what is wrong
  };
  // a person's full name is made of the others
  const getData = () => ({ ...loaded, ...form.getData(), ...(!isGroup(loaded) && { commonName: loaded.commonName }) });
  const { editedFields } = form;
  const { signal } = (form.reading = new AbortController());
  const edited = { editedFields, getData, showTexts: (texts: api.Contact) => form.showTexts(texts) };
  const changes = await record.settle(edited, read, signal).finally(() => (form.reading = undefined));
  if (changes === 'new') {
    const { photo: _, ...values } = withoutIdentity(loaded); // the photo went with the contact
    const folderId = isWriteable(loaded) ? loaded.folderId : defaultFolderId();
    return { ...values, ...form.getData(), folderId };
  }
  const id = cache.moved.presentId(loaded.id);
  if (!changes || isGroup(loaded)) return changes && { ...changes, id };
  const commonName = commonNameFor(changes, current);
  return { ...changes, ...(commonName !== current.commonName && { commonName }), id };
}
