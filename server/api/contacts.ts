/*
 * Answers the contact calls of the API, mostly with the general item methods, which contactKind
 * teaches how to read, write and export a contact. The cache calls give a fixed set of fields, and
 * others read a card from an attachment or a certificate by address. On a write, certificates are
 * matched to the addresses anew, and a photo is looked up by id. Records carry the photo as an
 * address for download, not as content.
 */
import { createHash } from 'node:crypto';
import { ErrorCodeNoSuchEntity, ErrorCodeOperationFailed } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { madeUpContacts } from '../data/contacts/madeUp.ts';
import { addContacts, seedContacts } from '../data/contacts/seed.ts';
import type { Picture } from '../data/pictures.ts';
import { writeCard } from '../files/card.ts';
import { readCards } from '../files/readCard.ts';
import type { StateSetters } from '../side/command.ts';
import type { Folder } from '../world/folder.ts';
import { idPath, REMEMBERED_SEGMENT } from '../world/ids.ts';
import { idOf } from '../world/item.ts';
import { writeStamp } from '../world/zone.ts';
import type { Call, Methods } from './call.ts';
import { certificateFor, withCertificates } from './contactCertificates.ts';
import { BLANK_CONTACT, type StoredContact, WRITABLE } from './contactRecord.ts';
import { ServerError } from './errors.ts';
import { foldersNamed, withFields } from './itemList.ts';
import { fieldsGiven, itemMethods, type RecordKind, targetFolder } from './items.ts';
import { readableFile } from './mailSecurity.ts';

type Contact = ApiRecord<'Contact'>;

const SEVERAL_CONTACTS = 'This file holds several contacts. Only a file with a single contact can be saved.';
const LARGEST_PHOTO = 256 * 1024;

/** All that the server's cache holds of a contact, whatever a query asks for. */
const CACHED = `id folderId watermark type commonName titleAfter titleBefore firstName middleName surName nickName
  emailAddresses phoneNumbers photo companyName createDate`.split(/\s+/);

export const contactKind: RecordKind<StoredContact, Contact> = {
  folderType: 'FContact',
  seed: seedContacts,

  columns: {
    displayName: (contact) => contact.commonName,
    firstName: (contact) => contact.firstName,
    surName: (contact) => contact.surName,
    company: (contact) => contact.companyName,
  },

  toRecord(contact) {
    // The underscored names are only there to keep these fields out of the record. The photo
    // returns below as an id and a URL.
    const { folder: _folder, number: _number, watermark: _watermark, photo: _photo, ...rest } = contact;
    const { certificates: _certificates, ...fields } = rest;
    return { ...fields, photo: photoOf(contact) };
  },

  defaults: ({ world, account }) => ({
    ...BLANK_CONTACT,
    isGalContact: false,
    createDate: writeStamp(world.clock.now(), account.timeZone),
  }),

  readChanges(given, call, old) {
    // A change without addresses keeps the old ones, while an empty list clears them. The old ones
    // are needed here because the certificates are worked out on each write.
    const addresses = given.emailAddresses === undefined ? old?.emailAddresses : given.emailAddresses;
    const folder = old?.folder ?? targetFolder(call, contactKind, given.folderId);
    // The order matters: withCertificates returns the addresses with their certificate flags and
    // has to replace the ones just given. The photo is touched only if it was given; null or an
    // empty id removes it.
    return {
      ...fieldsGiven(given, WRITABLE),
      ...withCertificates(call, addresses ?? [], old?.certificates ?? [], given.certSourceId),
      ...(given.photo !== undefined && { photo: findPhoto(call, given.photo?.id, folder) }),
    };
  },

  toFile(contact) {
    // Trimmed because one of the names may be empty: a contact with only the surname "Berg"
    // becomes "Berg.vcf". With no name at all it is "contact.vcf".
    const name = contact.commonName || `${contact.firstName} ${contact.surName}`.trim() || 'contact';
    return { name: `${name}.vcf`, contentType: 'text/vcard', content: Buffer.from(writeCard(contact)) };
  },
};

const { get, getById, create, set, remove, copy, move } = itemMethods(contactKind);

export const contacts: Methods = {
  'Contacts.getFromCache'(call, { folderIds, query = {} }) {
    const folders = foldersNamed(call, folderIds, 'FContact');
    // the remembered addresses come only when they are asked for by their folder
    const listed = folders.filter(({ segment }) => folderIds.length > 0 || segment !== REMEMBERED_SEGMENT);
    // Without a wish all cached fields come. A query for commonName and comment gets only
    // commonName, as the cache has no comment.
    const fields = CACHED.filter((name) => query.fields?.includes(name) ?? true);
    return get(call, { folderIds: listed.map(({ id }) => id), query: { ...query, fields } });
  },
  'Contacts.getByIdFromCache'(call, params) {
    const answer = getById(call, params);
    // getById knows nothing of the cache, so its full records are cut down here.
    return { ...answer, result: answer.result.map((contact) => withFields(contact, CACHED)) };
  },
  'Contacts.getById': getById,
  'Contacts.getFromAttachment'(call, { id }) {
    const file = readableFile(call, id)?.file;
    if (!file) throw new ServerError(ErrorCodeNoSuchEntity, "The part doesn't exist.");
    // The decoder doesn't throw on bytes that aren't UTF-8 but puts replacement characters in
    // their place.
    const [card, ...others] = readCards(new TextDecoder().decode(file.content));
    if (!card) throw new ServerError(ErrorCodeOperationFailed, 'This file type is not supported.');
    // the answer has room for one, which would pass for all
    if (others.length > 0) throw new ServerError(ErrorCodeOperationFailed, SEVERAL_CONTACTS);
    return { result: { id, ...card } };
  },
  'Contacts.getCertificate'(call, { id, email }) {
    // A contact without certificates and an address without a match end in the same error. Case
    // doesn't matter in the address.
    const cert = certificateFor(call.item(contactKind, id).certificates ?? [], email);
    if (!cert) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
    return { cert };
  },
  'Contacts.create': (call, params) => create(call, params.contacts),
  'Contacts.set': (call, params) => set(call, params.contacts),
  'Contacts.remove': remove,
  'Contacts.copy': copy,
  'Contacts.move': move,
};

export const contactState: StateSetters = {
  /** Adds so many made-up people to the user's default folder, without a change notice. */
  contacts(count: number, { account, services }) {
    const folder = account.mailbox.find('FSubDefault', 'FContact');
    // The folder's size is part of the text, so a second call after people were added passes a
    // different one.
    if (folder) addContacts(folder, madeUpContacts(count, `${folder.id} ${folder.items.size}`), services.world);
  },
};

/**
 * Keyed by the picture object, so each is hashed once and forgotten along with its picture. A
 * photo must therefore be replaced by a new object; changing its content in place would leave the
 * old tag.
 */
const photoTags = new WeakMap<Picture, string>();

/**
 * The address contains the contact's id, so it changes with a move; its last part distinguishes a new photo from a
 * cached one.
 */
function photoOf(contact: StoredContact): Contact['photo'] {
  const { photo } = contact;
  // Clients get empty texts rather than a missing photo.
  if (!photo) return { id: '', url: '' };
  const tag = photoTags.get(photo) ?? createHash('sha1').update(photo.content).digest('hex').slice(0, 12);
  photoTags.set(photo, tag);
  const id = idOf(contact);
  return { id, url: `/webmail/api/download/photo/${idPath(id)}/${tag}` };
}

/** A written photo names an upload, or a contact whose photo is copied; an empty one removes the photo. */
function findPhoto(call: Call, id: string | undefined, folder: Folder): Picture | undefined {
  if (!id) return undefined;
  // The prefix tells a stored contact from an upload. A contact that has no photo fails below just
  // like an unknown upload.
  const photo = id.startsWith('tavrostorage:') ? call.item(contactKind, id).photo : findUpload(call, id, folder);
  if (!photo) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  return photo;
}

/** An upload that names its mailbox is on that mailbox's server, where the contacts of others can't use it. */
function findUpload({ session, world }: Call, id: string, { mailbox }: Folder): Picture | undefined {
  const upload = session.uploads.get(id);
  const meant = upload?.targetUser ? world.account(upload.targetUser) : undefined;
  // Returning nothing makes findPhoto report that the item doesn't exist. The rule holds only if
  // the folder's mailbox belongs to an account that the server knows.
  if (meant && meant.mailbox !== mailbox && world.account(mailbox.user)) return undefined;
  // The limit itself still fits: 262144 bytes pass, one more is refused.
  if (upload && upload.content.length > LARGEST_PHOTO) {
    const text = 'Unable to set the contact photo. The photo exceeds the %1 limit.';
    throw new ServerError(ErrorCodeOperationFailed, text, '256 kB');
  }
  return upload;
}
