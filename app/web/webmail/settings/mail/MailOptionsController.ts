import { environment } from '../../../ui/environment.ts';
import { changeDistributor } from '../../api/api.ts';
import { isVisible } from '../../common/html/strings/isVisible.ts';
import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { loadSettings, saveSettings } from '../../frame/start/saveSettings.ts';
import type { SettingValues } from '../../frame/start/settingValues.ts';
import { tr } from '../../locale/translate.ts';
import { MailFromStore } from '../../mail/public.ts';
import { AbstractSettingsController, type SaveResult } from '../AbstractSettingsController.ts';
import { bareAddress, DEFAULT_DELAY, DEFAULT_FONT_SIZE, MailOptions } from './MailOptions.ts';

type Key = keyof SettingValues;

const SIGNATURE = 'webmail.mailSignature';
const DELAY = 'webmail.mailMarkAsReadDelay';

/** The fields whose value is stored as it is. */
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
} as const satisfies Record<string, Key>;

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
  protected override readonly loadsOnce = environment.look === 'newer';
  #hasSavedSignature = false;

  constructor() {
    super(new MailOptions());
  }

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
    if (!(await loadSettings(wanted)) || signal.aborted) return false;
    const isOn = (key: Key) => Boolean(settings.get(key));
    const delay = settings.get(DELAY);
    this.viewport.form.load({
      signature: settings.get(SIGNATURE),
      markAsRead: isOn(PLAIN_KEYS.markAsRead),
      markAsReadRb: delay === 0 ? 0 : 1,
      markAsReadDelay: delay && delay > 0 ? delay : DEFAULT_DELAY,
      showFirstMail: isOn(PLAIN_KEYS.showFirstMail),
      showMailListBody: Boolean(settings.get(PLAIN_KEYS.showMailListBody) ?? true),
      mailImgAllowRemote: isOn(PLAIN_KEYS.mailImgAllowRemote),
      mailHdrFrom: settings.get(PLAIN_KEYS.mailHdrFrom),
      mailHdrReplyTo: settings.get(PLAIN_KEYS.mailHdrReplyTo),
      emailPreviewPlace: settings.get(PLAIN_KEYS.emailPreviewPlace),
      defaultConfirmReeading: isOn(PLAIN_KEYS.defaultConfirmReeading),
      defaultConfirmDelivery: isOn(PLAIN_KEYS.defaultConfirmDelivery),
      defaultFontFamily: settings.get(PLAIN_KEYS.defaultFontFamily) ?? '',
      defaultFontSize: settings.get(PLAIN_KEYS.defaultFontSize) || DEFAULT_FONT_SIZE,
      pageSize: settings.get(PLAIN_KEYS.pageSize),
    });
    return true;
  }

  /** The mail module has a link that switches this on. */
  protected override refill(): void {
    this.viewport.form.load({ showFirstMail: Boolean(settings.get(PLAIN_KEYS.showFirstMail)) });
  }

  protected override pendingWork(): Promise<unknown> | undefined {
    return this.viewport.form.fields.signature.pendingUploads;
  }

  protected override async save(): Promise<SaveResult> {
    const values = this.#changedSettings();
    this.#hasSavedSignature = SIGNATURE in values;
    if (Object.keys(values).length === 0) return 'unchanged';
    const isSaved = await saveSettings(values);
    if (isSaved && READ_AT_START[environment.look].some((key) => key in values)) return 'needsReload';
    this.#announce(values); // also after a failure, when a part of it may have been stored
    return isSaved ? 'saved' : 'failed';
  }

  /** The pictures have their lasting addresses now. */
  protected override onAfterSave(): void {
    const { signature } = this.viewport.form.fields;
    const stored = settings.get(SIGNATURE) ?? '';
    if (!this.#hasSavedSignature || signature.isDirty() || signature.getValue() === stored) return;
    signature.setValue(stored, { initial: true });
  }

  protected override showSaveNotification(): void {
    statusNotifier.notify(tr('Email settings saved', 'settings'));
  }

  #changedSettings(): Partial<SettingValues> {
    const { allValues, changes, fields } = this.viewport.form;
    const keys: Readonly<Record<string, Key | undefined>> = PLAIN_KEYS;
    const values: Partial<SettingValues> = Object.fromEntries(
      Object.entries(changes).flatMap(([name, value]) => (keys[name] ? [[keys[name], value]] : [])),
    );
    if ('markAsReadRb' in changes || 'markAsReadDelay' in changes) {
      values[DELAY] = allValues.markAsReadRb === 0 ? 0 : allValues.markAsReadDelay;
    }
    if ('signature' in changes) {
      const { storableValue, uploadedImages } = fields.signature;
      const storedImages = settings.get('mailSignatureImages')?.filter(({ isNew }) => !isNew) ?? [];
      values[SIGNATURE] = isVisible(storableValue) ? storableValue : '';
      values.mailSignatureImages = [...storedImages, ...uploadedImages];
    }
    return values;
  }

  /** Announces the new values to the parts of the client that have copied them. */
  #announce(values: Partial<SettingValues>): void {
    const pageSize = settings.get(PLAIN_KEYS.pageSize);
    if (PLAIN_KEYS.mailHdrFrom in values || PLAIN_KEYS.mailHdrReplyTo in values)
      MailFromStore.getInstance().resetData();
    if (pageSize && pageSize === values[PLAIN_KEYS.pageSize]) changeDistributor.firePageSizeChanged(pageSize);
    if (PLAIN_KEYS.showFirstMail in values) {
      changeDistributor.fireShowFirstMailChanged(Boolean(settings.get(PLAIN_KEYS.showFirstMail)));
    }
  }
}
