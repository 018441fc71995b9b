import { Certificate } from '../../common/certificates/Certificate.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import { createOwnContact } from '../../common/people/cache/ownContacts.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';

/**
 * The recipient who has signed a mail. A broken signature is ignored: a forger would get later mails encrypted for
 * himself.
 */
export function findSigner(source: MailModel, recipients: readonly Email[]): Email | undefined {
  const { cert, isSigned, isValid } = source.get('signInfo') ?? {};
  const certificate = new Certificate(cert);
  return isSigned && isValid ? recipients.find(({ address }) => certificate.isFor(address)) : undefined;
}

/** Has the server give the certificate of a signed mail to the signer's contact, which is made or copied if need be. */
export async function giveCertificate({ address = '', name }: Email, certSourceId: string): Promise<boolean> {
  const addresses = MailAddressStore.getInstance();
  const cache = GlobalContactStore.getInstance();
  const folders = getFolders();
  // without the shared folders a colleague's contact would be taken for the user's own
  await Promise.all([addresses.onLoaded(), folders.load()]);
  const unknown = addresses.getUnknowContacts([{ address, name, certSourceId }]);
  if (unknown.length > 0) return addresses.createContactsToAutoFolder(unknown);

  const holderIn = (...placeTypes: string[]) =>
    addresses
      .getContactsByEmail(address)
      .find(({ folderId = '' }) => placeTypes.includes(folders.getById(folderId)?.placeType ?? ''));
  const own = holderIn('FPlaceMailbox');
  if (own) return (await cache.write.update([{ id: own.id, certSourceId }])).ok;

  const foreign = holderIn('FPlacePeople', 'FPlacePublic');
  if (foreign) {
    // the cache holds only some of its fields
    const { contacts } = await cache.loadContacts(foreign.id, { fromServerCache: false, quiet: true });
    const [source] = contacts;
    if (!source) return false;
    const photo = source.photo?.id ? { id: source.id } : undefined;
    return (await createOwnContact({ ...source, photo, certSourceId })) !== undefined;
  }
  const remembered = addresses.getContactByEmail(address);
  return remembered ? addresses.updateAutoCreateContacts([{ id: remembered.id, certSourceId }]) : false;
}
