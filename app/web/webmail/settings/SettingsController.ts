import { Controller } from '../../ui/Controller.ts';
import { reportFault } from '../../ui/faults.ts';
import { query } from '../../ui/query.ts';
import type { Off } from '../../ui/Source.ts';
import { Controllers } from '../frame/application/Controllers.ts';
import { places } from '../frame/application/Locations.ts';
import type { ApplicationServices, ModuleEntry, ModulePart } from '../frame/application/ModuleDefinition.ts';
import { ModuleLoader } from '../frame/application/ModuleLoader.ts';
import { msg } from '../frame/application/Msg.ts';
import { ostrelApi } from '../frame/application/OstrelApi.ts';
import { settingsPages } from '../frame/application/settingsPages.ts';
import { switchLook, switchMode } from '../frame/application/themeChoice.ts';
import type { LocationParts } from '../frame/navigation/Locator.ts';
import { appUnloadHandler, locator } from '../frame/navigation/navigation.ts';
import { narrow } from '../frame/shell/narrow/narrow.ts';
import { appInterface } from '../frame/start/AppInterface.ts';
import { settings } from '../frame/start/SettingsManager.ts';
import { tr } from '../locale/translate.ts';
import { AbstractSettingsController } from './AbstractSettingsController.ts';
import type { PageLoader } from './pages.ts';
import type { Settings } from './Settings.ts';

const MODULE = places.SETTINGS_MODULE;
/** The question has closed by then. Milliseconds. */
const CLOSE_DELAY = 300;

/** Shows the page in the address, and asks before a changed one is left. */
export class SettingsController extends Controller implements ModulePart {
  declare viewport: Settings;

  #pages: ModuleLoader | undefined;
  /** The page that the address names. While its code loads, the page before is still the active one. */
  #wanted: string | undefined;
  #stopWatchingUnload: Off | undefined;
  /** The browser's Back works while the question is open, and must not queue a second one. */
  #isAsking = false;
  /** On a narrow screen the page has the place of the menu. */
  #showsPage = false;

  /** The page on screen. */
  get activeController(): AbstractSettingsController | undefined {
    const page = this.#pages?.controllerOf(this.#pages.activeModule);
    return page instanceof AbstractSettingsController && page.isShown ? page : undefined;
  }

  /** The menu's name for the page on screen, for the title row of a narrow screen. */
  get pageTitle(): string {
    return this.viewport.menu.getEntry(this.#wanted)?.text ?? '';
  }

  init(): void {
    this.own(locator.addListener(`/${MODULE}`, (_rest, _mask, parts) => this.#follow(parts)));
    this.control({
      'webmailbutton#settingsSaveBtn': { click: () => this.activeController?.onSaveClick() },
    });
  }

  onLaunch(application: ApplicationServices): void {
    const { failedPage, menu, optionsPanel, switchModeButton, useOldWebmail } = this.viewport;
    const entries = menu.entries.flatMap(({ itemId, load }) => (load ? [asModule(itemId, load)] : []));
    this.#pages = new ModuleLoader(entries, {
      application,
      controllers: new Controllers(),
      namespace: MODULE,
      area: () => optionsPanel,
      activateModule: (id) => {
        optionsPanel.setActive(id);
        this.#showScreen(this.#showsPage);
      },
    });
    this.listen(menu, 'select', (_, pageId) => this.#choose(pageId));
    this.listen(failedPage, 'retry', () => this.#choose(this.#wanted ?? settingsPages.DEFAULT_SETTINGS));
    this.listen(switchModeButton, 'click', () => void this.#switchMode());
    this.listen(useOldWebmail, 'change', (_, isOld) => void this.#switchLook(isOld));
    this.#showMode();
    const showAssistant = () =>
      menu.showEntry(settingsPages.SETTINGS_OSTREL_AI, ostrelApi.isOstrelProvisionedForUser());
    showAssistant();
    this.listen(ostrelApi, 'change', showAssistant);
    this.listen(narrow, 'change', () => this.#showScreen(this.#showsPage || this.#hasChanges));
  }

  activate(): void {
    this.#stopWatchingUnload ??= appUnloadHandler.addListener(this);
    this.#showScreen(false);
  }

  deactivate(): void {
    this.#stopWatchingUnload?.();
    this.#stopWatchingUnload = undefined;
    this.#wanted = undefined;
    this.viewport.optionsPanel.unmask();
    this.activeController?.deactivate();
  }

  // --- narrow screens

  /** The menu shows at once, whatever becomes of the page's changes. */
  backToMenu(): void {
    if (this.#hasChanges) this.#askAboutChanges(() => undefined);
    this.#showScreen(false);
  }

  get #hasChanges(): boolean {
    return this.activeController?.hasUnsentChanges ?? false;
  }

  #showScreen(showsPage: boolean): void {
    this.#showsPage = showsPage;
    const { optionsPanel } = this.viewport;
    this.viewport.showOnly(narrow.isOn ? (showsPage ? 'page' : 'menu') : undefined);
    const back = { itemId: 'mobileSettingsBack', text: tr('Back', 'common'), run: () => this.backToMenu() };
    const run = () => this.activeController?.onSaveClick();
    const canSave = query('#settingsSaveBtn', optionsPanel.active ?? optionsPanel) !== undefined;
    const action = canSave ? { itemId: 'mobileSettingsSaveBtn', text: tr('Save', 'common'), run } : undefined;
    narrow.show(MODULE, showsPage ? { kind: 'titled', back, title: this.pageTitle, action } : { kind: 'list' });
  }

  // --- the ways out

  onBeforeLocatorGo(target: LocationParts, isFromAddress = false): boolean {
    const page = this.activeController;
    if (page && target.module === MODULE && this.#pageFor(target.action) === this.#wanted) return false;
    // a link must not log the user out, as the navigation would that is repeated after the question
    if (locator.getLocation()[0] === places.EXTERNAL_MODULE) return false;
    if (!page) return true;
    if (!page.onBeforeSave(target)) return false;
    if (!page.hasUnsentChanges) return true;
    // The refused place still stands in the history, just before this one. On a narrow screen it may have been replaced.
    const isBehind = isFromAddress && !narrow.isOn;
    this.#askAboutChanges(() => (isBehind ? history.back() : locator.go(target)));
    return false;
  }

  onBeforeUnload(): boolean {
    const page = this.activeController;
    return !page?.hasUnsentChanges && !page?.isSaving;
  }

  onClose(): boolean {
    if (!this.activeController?.hasUnsentChanges) return true;
    this.#askAboutChanges(
      () => this.after(CLOSE_DELAY, () => window.close()),
      () => appInterface.closeCanceled(),
    );
    return false;
  }

  #askAboutChanges(goOn: () => void, stay?: () => void): void {
    const page = this.activeController;
    if (!page || (this.#isAsking && msg().isOpen)) return;
    this.#isAsking = true;
    msg().show({
      title: tr('Unsaved changes', 'settings'),
      msg: tr('There are unsaved changes.', 'settings'),
      icon: 'question',
      buttons: 'YESNO',
      buttonText: { yes: tr('Save', 'common'), no: tr('Discard', 'settings') },
      defaultButton: 'yes',
      fn: (answer) => {
        this.#isAsking = false;
        if (answer === 'yes') void page.startSave(goOn);
        else if (answer !== 'no') stay?.();
        if (answer !== 'no') return;
        page.discardChanges();
        goOn();
      },
    });
  }

  // --- pages

  #pageFor(action: string | undefined): string {
    const id = action || (narrow.isOn ? settingsPages.SETTINGS_CHAT : '');
    return this.#pages?.has(id) ? id : settingsPages.DEFAULT_SETTINGS;
  }

  /** Returns the guard at once, even if the page's code is still being loaded. */
  #follow({ action, module }: LocationParts): unknown {
    if (module !== MODULE || !this.#pages) return undefined;
    const id = this.#pageFor(action);
    if (action && action !== id) locator.set({ module, action: id }, true);
    this.#wanted = id;
    this.viewport.menu.selectMenuItem(id);
    // "Settings" leads to the default page, and shows the menu; a command that names another page shows that one
    this.#showScreen(this.#showsPage || (action === id && id !== settingsPages.DEFAULT_SETTINGS));
    this.viewport.optionsPanel.unmask();
    if (this.#pages.isReady(id)) this.#show(id);
    else void this.#loadAndShow(this.#pages, id);
    return (target: LocationParts, isFromAddress: boolean) => this.onBeforeLocatorGo(target, isFromAddress);
  }

  async #loadAndShow(pages: ModuleLoader, id: string): Promise<void> {
    const { optionsPanel } = this.viewport;
    optionsPanel.mask(tr('Loading…', 'common'));
    const hasCode = await pages.load(id).then(
      () => true,
      () => false,
    );
    if (this.#wanted !== id) return;
    optionsPanel.unmask();
    if (hasCode) this.#show(id);
    else this.#fail(tr('Please check your Internet connection, then try again or reload the page.', 'common'));
  }

  #show(id: string): void {
    try {
      // forced after a visit of another module, because the loader still has the page as active
      this.#pages?.setActiveModule(id, !this.activeController);
    } catch (error) {
      reportFault(error);
      this.#fail(tr('An unexpected error occurred in %1.', 'common', { t_args: ['Quorvel Client'] }));
    }
  }

  /** Says in the page's place why it can't be shown, and offers another try. */
  #fail(reason: string): void {
    const { failedPage, optionsPanel } = this.viewport;
    this.activeController?.deactivate();
    const failure = tr('%1 could not be opened.', 'common', { t_args: [this.pageTitle] });
    failedPage.setLoadState('failed', `${failure} ${reason}`);
    optionsPanel.setActive(failedPage);
    this.#showScreen(this.#showsPage);
  }

  #choose(pageId: string): void {
    const page = narrow.isOn && !this.#showsPage && pageId === this.#wanted ? this.activeController : undefined;
    locator.go({ module: MODULE, action: pageId });
    // the menu has only covered it, and the visit begins anew where no input is lost with that
    if (page && !page.isSaving && !page.hasUnsentChanges) {
      page.deactivate();
      page.activate();
    }
    this.#showScreen(true);
  }

  // --- the two switches

  #showMode(): void {
    this.viewport.showMode(Boolean(settings.get('webmail.darkMode')));
  }

  async #switchMode(): Promise<void> {
    await switchMode();
    this.#showMode();
  }

  async #switchLook(isOld: boolean): Promise<void> {
    if (await switchLook(isOld ? 'older' : 'newer')) return;
    this.viewport.useOldWebmail.setValue(!isOld, { silent: true });
  }
}

function asModule(id: string, load: PageLoader): Pick<ModuleEntry, 'id' | 'load'> {
  return {
    id,
    async load() {
      const Page = await load();
      let page: AbstractSettingsController;
      return { module: { controller: () => (page = new Page()), view: () => page.viewport } };
    },
  };
}
