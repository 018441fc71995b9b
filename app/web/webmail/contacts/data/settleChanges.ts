import type * as api from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { EditConflicts, type EditQuestions } from '../../common/items/EditConflicts.ts';
import { hasId, isGroup } from '../../common/people/cache/ContactData.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { withoutIdentity } from '../../common/people/cache/ownContacts.ts';
import { commonNameFor } from '../form/contactValues.ts';

/** By the contact with which a form was filled, so that they last until it is filled again. */
const conflicts = new WeakMap<api.Contact, EditConflicts>();

/**
 * What a form's changes come to when others may have changed the contact since it was loaded: the values to write under
 * its id, or those of a new contact, without an id. Nothing when the user goes on editing.
 */
export async function settleChanges(
  changes: api.Contact,
  loaded: api.Contact,
  questions: EditQuestions,
): Promise<api.Contact | undefined> {
  if (!hasId(loaded)) return { ...loaded, ...changes };
  const { id } = loaded;
  const request = { fromServerCache: false, isLoadOnChanges: true, quiet: true };
  const { contacts, errors } = await GlobalContactStore.getInstance().loadContacts(id, request);
  if (errors.some(({ code }) => code === ErrorCodeNoSuchEntity)) {
    const { photo: _, ...values } = withoutIdentity(loaded); // the photo went with the contact
    return (await questions.askToSaveAsNew()) ? { ...values, ...changes } : undefined;
  }
  const [current] = contacts;
  if (!current) return { ...changes, id }; // the write will tell what is wrong
  let edit = conflicts.get(loaded);
  if (!edit) conflicts.set(loaded, (edit = new EditConflicts(id, { ...loaded }, questions)));
  // a person's full name is made of the others
  const { commonName, ...others } = changes;
  const isMade = commonName !== undefined && !isGroup(loaded);
  const settled = await edit.settle(isMade ? others : changes, { ...current });
  return settled && { ...settled, ...(isMade && { commonName: commonNameFor(settled, current) }), id };
}
