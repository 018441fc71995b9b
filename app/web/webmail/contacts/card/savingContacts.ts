/*
 * Turns an address, an attached card or the values of the edit form into a stored contact. The
 * first two end in `createAndTell`. `saveEdited` creates a copy or updates the source with the
 * settled changes, and returns the stored contact, or undefined when nothing was saved. Success is
 * announced here in the status line; when no contact comes back, this code shows no notice.
 */
import * as api from '../../api/api.ts';
import { editQuestions } from '../../common/items/editQuestions.ts';
import { type ContactData, hasId } from '../../common/people/cache/ContactData.ts';
import { ContactsUtils } from '../../common/people/cache/ContactsUtils.ts';
import type { WriteSettings } from '../../common/people/cache/ContactWriter.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { createOwnContact } from '../../common/people/cache/ownContacts.ts';
import { msg } from '../../frame/application/Msg.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { isShortMail } from '../../locale/mailCheck.ts';
import { tr } from '../../locale/translate.ts';
import { type ContactForm, settleChanges } from '../data/settleChanges.ts';
import type { CardAddress } from '../public.ts';

// Contacts that come from a mail. They go into the user's own folder.

/** "Save to my contacts". */
export async function createFromAddress({ address, displayName, mailId }: CardAddress): Promise<void> {
  const isValid = isShortMail(address);
  // If the user agrees, the contact is created with an empty address list; otherwise nothing is
  // saved.
  if (!isValid && !(await askToLeaveOut(address, displayName))) return;
  await createAndTell({
    commonName: displayName,
    emailAddresses: isValid ? [{ address, type: 'EmailWork', extension: { groupId: '', label: '' } }] : [],
    ...(mailId && { certSourceId: mailId }),
  });
}

/** "Save to Contacts" of an attached vCard. */
export async function createFromAttachment(id: string): Promise<void> {
  const { ok, result } = await api.attempt(api.Contacts.getFromAttachment({ id }));
  if (ok) await createAndTell(result.result);
}

/** Saves the edited values: into the contact, or with `createCopy` into a new one with all its other values. */
export async function saveEdited(
  form: ContactForm,
  source: ContactData,
  { createCopy, mailId }: { createCopy: boolean; mailId?: string },
  settings?: WriteSettings,
): Promise<ContactData | undefined> {
  const { editedFields } = form;
  // A function, so that the form is read when the values are needed. `certSourceId` is added only
  // if there is a mail id.
  const getData = () => ({ ...form.getData(), ...(mailId && { certSourceId: mailId }) });
  // a photo whose id names a contact is that contact's photo
  const photo = source.photo?.id ? { id: source.id } : undefined;
  // The form's values are spread last and win over those of the source, while fields that the form
  // doesn't return keep the source's values. The cleared `id` makes the copy a new contact.
  const contact = createCopy
    ? { ...source, id: undefined, photo, ...getData() }
    : await settleChanges(
        {
          loaded: source,
          editedFields,
          getData,
          showTexts: (texts) => form.showTexts(texts),
          set reading(reading: AbortController | undefined) {
            form.reading = reading; // the form gives up the attempt by it
          },
        },
        editQuestions,
      );
  // Settling gave no result, so nothing is written and the caller gets undefined.
  if (!contact) return undefined;
  // With only `id` left there is no change to write: keys `id` join to "id" and the source is
  // returned without a request, while "id,surName" goes on. A copy also has the key `photo`, so it
  // never matches.
  if (Object.keys(contact).join() === 'id') return source;
  // One contact is sent, so the first of the returned ones is it, or undefined if none was
  // written.
  const saved = hasId(contact)
    ? (await GlobalContactStore.getInstance().write.update([contact], settings)).contacts[0]
    : await createOwnContact(contact, settings);
  if (saved)
    statusNotifier.notify(tr('Contact %1 has been saved.', 'mail', { t_args: [ContactsUtils.getFullName(saved)] }));
  return saved;
}

async function createAndTell(contact: api.Contact): Promise<void> {
  const saved = await createOwnContact(contact);
  if (saved)
    statusNotifier.notify(tr('Contact %1 has been created.', 'mail', { t_args: [ContactsUtils.getFullName(saved)] }));
}

async function askToLeaveOut(address: string, displayName: string): Promise<boolean> {
  const answer = await msg().askUser({
    title: tr('Invalid email address', 'contacts'),
    msg: tr(
      'The email address (%2) related to %1 is invalid. Do you want to create a contact without an email address?',
      'contacts',
      { t_args: [shownText(displayName), address], t_comment: "%1 is a person's name" },
    ),
    icon: 'question',
    buttons: 'YESNO',
  });
  // Anything but "yes" counts as a refusal.
  return answer === 'yes';
}
