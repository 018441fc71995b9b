import { Controller } from '../../ui/Controller.ts';
import { reportFault } from '../../ui/faults.ts';
import type { Form } from '../../ui/fields/Form.ts';
import type { ApplicationServices, ModulePart } from '../frame/application/ModuleDefinition.ts';
import type { LocationParts } from '../frame/navigation/Locator.ts';
import { locator } from '../frame/navigation/navigation.ts';
import { FormMsg } from '../frame/notices/FormMsg.ts';
import { statusNotifier } from '../frame/notices/status/StatusNotifier.ts';
import { AppActions } from '../frame/start/AppActions.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { constants } from '../frame/start/constants.ts';
import { tr } from '../locale/translate.ts';
import { Preloader } from './Preloader.ts';
import { SentValues } from './SentValues.ts';
import type { SettingsPanel } from './SettingsPanel.ts';

/**
 * `needsReload`: saved, but in use only after the client has been reloaded. `unchanged`: there was nothing to send.
 * `failed`: the error has been shown, and the input stays.
 */
export type SaveResult = 'saved' | 'needsReload' | 'unchanged' | 'failed';

/** Time to read that the settings were saved. Milliseconds. */
const RELOAD_TIMEOUT = 1000;

/**
 * A settings page. It says how its values are read and written; masks, the saving state, the form's baseline, a failed
 * load and the question about unsaved changes are looked after for it.
 *
 *     export class ChatController extends AbstractSettingsController<Chat> {
 *       constructor() {
 *         super(new Chat());
 *       }
 *       protected override async load(signal: AbortSignal) {
 *         if (!(await loadSettings(['webmail.im.enabled'])) || signal.aborted) return false;
 *         this.viewport.form.load({ enabled: settings.get('webmail.im.enabled') });
 *         return true;
 *       }
 *       protected override async save(): Promise<SaveResult> {
 *         return (await saveSettings({ 'webmail.im.enabled': this.viewport.form.allValues.enabled })) ? 'saved' : 'failed';
 *       }
 *     }
 */
export abstract class AbstractSettingsController<V extends SettingsPanel = SettingsPanel>
  extends Controller
  implements ModulePart
{
  viewport: V;

  readonly #preloader = this.own(new Preloader());
  /** Ends when the page is left. */
  #visit: AbortController | undefined;
  #isLoaded = false;
  /** A failed save may have been stored all the same. */
  #isOutdated = false;
  #saving: Promise<SaveResult> | undefined;
  #sent: SentValues | undefined;

  constructor(viewport: V) {
    super();
    this.viewport = viewport;
    this.listen(viewport as SettingsPanel, 'retry', () => void this.refresh());
  }

  /** For bindings by selector. */
  init(): void {}

  /** The view is in the page. */
  onLaunch(_application: ApplicationServices): void {}

  // --- what the settings module asks

  get isShown(): boolean {
    return this.#visit !== undefined;
  }

  get isSaving(): boolean {
    return this.#saving !== undefined;
  }

  /** Changes that leaving the page would lose. Those of a running save are on their way. */
  get hasUnsentChanges(): boolean {
    if (!this.#isLoaded || !this.isDirty()) return false;
    return !this.isSaving || (this.#sent?.haveChangedSince ?? false);
  }

  activate(): void {
    this.#visit = new AbortController();
    this.announce();
    // the input of a save that still runs, or that failed after the user had left
    if (this.isSaving || this.hasUnsentChanges) return;
    this.viewport.hideValues();
    void this.refresh();
  }

  deactivate(): void {
    this.#visit?.abort();
    this.#visit = undefined;
    this.#preloader.hide();
  }

  /** Asked before Save, and with the target before the page is left; false refuses. For settling an open editor. */
  onBeforeSave(_newLocation?: LocationParts): boolean {
    return true;
  }

  onSaveClick(): void {
    if (this.isSaving || !this.hasUnsentChanges || !this.onBeforeSave()) return;
    void this.startSave().then((result) => {
      if (result === 'saved' || result === 'needsReload') this.showSaveNotification();
    });
  }

  /** Validates and saves. `onSuccess` is the navigation that waits for it; it is dropped when the user has left. */
  async startSave(onSuccess?: () => void): Promise<SaveResult> {
    const visit = this.#visit;
    while (this.#saving) await this.#saving;
    this.#saving = this.#validateAndSave();
    const result = await this.#saving;
    this.#saving = undefined;
    this.#sent = undefined;
    this.#preloader.hide();
    if (result !== 'failed' && !visit?.signal.aborted) onSuccess?.();
    if (result === 'needsReload') this.reloadPage(this.viewport.itemId);
    return result;
  }

  /** A failed save may have been stored all the same, and the page may stay in use: then it is loaded anew. */
  discardChanges(): void {
    this.resetForm();
    if (this.#isOutdated) void this.refresh();
  }

  // --- what a page may replace

  isDirty(): boolean {
    return this.basicForm?.isDirty() ?? false;
  }

  /** Marks the fields that are wrong. */
  isValid(): boolean {
    return this.basicForm?.isValid() ?? true;
  }

  /** Shows the values that were last loaded or saved. */
  resetForm(): void {
    this.basicForm?.reset();
  }

  /** Its values go to the host with every save. */
  protected get basicForm(): Form | undefined {
    return this.viewport.form;
  }

  /**
   * Reads the page's values and shows them; false after a failure. The page can't be changed or saved until this has
   * succeeded. `signal` ends when the user leaves: a late answer must not be shown then.
   */
  protected load(_signal: AbortSignal): Promise<boolean> | boolean {
    return true;
  }

  /** What a save must wait for, such as uploads. */
  protected pendingWork(): Promise<unknown> | undefined {
    return undefined;
  }

  /** Reads the form before its first `await`: those values become the unchanged ones. */
  protected async save(): Promise<SaveResult> {
    return 'unchanged';
  }

  /** After a save that succeeded; the form has its new baseline. */
  protected onAfterSave(): void {}

  protected showSaveNotification(): void {
    statusNotifier.notify(tr('Settings saved', 'settings'));
  }

  protected showInvalidFieldWarning(): void {
    FormMsg.showInvalidFieldWarning(this.viewport.el);
  }

  /** Reports to the host that the page is shown. */
  protected announce(): void {
    appInterface.dispatch(AppActions.settingsPanelInitialized(this.viewport.aliases));
  }

  // --- what a page may use

  /** Loads the page anew, while it is shown. */
  protected async refresh(): Promise<void> {
    const signal = this.#visit?.signal;
    if (!signal) return;
    this.#isLoaded = false;
    this.viewport.setLoadState('loading');
    this.showPreloader(tr('Loading…', 'common'));
    const isLoaded = await outcomeOf(() => this.load(signal), false);
    if (signal.aborted) return;
    this.#preloader.hide();
    this.#isLoaded = isLoaded;
    this.#isOutdated = false;
    if (isLoaded) this.basicForm?.resetOriginalValue();
    this.viewport.setLoadState(isLoaded ? 'ready' : 'failed');
  }

  /** The delayed mask, for work besides `load` and `save`. */
  protected showPreloader(text: string): void {
    if (this.isShown) this.#preloader.show(text);
  }

  protected hidePreloader(): void {
    this.#preloader.hide();
  }

  /** Starts the client anew in a moment: at this page of the settings, unless the user has left them. */
  protected reloadPage(action?: string): void {
    this.after(RELOAD_TIMEOUT, () => {
      const parts = locator.getParts();
      locator.reloadPage(parts.module === constants.SETTINGS ? { module: parts.module, action } : parts);
    });
  }

  async #validateAndSave(): Promise<SaveResult> {
    if (!this.#isLoaded) return 'failed';
    this.showPreloader(tr('Saving…', 'common'));
    return outcomeOf(async () => {
      const pending = this.pendingWork();
      if (pending) await pending;
      return this.isValid() ? this.#send() : this.#refuseInvalid();
    }, 'failed');
  }

  #refuseInvalid(): SaveResult {
    this.viewport.revealInvalidField();
    this.showInvalidFieldWarning();
    return 'failed';
  }

  async #send(): Promise<SaveResult> {
    const form = this.basicForm;
    const sent = new SentValues(form);
    this.#sent = sent;
    if (form) appInterface.dispatch(AppActions.settingsSave(this.viewport.aliases, form.values));
    const result = await this.save();
    if (result === 'failed') this.#isOutdated = true;
    else {
      sent.markAsSaved();
      this.onAfterSave();
    }
    return result;
  }
}

/** A page's programming error must not leave its mask standing. */
async function outcomeOf<T>(work: () => Promise<T> | T, failed: T): Promise<T> {
  try {
    return await work();
  } catch (error) {
    reportFault(error);
    return failed;
  }
}
