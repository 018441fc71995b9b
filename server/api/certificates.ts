/*
 * Manages the personal certificate store of a user: making, opening and resetting it, changing its
 * passphrase, and moving certificates in and out. The store belongs to the account, while each
 * session has its own access to it, with a status and a flag for editing. Listing needs the status
 * "Opened"; removing, importing, exporting and changing the passphrase need the flag, so a client
 * has to open the store for editing first. Both gates, openedStore and editedStore, get the access
 * from accessOf, which makes it when a session first asks.
 */
import {
  ErrorCodeNoSuchEntity,
  ErrorCodeNotPermitted,
  ErrorCodeOperationFailed,
} from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { CertificateStore } from '../data/certificates.ts';
import { readCertificateFile, writeCertificateFile } from '../files/certificateFile.ts';
import type { ServerMessage } from '../messages.ts';
import type { StateSetters } from '../side/command.ts';
import type { Account } from '../world/account.ts';
import type { Call, Methods } from './call.ts';
import { accessOf, certificatesOf, type StoreAccess, type StoreStatus, storeStatusOf } from './certificateStore.ts';
import { ServerError } from './errors.ts';

const failed = (message: ServerMessage) => new ServerError(ErrorCodeOperationFailed, message);
/**
 * Also the answer when an old login password is offered for a store that has a passphrase of its
 * own.
 */
const wrongPassword = () =>
  failed("Unable to access the personal certificate store because the passphrase doesn't match.");

export const certificates: Methods = {
  'Certificates.getStatus': ({ session }) => ({ status: storeStatusOf(session) }),

  'Certificates.init'(call, { password, isLoginPassword }) {
    const { account } = call;
    // Another store would replace this one along with its certificates, so a reset has to come
    // first.
    if (certificatesOf(account).store) {
      throw new ServerError(ErrorCodeNotPermitted, 'Your personal certificate store exists already.');
    }
    // The flag claims that both passwords are the same, and openWithOld relies on it later.
    if (isLoginPassword && password !== account.data.password) {
      throw failed("Unable to initialize your personal certificate store. The login password doesn't match.");
    }
    const store = { password, isLoginPassword, certificates: [] };
    // Has to come before the opening, which finds the store through the account and would throw
    // without it.
    certificatesOf(account).store = store;
    // The store has both values already; this call is needed for the setting that tells clients
    // which kind of password it is.
    protect(account, store, password, isLoginPassword);
    return open(call, password, true);
  },

  'Certificates.open': (call, { password }) => open(call, password, false),
  'Certificates.openEdit': (call, { password }) => open(call, password, true),
  'Certificates.openWithOldLoginPassword': (call, { oldPassword }) => openWithOld(call, oldPassword, false),
  'Certificates.openEditWithOldLoginPassword': (call, { oldPassword }) => openWithOld(call, oldPassword, true),

  'Certificates.close'({ session }) {
    const access = accessOf(session);
    // Ends editing too, as editedStore looks at the flag alone. The store and the access of other
    // sessions stay as they are.
    if (access) Object.assign(access, { status: 'Closed', isEditing: false });
    return {};
  },

  'Certificates.closeEdit'({ session }) {
    const access = accessOf(session);
    // The status remains, so the certificates can still be listed.
    if (access) access.isEditing = false;
    return {};
  },

  'Certificates.reset'({ account }, { loginPassword }) {
    if (loginPassword !== account.data.password) throw failed("The password doesn't match the current login password.");
    // The certificates go with the store, and all sessions of the user report "Uninitialized" from
    // now on. A store made later is a new object, which accessOf shows as closed to the sessions
    // that knew this one.
    certificatesOf(account).store = undefined;
    return {};
  },

  'Certificates.changePassword'(call, { oldPassword, newPassword, isLoginPassword }) {
    const { account } = call;
    const store = editedStore(call);
    if (isLoginPassword && newPassword !== account.data.password) {
      throw failed(
        "Unable to change the passphrase of the personal certificate store because the new passphrase doesn't match the current login password.",
      );
    }
    // In a session with an opened store under the login password, the current login password
    // passes here as well as the stored one.
    if (!isLoginPassword && !isStorePassword(call, oldPassword)) {
      throw failed(
        "Unable to change the passphrase of your personal certificate store because the current passphrase doesn't match.",
      );
    }
    protect(account, store, newPassword, isLoginPassword);
    return {};
  },

  'Certificates.get': (call) => ({ certificates: openedStore(call).certificates }),

  'Certificates.remove'(call, { id }) {
    const store = editedStore(call);
    // An unknown id throws in certificateIn. Otherwise indexOf would give -1, and splice would
    // take away the last certificate.
    store.certificates.splice(store.certificates.indexOf(certificateIn(store, id)), 1);
    return {};
  },

  'Certificates.exportPKCS12'(call, { id, newPassword }) {
    // Changes nothing in the store, but asks for editing access all the same.
    const certificate = certificateIn(editedStore(call), id);
    // A certificate without an address, or with an empty one, becomes "certificate.p12".
    const name = `${certificate.subject?.emailAddresses?.[0] || 'certificate'}.p12`;
    const content = writeCertificateFile(certificate, newPassword);
    // The session keeps the file, and the id that it gives leads to the download. The name is
    // encoded in the URL because it comes from the certificate.
    const file = call.session.keep({ name, contentType: 'application/x-pkcs12', content });
    const url = `/webmail/api/download/tmp/${file.id}/${encodeURIComponent(name)}`;
    return { fileDownload: { url, name, length: content.length } };
  },

  'Certificates.importPKCS12'(call, { fileId, password }) {
    const store = editedStore(call);
    const upload = call.session.uploads.get(fileId);
    if (!upload) throw new ServerError(ErrorCodeNoSuchEntity, 'The upload has expired. Please choose the file again.');
    // Gives either the certificate or one of two words for what went wrong; both have to be ruled
    // out before the result is used.
    const found = readCertificateFile(upload.content, password);
    const refusal = 'Unable to import the certificate into your personal certificate store.';
    if (found === 'invalid') throw failed(`${refusal} The selected file is not a valid .p12 or .pfx file.`);
    if (found === 'wrongPassphrase') throw failed(`${refusal} The passphrase doesn't match.`);
    // Keeps ids unique in a store, since certificateIn takes the first match.
    if (store.certificates.some(({ id }) => id === found.id)) {
      throw failed(`${refusal} This certificate is already in your store.`);
    }
    store.certificates.push(found);
    return {};
  },
};

export const certificateState: StateSetters = {
  /** Holds for the user's present sessions. */
  certStoreStatus(status: StoreStatus, { account, services }) {
    const held = certificatesOf(account);
    // Any other status needs a store, so a missing one is made under the login password. An
    // existing one keeps its passphrase and certificates.
    if (status === 'Uninitialized') held.store = undefined;
    else held.store ??= { password: account.data.password, isLoginPassword: true, certificates: [] };
    // Without a store accessOf gives nothing, and the loop has no effect. Otherwise it makes the
    // access of sessions that haven't asked yet, so that the new status replaces the one from
    // their sign-in.
    for (const session of services.world.sessions.of(account)) {
      const access = accessOf(session);
      if (access) Object.assign(access, { status, isEditing: false });
    }
  },
};

/**
 * The gate for reading. No store, a closed one and one that failed to open all give the same
 * error.
 */
export function openedStore({ session }: Call): CertificateStore {
  const access = accessOf(session);
  if (access?.status !== 'Opened') throw notOpened();
  return access.store;
}

/**
 * The gate for changes. The flag is enough, because whatever sets it also sets the status to
 * "Opened".
 */
function editedStore({ account, session }: Call): CertificateStore {
  const access = accessOf(session);
  if (access?.isEditing) return access.store;
  const text = 'The personal certificate store of user %1 is not opened for editing.';
  throw new ServerError(ErrorCodeNotPermitted, text, account.loginName);
}

function certificateIn(store: CertificateStore, id: string): ApiRecord<'Certificate'> {
  const certificate = store.certificates.find((one) => one.id === id);
  if (!certificate) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  return certificate;
}

function open(call: Call, password: string, forEditing: boolean): object {
  const access = existingAccess(call);
  // After "FailedToOpen" even the right password is refused here; openWithOld leads out of that
  // status.
  if (access.status === 'FailedToOpen' || !isStorePassword(call, password)) throw wrongPassword();
  access.status = 'Opened';
  // A plain opening doesn't end editing that was allowed before.
  access.isEditing ||= forEditing;
  return {};
}

/** From now on the present login password protects the store. */
function openWithOld(call: Call, oldPassword: string, forEditing: boolean): object {
  const access = existingAccess(call);
  if (!access.store.isLoginPassword || oldPassword !== access.store.password) throw wrongPassword();
  // If the store is still under "one" and the login password is now "two", giving "one" opens it
  // and puts it under "two". Next time "one" no longer fits.
  access.store.password = call.account.data.password;
  access.status = 'Opened';
  access.isEditing ||= forEditing;
  return {};
}

/** In a session that has the store open, "the login password" is also one that was set a moment ago. */
function isStorePassword(call: Call, password: string): boolean {
  const { status, store } = existingAccess(call);
  if (password === store.password) return true;
  // With "one" in the store and "two" as the present login password, an opened session may give
  // either, a closed one only "one".
  return status === 'Opened' && store.isLoginPassword && password === call.account.data.password;
}

/**
 * For steps that need a store but not an open one.
 */
function existingAccess({ session }: Call): StoreAccess {
  const access = accessOf(session);
  if (!access) throw notOpened();
  return access;
}

/** Clients can't write the setting for the kind of password that protects the store. */
function protect({ data }: Account, store: CertificateStore, password: string, isLoginPassword: boolean): void {
  Object.assign(store, { password, isLoginPassword });
  const { webmail } = data.settings;
  // Object() turns a missing value into an empty object, and the other settings beside this one
  // are kept.
  webmail.smime = { ...Object(webmail.smime), usedLoginPassword: isLoginPassword };
}

const notOpened = () => new ServerError(ErrorCodeNotPermitted, 'Your personal certificate store is not opened.');
