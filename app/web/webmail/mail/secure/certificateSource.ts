import { Certificate } from '../../common/certificates/Certificate.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { GlobalContactStore } from '../../common/people/cache/GlobalContactStore.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email } from '../data/mailFields.ts';

/** The recipient who has signed a mail. A broken signature names nobody: a forger would get later mails encrypted for himself. */
export function findSigner(source: MailModel, recipients: readonly Email[]): Email | undefined {
  const { cert, isSigned, isValid } = source.get('signInfo') ?? {};
  const certificate = new Certificate(cert);
  return isSigned && isValid ? recipients.find(({ address }) => certificate.isFor(address)) : undefined;
}

/** Has the server give the certificate of a signed mail to the signer's contact, which is made or copied if need be. */
export async function giveCertificate({ address = '', name }: Email, certSourceId: string): Promise<boolean> {
  const addresses = MailAddressStore.getInstance();
  const cache = GlobalContactStore.getInstance();
  await addresses.onLoaded();
  const unknown = addresses.getUnknowContacts([{ address, name, certSourceId }]);
  if (unknown.length > 0) return addresses.createContactsToAutoFolder(unknown);

  const folders = getFolders();
  const holderIn = (...placeTypes: string[]) =>
    addresses
      .getContactsByEmail(address)
      .find(({ folderId = '' }) => placeTypes.includes(folders.getById(folderId)?.placeType ?? ''));
  const own = holderIn('FPlaceMailbox');
  if (own) return (await cache.write.update([{ id: own.id, certSourceId }])).ok;

  const foreign = holderIn('FPlacePeople', 'FPlacePublic');
  if (foreign) {
    const { id, photo, watermark: _watermark, ...values } = foreign;
    const folderId = folders.folderNameToGuidMapping.get('Contacts');
    const copy = { ...values, folderId, certSourceId, ...(photo?.url && { photo: { id } }) };
    return (await cache.write.create([copy])).ok;
  }
  const remembered = addresses.getContactByEmail(address);
  return remembered ? addresses.updateAutoCreateContacts([{ id: remembered.id, certSourceId }]) : false;
}
