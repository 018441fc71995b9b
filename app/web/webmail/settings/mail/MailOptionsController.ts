/*
 * Carries the email options between the stored settings and the form of the page. Loading fetches
 * the settings that the current look needs and fills the form, with defaults where nothing is
 * stored. Saving collects the changed fields as settings, writes them and then either asks for a
 * reload or announces the new values to the rest of the client. `save` also notes whether the
 * signature was part of it, which `onAfterSave` relies on, so the two must run in that order.
 */
import { environment } from '../../../ui/environment.ts';
import type { Filling } from '../../../ui/fields/Form.ts';
import { changeDistributor } from '../../api/api.ts';
import { isVisible } from '../../common/html/strings/isVisible.ts';
import { DEFAULT_FONT_SIZE } from '../../common/richtext/defaultFont.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../../frame/start/saveSettings.ts';
import type { SettingValues } from '../../frame/start/settingValues.ts';
import { tr } from '../../locale/translate.ts';
import { MailFromStore } from '../../mail/public.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { bareAddress, DEFAULT_DELAY, MailOptions } from './MailOptions.ts';

type Key = keyof SettingValues;

const SIGNATURE = 'webmail.mailSignature';
const DELAY = 'webmail.mailMarkAsReadDelay';

type Fields = MailOptions['form']['fields'];
/** `load` and `#changedSettings` translate these between the page and the settings. */
type TranslatedField = 'signature' | 'markAsReadRb' | 'markAsReadDelay';
/**
 * The union of the setting names whose values fit `Value`: a name that does not fit becomes
 * `never` and drops out. Through it, `PLAIN_KEYS` fails to compile if a field is paired with a
 * setting of another type.
 */
type KeyFor<Value> = { [K in Key]: SettingValues[K] extends Value ? K : never }[Key];

/** The settings of all other fields, which are filled and stored by this table. */
const PLAIN_KEYS = {
  markAsRead: 'webmail.mailMarkAsRead',
  showFirstMail: 'webmail.selectFirstEmail',
  showMailListBody: 'webmail.showMailListBody',
  mailImgAllowRemote: 'webmail.mailImgAllowRemote',
  mailHdrFrom: 'userDetails.preferredAddress',
  mailHdrReplyTo: 'userDetails.replyToAddress',
  emailPreviewPlace: 'webmail.emailPreviewPlace',
  defaultConfirmReeading: 'webmail.readReceipt',
  defaultConfirmDelivery: 'webmail.deliveryReceipt',
  defaultFontFamily: 'webmail.defaultFontFamily',
  defaultFontSize: 'webmail.defaultFontSize',
  pageSize: 'webmail.pageSize',
} as const satisfies { [Name in Exclude<keyof Fields, TranslatedField>]: KeyFor<ReturnType<Fields[Name]['getValue']>> };

/** What the page shows while nothing is stored. */
const DEFAULTS: Filling<Fields> = {
  showMailListBody: true,
  defaultFontFamily: '',
  defaultFontSize: DEFAULT_FONT_SIZE,
};

/**
 * Their fields are hidden in the older look, so `load` does not request these settings there.
 */
const NEWER_LOOK_ONLY: readonly Key[] = [
  PLAIN_KEYS.showMailListBody,
  PLAIN_KEYS.defaultFontFamily,
  PLAIN_KEYS.defaultFontSize,
];

/** What the client reads only when it starts. */
const READ_AT_START: Record<typeof environment.look, readonly Key[]> = {
  older: [PLAIN_KEYS.emailPreviewPlace],
  newer: [PLAIN_KEYS.emailPreviewPlace, PLAIN_KEYS.showMailListBody, PLAIN_KEYS.defaultFontSize, PLAIN_KEYS.pageSize],
};

/** Reads and writes the options of the page "Email". Only what was changed is written. */
export class MailOptionsController extends AbstractSettingsController<MailOptions> {
  /**
   * Set anew by each `save`, also back to false, so it speaks of the latest save only.
   */
  #hasSavedSignature = false;

  constructor() {
    super(new MailOptions());
  }

  /**
   * Does more than check: an edited address is first replaced by its bare form, so that a name
   * typed with it is not stored. An empty or invalid text yields no address and stays as typed,
   * for the validators to judge.
   */
  override isValid(): boolean {
    const { mailHdrFrom, mailHdrReplyTo } = this.viewport.form.fields;
    for (const field of [mailHdrFrom, mailHdrReplyTo]) {
      const address = field.isDirty() ? bareAddress(field.getValue()) : undefined;
      if (address) field.setValue(address);
    }
    return super.isValid();
  }

  protected override async load(signal: AbortSignal): Promise<boolean> {
    const keys: Key[] = [SIGNATURE, DELAY, ...Object.values(PLAIN_KEYS)];
    const wanted = keys.filter((key) => environment.look === 'newer' || !NEWER_LOOK_ONLY.includes(key));
    // The signal is looked at after the wait, so that a load aborted in the meantime does not fill
    // the form.
    if (!(await loadSettings(wanted)) || signal.aborted) return false;
    // One stored number fills two fields. 0 selects "immediately" and leaves 3000 in the delay
    // field, 5000 selects the delay and shows 5 seconds, and a missing or negative number selects
    // the delay with the default of 3000.
    const delay = settings.get(DELAY);
    this.viewport.form.load({
      ...plainValues(),
      signature: settings.get(SIGNATURE),
      markAsReadRb: delay === 0 ? 0 : 1,
      markAsReadDelay: delay && delay > 0 ? delay : DEFAULT_DELAY,
    });
    return true;
  }

  /**
   * `#changedSettings` reads the list of uploaded pictures, which is complete only when these
   * uploads have ended.
   */
  protected override pendingWork(): Promise<unknown> | undefined {
    return this.viewport.form.fields.signature.pendingUploads;
  }

  protected override async save(): Promise<SaveResult> {
    const values = this.#changedSettings();
    this.#hasSavedSignature = SIGNATURE in values;
    if (Object.keys(values).length === 0) return 'unchanged';
    const isSaved = await saveSettings(values);
    // Settings that are read at the start take effect by the reload, so nothing is announced in
    // that case. The page size shows the difference: in the newer look it leads to a reload, in
    // the older one to an event.
    if (isSaved && READ_AT_START[environment.look].some((key) => key in values)) return 'needsReload';
    this.#announce(values); // also after a failure, when a part of it may have been stored
    return isSaved ? 'saved' : 'failed';
  }

  /** The pictures have their lasting addresses now. */
  protected override onAfterSave(): void {
    const { signature } = this.viewport.form.fields;
    const stored = settings.get(SIGNATURE) ?? '';
    // Text that was edited again since the save must not be overwritten, and equal text needs no
    // replacing. Setting the value also makes the editor forget its uploads.
    if (!this.#hasSavedSignature || signature.isDirty() || signature.getValue() === stored) return;
    signature.setValue(stored, { initial: true });
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Email settings saved', 'settings'));
  }

  #changedSettings(): Partial<SettingValues> {
    const { allValues, changes, fields } = this.viewport.form;
    const keys: Readonly<Record<string, Key | undefined>> = PLAIN_KEYS;
    // Fields without an entry in the table yield an empty list and drop out. These are the
    // translated ones, handled below.
    const values: Partial<SettingValues> = Object.fromEntries(
      Object.entries(changes).flatMap(([name, value]) => (keys[name] ? [[keys[name], value]] : [])),
    );
    // Both fields share one setting, so a change of either needs the current value of both, hence
    // `allValues`. "Immediately" gives 0 whatever the delay says; otherwise a choice of 5 seconds
    // gives 5000.
    if ('markAsReadRb' in changes || 'markAsReadDelay' in changes) {
      values[DELAY] = allValues.markAsReadRb === 0 ? 0 : allValues.markAsReadDelay;
    }
    if ('signature' in changes) {
      const { storableValue, uploadedImages } = fields.signature;
      // The picture list is sent whole and only together with the signature. Entries of the
      // settings still marked as new are left out, and the editor's own uploads are appended.
      const storedImages = settings.get('mailSignatureImages')?.filter(({ isNew }) => !isNew) ?? [];
      values[SIGNATURE] = isVisible(storableValue) ? storableValue : '';
      values.mailSignatureImages = [...storedImages, ...uploadedImages];
    }
    return values;
  }

  /** Announces the new values to the parts of the client that have copied them. */
  #announce(values: Partial<SettingValues>): void {
    // The events take their values from the settings, not from what was sent, because a save may
    // have failed in part. If 100 was sent but the settings still hold 50, no change of the page
    // size is fired.
    const pageSize = settings.get(PLAIN_KEYS.pageSize);
    if (PLAIN_KEYS.mailHdrFrom in values || PLAIN_KEYS.mailHdrReplyTo in values)
      MailFromStore.getInstance().resetData();
    if (pageSize && pageSize === values[PLAIN_KEYS.pageSize]) changeDistributor.firePageSizeChanged(pageSize);
    if (PLAIN_KEYS.showFirstMail in values) {
      changeDistributor.fireShowFirstMailChanged(Boolean(settings.get(PLAIN_KEYS.showFirstMail)));
    }
  }
}

/**
 * Only null and the empty string give way to a default. A stored `false` stays, so a list preview
 * that was switched off is not switched on again by its default of true.
 */
function plainValues(): Filling<Fields> {
  const defaults = new Map(Object.entries(DEFAULTS));
  const shown = Object.entries(PLAIN_KEYS).map(([name, key]) => {
    const stored = settings.get(key);
    return [name, stored === null || stored === '' ? defaults.get(name) : stored];
  });
  return Object.fromEntries(shown);
}
