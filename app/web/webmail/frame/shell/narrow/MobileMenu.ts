/*
 * Draws the menu of a narrow window: the folders of the active module and, outside a group, the
 * pages and the global entries below them. show() first fits #folders to the active module, asks
 * for fresh totals and redraws; while it is open, the folder sections, the module buttons and the
 * bell cause further redraws. The title decides which of the two header buttons is visible.
 * Closing only hides the window, so the open group is still known the next time.
 */
import { bind } from '../../../../ui/bindings.ts';
import { Button } from '../../../../ui/buttons/Button.ts';
import type { Component } from '../../../../ui/Component.ts';
import { Container } from '../../../../ui/Container.ts';
import { environment } from '../../../../ui/environment.ts';
import { Window } from '../../../../ui/floating/Window.ts';
import { LazyPart } from '../../../../ui/LazyPart.ts';
import { query } from '../../../../ui/query.ts';
import { child, html, type Markup, nothing } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import { locations } from '../../application/Locations.ts';
import { locator } from '../../navigation/navigation.ts';
import type { FrameConfig } from '../FrameConfig.ts';
import { ModuleFrame } from '../ModuleFrame.ts';
import type { Viewport } from '../Viewport.ts';
import { FolderSections } from './FolderSections.ts';
import './MobileMenu.css';
import { menuRow, menuSection } from './menuRows.ts';

/** The entries of the user menu that lead elsewhere. */
const LEAVING = ['settings', 'outOfOffice', 'twoFASetup', 'microsoftAccount', 'logout'];

/**
 * Does in a narrow window the work of the folder column, the side navigation and the right half of the bar. It keeps no
 * data: each drawing reads the folder panel of the active module and the buttons of the modules.
 */
export class MobileMenu extends Window {
  static override readonly alias: string = 'mobilemenu';
  static override readonly cls: string = 'panel window mobileMenu';

  /** Holds the user's button while the window is narrow. */
  readonly profile = this.own(new Container({ itemId: 'profileMenuWrapper', cls: 'profileMenuWrapper' }));

  readonly #view: Viewport;
  readonly #config: FrameConfig;
  readonly #back = new Button({
    itemId: 'mobileMenuBack',
    cls: 'mobileMenuBack',
    text: tr('Back', 'common'),
    iconCls: 'back',
    isFlat: true,
    isCancel: true,
    run: () => this.#folders?.leaveGroup(),
  });
  readonly #close = new Button({
    itemId: 'mobileMenuClose',
    iconCls: 'closeIcon',
    tooltip: environment.texts.close,
    isFlat: true,
    isCancel: true,
    run: () => this.hide(),
  });
  /**
   * Undefined if the configuration has no createMenuBell. Otherwise its part is missing until it
   * has loaded, and #globals() leaves the row out.
   */
  readonly #bell: LazyPart<Component> | undefined;
  #folders: FolderSections | undefined;
  #moduleId = '';
  #showsAlerts = false;

  constructor(view: Viewport, config: FrameConfig) {
    super({ itemId: 'mobileMenuComponent', draggable: false, closeAction: 'hide' });
    this.#view = view;
    this.#config = config;
    this.header.tools.add(this.#back);
    this.header.tools.add(this.#close);
    this.#bell = this.#createBell();
    for (const { id } of config.modules) {
      const button = view.getModuleButton(id);
      if (!button) continue;
      // The rows under "Pages" take their count and their visibility from these buttons, so a
      // change of either needs a new drawing.
      for (const name of ['countchange', 'show', 'hide'] as const) this.listen(button, name, () => this.#redraw());
    }
    this.own(locator.addListener('', () => this.hide()));
    // These entries take the user to another place, so the whole menu goes. Choosing a colour,
    // below, closes the user menu alone.
    this.own(bind(LEAVING.map((id) => `#userMenu menuitem#${id}`).join(', '), 'click', () => this.hide()));
    this.own(bind('mobilemenu #changeColor', 'select', () => view.navigationBar.userMenu.menu?.hide()));
  }

  override show(): void {
    // To be read before #followModule(), which overwrites #moduleId with the active module.
    const isOtherModule = this.#view.modules.active?.itemId !== this.#moduleId;
    this.#followModule();
    // Not awaited: the menu opens at once with the totals it has, and the answer redraws it.
    void this.#folders?.refreshTotals();
    this.#redraw();
    super.show();
    // the row that led here may have been far down, and the module's folders are at the top
    if (isOtherModule) this.clearSavedScroll();
    // Needed only while the bell has not loaded; the redraw then adds its row to the open menu.
    if (!this.#bell?.part) this.#bell?.use(() => this.#redraw());
  }

  override focus(): void {
    // #redraw() shows exactly one of the two buttons, and the focus goes to that one.
    (this.#back.hidden ? this.#close : this.#back).focus();
  }

  protected override template() {
    // Also true for a module without folder sections, whose menu consists of the pages and the
    // global entries.
    const isAtTop = this.#folders?.groupTitle === undefined;
    return html`${this.#folders?.draw()}${isAtTop ? [this.#pages(), this.#globals()] : nothing}`;
  }

  #createBell(): LazyPart<Component> | undefined {
    const { createMenuBell } = this.#config;
    if (!createMenuBell) return undefined;
    const showAlerts = (showsAlerts: boolean) => {
      this.#showsAlerts = showsAlerts;
      this.#redraw();
    };
    const config = {
      containingComponent: this,
      onPopupShow: () => showAlerts(true),
      onPopupHide: () => showAlerts(false),
      onGotoPopupItem: () => this.hide(),
    };
    const bell = this.own(new LazyPart(async () => this.own(await createMenuBell(config))));
    // Loading starts with the menu's creation, so that the bell is likely to be there at the first
    // opening.
    bell.prefetch();
    return bell;
  }

  /** The menu stays in the group where it was left, as long as the module is the same. */
  #followModule(): void {
    const module = this.#view.modules.active;
    const moduleId = module?.itemId ?? '';
    // Without sections it goes on even for the same module, as the folder tree may not have been
    // there at the last opening.
    if (moduleId === this.#moduleId && this.#folders) return;
    this.#moduleId = moduleId;
    this.#folders?.destroy();
    // The search is confined to the active module's own panel, since other modules may have folder
    // trees, too. A module of another class gets no sections.
    const source = module instanceof ModuleFrame ? query('foldertree', module.folderPanelCt) : undefined;
    const host = { redraw: () => this.#redraw(), navigated: () => this.#navigated(), close: () => this.hide() };
    this.#folders = source && this.own(new FolderSections(moduleId, source, host));
  }

  #redraw(): void {
    // Everything here follows from this one value. Undefined means the top level, with "MENU" and
    // the close button; otherwise "Back" shows. Open alerts go before the title of a group.
    const title = this.#showsAlerts ? tr('Alerts', 'common') : this.#folders?.groupTitle;
    this.setTitle(title ?? tr('MENU', 'common'));
    this.el.classList.toggle('navigated', title !== undefined);
    this.#back.setVisible(title !== undefined);
    this.#close.setVisible(title === undefined);
    this.requestUpdate();
  }

  #navigated(): void {
    // Comes before focus(), which has to know which of the two buttons is visible now.
    this.#redraw();
    this.clearSavedScroll();
    this.focus();
  }

  #pages(): Markup {
    const rows = this.#config.modules.map(({ icon, id, tooltip }) => {
      const button = this.#view.getModuleButton(id);
      // A page whose button is missing or hidden gets no row, so the menu offers the same modules
      // as the navigation.
      if (!button || button.hidden) return nothing;
      const run = () => this.#goTo(id);
      const count = button.count || undefined;
      return menuRow({ text: tooltip(), icon, count, isNew: true, isCurrent: id === this.#moduleId, run });
    });
    return menuSection(
      tr('Pages', 'common', { t_comment: "heading in the phone's menu: mail, calendar, contacts …" }),
      rows,
    );
  }

  #globals(): Markup {
    const bell = this.#bell?.part;
    const run = () => {
      this.hide();
      // Passes on the module from which the settings are opened.
      locations.openSettings('mailOptions', this.#moduleId);
    };
    const settings = {
      text: tr('Settings', 'common'),
      icon: 'settings',
      isCurrent: this.#moduleId === 'settings',
      run,
    };
    return menuSection(
      tr('Global', 'common', { t_comment: "heading in the phone's menu: reminders, settings, profile" }),
      [
        bell ? html`<li class="mobileMenuRow">${child(bell)}</li>` : nothing,
        menuRow(settings),
        html`<li>${child(this.profile)}</li>`,
      ],
    );
  }

  #goTo(module: string): void {
    this.hide();
    // For the module that is already active the menu just closes. Otherwise the list is shown only
    // if go() reports success, so a refused change leaves the other module as it was.
    if (module !== this.#moduleId && locator.go({ module })) query(`module#${module}`, this.#view.modules)?.showList();
  }
}

declare global {
  interface ComponentAliases {
    mobilemenu: MobileMenu;
  }
}
