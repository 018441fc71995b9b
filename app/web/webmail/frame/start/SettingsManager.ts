import { reportFault } from '../../../ui/faults.ts';
import { attempt, Session } from '../../api/api.ts';
import { CallFailure } from '../../api/calls/CallFailure.ts';
import type * as api from '../../api/catalogue/types.ts';
import type { RegionalSettings } from '../../locale/LocalesProvider.ts';
import type { AppInterface } from './AppInterface.ts';
import { constants } from './constants.ts';
import type { SettingsOf, SettingValue, SettingValues } from './settingValues.ts';
import { displayForm, type SignatureImage, signatureImage, storedForm } from './signatureImages.ts';
import type { StartRecord } from './startRecord.ts';
import { isTree, MissingValues, merge, pick, setAt, type Tree, valueAt } from './tree.ts';

export interface SettingsStart {
  hooks: Pick<AppInterface, 'getInlineAttachmentPath' | 'settingsManagerSave'>;
  record?: StartRecord;
  /** The settings of the window that opened this one, as JSON. They come in place of the record's. */
  parentSettings?: string;
}

/** Exactly one of the two functions is called, once. */
export interface SettingsCallback<A extends unknown[] = unknown[]> {
  success?(...values: A): void;
  /**
   * Runs when the settings couldn't be read. Gets the errors and the call's options, through which the caller can stop
   * the general error display.
   */
  failure?(...reasons: unknown[]): void;
  scope?: unknown;
  /** A failed load isn't shown to the user. */
  quiet?: boolean;
}

const MAIL_SIGNATURE_KEY = 'webmail.mailSignature';
const MAIL_SIGNATURE_IMAGES_KEY = 'mailSignatureImages';

/**
 * The user's settings, one tree for the whole window:
 *
 *     settings.set('webmail.pageSize', 100);
 *     settings.save(['webmail.pageSize'], { success: () => …, failure: () => … });
 *
 * `get` gives the stored object itself: copy a record or list before changing it.
 */
export class SettingsManager {
  #tree: Tree = {};
  #hooks: SettingsStart['hooks'] = {
    getInlineAttachmentPath: (url) => url,
    settingsManagerSave: ({ defaultFn, args }) => Reflect.apply(defaultFn, undefined, args ?? []),
  };
  readonly #session: typeof Session;

  constructor(session: typeof Session) {
    this.#session = session;
  }

  start({ hooks, record, parentSettings }: SettingsStart): void {
    this.#hooks = hooks;
    this.#tree = {};
    if (parentSettings) this.#tree = JSON.parse(parentSettings);
    else if (record?.settings?.webmail) this.#take(record, record.settings.webmail);
  }

  /** The value at a key, or null. */
  get<K extends keyof SettingValues>(key: K): SettingValue<K>;
  get(key: string): unknown;
  get(key: string): unknown {
    return valueAt(this.#tree, key) ?? null;
  }

  /** Changes the tree only; `save` sends it to the server. An object replaces the whole branch. */
  set<K extends keyof SettingValues>(key: K, value: SettingValue<K>): void;
  set(key: string, value: unknown): void;
  set(key: string, value: unknown): void {
    setAt(this.#tree, key, value);
  }

  /** Fetches settings; `success` gets one value for each key. */
  load<const K extends readonly string[]>(keys: K, callback: SettingsCallback<SettingsOf<K>> = {}): void {
    // as many values as keys, in their order
    const values = () => keys.map((key) => this.get(key)) as SettingsOf<K>;
    answer(callback, values, (failure) => this.#load(groupsOf(keys), failure, callback.quiet));
  }

  /** Sends the present values of these keys to the server. */
  save(keys: readonly string[], callback: SettingsCallback<[settings: SettingsManager]> = {}): void {
    this.#hooks.settingsManagerSave({
      defaultFn: (keysToSave: readonly string[], host: typeof callback) =>
        answer(
          host,
          (): [SettingsManager] => [this],
          () => this.#save(groupsOf(keysToSave)),
        ),
      scope: this,
      args: [keys, callback],
    });
  }

  /** Whether chat is offered: the server has it and the user wants it. */
  isIMEnabled(): boolean {
    return this.get('webmail.im.enabled') === true && constants.IS_INSTANT_MESSAGING_ENABLED === true;
  }

  /** The whole tree, for the windows that this one opens. */
  toJSON(): object {
    return this.#tree;
  }

  #take(record: StartRecord, webmail: Tree): void {
    const { userDetails, outOfOffice, signatureImageList } = record;
    this.#tree = { webmail, userDetails: ownDetails(userDetails), ...(outOfOffice && { outOfOffice }) };
    // the constants hold the same record of the user; what can change has one place only
    delete userDetails?.preferredAddress;
    delete userDetails?.replyToAddress;
    this.#showSignature(this.#known(signatureImageList ?? [])); // a server may write null for none
  }

  async #load(groups: Groups, failure: (...reasons: unknown[]) => void, quiet = false): Promise<void> {
    const { webmail, outOfOffice, userDetails } = groups;
    const loadWebmail = async () => {
      const query = webmail.map((key) => key.split('.'));
      const { result } = await this.#session.getSettings({ query }, { failure, quiet });
      const hasSignature = webmail.includes(MAIL_SIGNATURE_KEY);
      const images = hasSignature && (await this.#session.getSignatureImageList({ quiet })).result.list;
      // together: a mail may be begun at any time, and a signature without its images would show none
      merge(this.#tree, result.settings);
      if (images) this.#showSignature(this.#known(images));
    };
    const loadOutOfOffice = async () => {
      const { result } = await this.#session.getOutOfOffice({ quiet });
      this.#tree.outOfOffice = result.settings;
    };
    const loadUserDetails = async () => {
      const { result } = await this.#session.whoAmI({ quiet });
      this.#tree.userDetails = ownDetails(result.userDetails);
    };
    await Promise.all([
      webmail.length > 0 && loadWebmail(),
      outOfOffice.length > 0 && loadOutOfOffice(),
      userDetails.length > 0 && loadUserDetails(),
    ]);
  }

  async #save({ webmail, outOfOffice, userDetails }: Groups): Promise<void> {
    const saveWebmail = async () => {
      const settings = pick(this.#tree, webmail);
      const hasSignature = webmail.includes(MAIL_SIGNATURE_KEY);
      if (hasSignature) await this.#addSignatureImages();
      if (valueAt(settings, MAIL_SIGNATURE_KEY) !== undefined) {
        setAt(settings, MAIL_SIGNATURE_KEY, storedForm(this.#signature, this.#images));
      }
      await this.#session.setSettings({ settings });
      if (hasSignature) await this.#removeSignatureImages();
    };
    const saveUserDetails = async () => {
      const details = pick(this.#tree, userDetails).userDetails;
      await this.#session.setUserInfo({ userDetails: isTree(details) ? details : {} });
    };
    // a failure is reported when no write is under way any more, so that the caller can read what the server holds
    const outcomes = await Promise.allSettled([
      webmail.length > 0 && saveWebmail(),
      outOfOffice.length > 0 && this.#session.setOutOfOffice({ settings: this.get('outOfOffice') ?? {} }),
      userDetails.length > 0 && saveUserDetails(),
    ]);
    for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
  }

  get #signature(): string {
    const signature: unknown = this.get(MAIL_SIGNATURE_KEY);
    return typeof signature === 'string' ? signature : '';
  }

  get #images(): SignatureImage[] {
    return this.get(MAIL_SIGNATURE_IMAGES_KEY) ?? [];
  }

  #known(list: readonly api.Image[]): SignatureImage[] {
    return list.map((image) => signatureImage(image, this.#hooks.getInlineAttachmentPath));
  }

  /** Makes the signature show these images, in whichever form it is. */
  #showSignature(images: SignatureImage[]): void {
    const signature = storedForm(this.#signature, this.#images);
    this.set(MAIL_SIGNATURE_IMAGES_KEY, images);
    if (signature) this.set(MAIL_SIGNATURE_KEY, displayForm(signature, images));
  }

  /** Gives the server the images that the user has put into the signature. */
  async #addSignatureImages(): Promise<void> {
    const ids = this.#images.filter(({ isNew, url }) => isNew && this.#signature.includes(url)).map(({ id }) => id);
    if (ids.length === 0) return;
    const { result } = await this.#session.addSignatureImage({ ids });
    let signature = this.#signature;
    const images = this.#images.map((image) => {
      const stored = result.result[ids.indexOf(image.id)];
      if (!stored) return image;
      const known = signatureImage(stored, this.#hooks.getInlineAttachmentPath);
      signature = signature.replaceAll(image.url, () => known.url);
      return known;
    });
    this.set(MAIL_SIGNATURE_IMAGES_KEY, images);
    this.set(MAIL_SIGNATURE_KEY, signature);
  }

  /** Only once the stored signature does without them. Those that stay behind go with a later save. */
  async #removeSignatureImages(): Promise<void> {
    const ids = this.#images.filter(({ isNew, url }) => !isNew && !this.#signature.includes(url)).map(({ id }) => id);
    if (ids.length === 0) return;
    const { refused } = await attempt(this.#session.removeSignatureImage({ ids }, { quiet: true }));
    const removed = ids.filter((_, index) => !refused.has(index));
    const kept = this.#images.filter(({ id }) => !removed.includes(id));
    this.set(MAIL_SIGNATURE_IMAGES_KEY, kept);
  }
}

/** The settings of this window. */
export const settings = new SettingsManager(Session);

export function regionalSettings(): RegionalSettings {
  return {
    langExtension: settings.get('webmail.langExtension'),
    dateFormat: settings.get('webmail.dateFormat'),
    timeFormat: settings.get('webmail.timeFormat'),
    firstWeekDay: settings.get('webmail.firstWeekDay'),
    timeZone: settings.get('webmail.timeZone'),
  };
}

/** Keys by the server's methods for them; other keys exist in the client only. */
interface Groups {
  webmail: string[];
  outOfOffice: string[];
  userDetails: string[];
}

function groupsOf(keys: readonly string[]): Groups {
  const groups: Groups = { webmail: [], outOfOffice: [], userDetails: [] };
  const names = ['webmail', 'outOfOffice', 'userDetails'] as const;
  for (const key of keys) {
    const name = names.find((prefix) => key.startsWith(prefix));
    if (name) groups[name].push(key);
  }
  return groups;
}

/** Runs the work and calls one function of the record: `failure` at the first fault, within the call that failed. */
async function answer<A extends unknown[]>(
  { success, failure, scope }: SettingsCallback<A>,
  values: () => A,
  work: (failure: (...reasons: unknown[]) => void) => Promise<void>,
): Promise<void> {
  let hasFailed = false;
  const fail = (...reasons: unknown[]) => {
    if (!hasFailed) failure?.apply(scope, reasons);
    hasFailed = true;
  };
  try {
    await work(fail);
  } catch (error) {
    if (!(error instanceof CallFailure || error instanceof MissingValues)) reportFault(error);
    return fail();
  }
  success?.apply(scope, values());
}

function ownDetails(details: api.UserInfo | undefined): Tree {
  return { preferredAddress: details?.preferredAddress, replyToAddress: details?.replyToAddress };
}
