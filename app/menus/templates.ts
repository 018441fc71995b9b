/*
 * Puts the application menu together from the state that the windows have reported. menuTemplate()
 * picks the macOS or the other layout; both take their entries from commonItems(), which works out
 * what is enabled and which keys apply, and they differ in order and in some labels. Clicks go to
 * MenuActions, or for some items to a role, the ipc service or a callback. The result is a
 * snapshot: after a change of state or language the template has to be built again.
 */
import { type MenuItem, SEPARATOR } from '../platform/menus.ts';
import type { ShellWindow } from '../platform/Platform.ts';
import type { Services } from '../Services.ts';
import { tr } from '../web/webmail/locale/translate.ts';
import type { MenuActions } from './MenuActions.ts';
import { newItems } from './sharedItems.ts';

export type AppMenuItem = MenuItem<ShellWindow>;

/** What the windows have reported. */
export interface MenuState {
  /** "window" while a child window is active. */
  module: string;
  /**
   * Compared by its beginning: "AppWindow" for the main window, "MailPreview" for a mail in its
   * own window.
   */
  window: string;
  isLoggedIn: boolean;
  isDisconnected: boolean;
  isImEnabled: boolean;
  selectedMails: number;
}

/**
 * openKnowledgeBase is taken out of this object and used directly as a click handler, so it must
 * not depend on its "this" value.
 */
export interface TemplateParts {
  services: Services;
  actions: MenuActions;
  state: Readonly<MenuState>;
  openKnowledgeBase(): void;
}

/** The whole application menu for the present state. */
export function menuTemplate(parts: TemplateParts): AppMenuItem[] {
  const { config, utils } = parts.services;
  const menus = utils.isMac() ? macMenus(parts) : otherMenus(parts);
  // Position -2 puts the menu before the last two: between Email and Window on macOS, between
  // Window and Tools elsewhere. Only the boolean true counts, not a string "true".
  if (config.get('debug') === true) menus.splice(-2, 0, developerMenu(parts));
  return menus;
}

/**
 * macOS has a menu named after the program, which takes in about, updates, settings, logout, out
 * of office and quit. Entries are spread to change a label or shortcut while click, enabled and
 * role stay those of commonItems().
 */
function macMenus(parts: TemplateParts): AppMenuItem[] {
  const items = commonItems(parts);
  const t_args = [parts.services.manifest.productName];
  return [
    {
      label: t_args[0],
      submenu: [
        items.about,
        SEPARATOR,
        items.checkForUpdates,
        SEPARATOR,
        { ...items.settings, label: tr('Settings…', 'menu') },
        { ...items.logout, label: tr('Logout…', 'menu') },
        { ...items.outOfOffice, label: tr('Out of Office…', 'menu') },
        SEPARATOR,
        { label: tr('Hide %1', 'menu', { t_args }), accelerator: 'Cmd+H', role: 'hide' },
        {
          label: tr('Hide Others', 'menu', { t_comment: 'a verb: command of macOS that hides other programs' }),
          accelerator: 'Alt+Cmd+H',
          role: 'hideOthers',
        },
        {
          label: tr('Show All', 'menu', { t_comment: 'a verb: command of macOS that shows all programs' }),
          role: 'unhide',
        },
        SEPARATOR,
        { ...items.quit, label: tr('Quit %1', 'menu', { t_args }) },
      ],
    },
    {
      label: tr('File', 'menu', { t_comment: 'name of a menu' }),
      submenu: [
        ...items.create,
        SEPARATOR,
        { ...items.close, label: tr('Close Window', 'menu') },
        SEPARATOR,
        items.print,
      ],
    },
    items.editMenu,
    {
      label: tr('View', 'menu', { t_comment: 'name of a menu' }),
      submenu: [{ ...items.fullScreen, accelerator: 'Ctrl+Cmd+F' }],
    },
    items.emailMenu,
    {
      label: tr('Window', 'menu', { t_comment: 'name of a menu' }),
      submenu: [
        items.minimize,
        {
          label: tr('Zoom', 'menu', { t_comment: "a verb: command of macOS that changes a window's size" }),
          role: 'zoom',
        },
        SEPARATOR,
        ...items.modules,
        SEPARATOR,
        { label: tr('Bring All to Front', 'menu'), role: 'front' },
      ],
    },
    { label: tr('Help', 'menu'), submenu: items.help },
  ];
}

/**
 * The items go in unchanged. The modules are under View here, while macOS has them under Window.
 */
function otherMenus(parts: TemplateParts): AppMenuItem[] {
  const items = commonItems(parts);
  return [
    {
      label: tr('File', 'menu'),
      submenu: [...items.create, SEPARATOR, items.print, SEPARATOR, items.logout, items.quit],
    },
    items.editMenu,
    { label: tr('View', 'menu'), submenu: [...items.modules, SEPARATOR, items.fullScreen] },
    items.emailMenu,
    { label: tr('Window', 'menu'), submenu: [items.minimize, items.close] },
    { label: tr('Tools', 'menu'), submenu: [items.outOfOffice, SEPARATOR, items.settings] },
    { label: tr('Help', 'menu'), submenu: [...items.help, items.checkForUpdates, SEPARATOR, items.about] },
  ];
}

/** The items that both kinds of menu have, with the labels of Windows and Linux. */
function commonItems({ actions, openKnowledgeBase, services, state }: TemplateParts) {
  const { isDisconnected, isImEnabled, isLoggedIn, module, selectedMails } = state;
  const t_args = [services.manifest.productName];
  const isMac = services.utils.isMac();
  // keys('P') gives "Cmd+P" on macOS and "Ctrl+P" elsewhere.
  const keys = (key: string) => (isMac ? `Cmd+${key}` : `Ctrl+${key}`);
  const shifted = (key: string) => (isMac ? `Shift+Cmd+${key}` : `Ctrl+Shift+${key}`);

  const isMainWindow = state.window.startsWith('AppWindow');
  // Mail commands need a mail view: either a mail module in the main window or a preview window,
  // for which module is "window".
  const isInlineMailPreview = module.startsWith('mail') && isMainWindow;
  const isWindowMailPreview = module.startsWith('window') && state.window.startsWith('MailPreview');
  const isEmailActionEnabled = isLoggedIn && (isInlineMailPreview || isWindowMailPreview);
  // Reply and Forward work on exactly one mail, while Delete also accepts several.
  const isOneMail = isEmailActionEnabled && selectedMails === 1;
  const isFindMenuEnabled = isLoggedIn && !module.startsWith('settings') && isMainWindow;
  const canPrint = isLoggedIn && /^(?:mail|calendar)/.test(module) && selectedMails === 1;

  // The id goes to the window that the menu hands to the click, which can be a preview window as
  // well as the main one.
  const command = (label: string, accelerator: string, id: string, enabled: boolean): AppMenuItem => ({
    label,
    accelerator,
    enabled,
    click: (window) => actions.messageAction(id, window),
  });
  // These items ignore the clicked window: switchModuleAction() shows the main window and changes
  // the module there.
  const goTo = (label: string, target: string, accelerator?: string): AppMenuItem => ({
    label,
    accelerator,
    enabled: isLoggedIn,
    click: () => actions.switchModuleAction(target),
  });
  // Chat has the digit 2. Without it the later modules move up by one: Calendar has 3 with chat
  // and 3 - 1 = 2 without, Notes 6 or 5.
  const digit = (withChat: number) => keys(String(isImEnabled ? withChat : withChat - 1));

  // The shortcut for a new item goes to the one that matches the open module: in "calendar" it is
  // New Event, in "settings" none has it. The satisfies check at the end leaves each property its
  // own type, so the layouts can spread the lists and use the single items without casts.
  return {
    create: newItems(actions, isLoggedIn, (kind) => (kind === module ? keys('N') : undefined)),
    print: command(tr('Print…', 'menu'), keys('P'), 'btnPrint', canPrint),
    logout: {
      label: tr('Logout', 'menu'),
      enabled: isLoggedIn || isDisconnected,
      // With isLoggedIn false and isDisconnected true the item stays usable and passes true, which
      // asks for closing the session only.
      click: () => actions.logoutAction(isDisconnected),
    },
    quit: { label: tr('Quit', 'menu'), accelerator: keys('Q'), click: () => actions.quitAction() },
    editMenu: {
      label: tr('Edit', 'menu', { t_comment: 'name of a menu: undo, cut, copy …' }),
      submenu: [
        { label: tr('Undo', 'menu'), accelerator: keys('Z'), role: 'undo' },
        { label: tr('Redo', 'menu'), accelerator: shifted('Z'), role: 'redo' },
        SEPARATOR,
        { label: tr('Cut', 'menu'), accelerator: keys('X'), role: 'cut' },
        { label: tr('Copy', 'menu'), accelerator: keys('C'), role: 'copy' },
        { label: tr('Paste', 'menu'), accelerator: keys('V'), role: 'paste' },
        { label: tr('Select All', 'menu'), accelerator: keys('A'), role: 'selectAll' },
        SEPARATOR,
        command(tr('Find', 'menu'), keys('F'), 'btnFind', isFindMenuEnabled),
      ],
    },
    modules: [
      goTo(tr('Email', 'menu', { t_comment: 'name of a menu, and of a module' }), 'mail', keys('1')),
      { ...goTo(tr('Chat', 'menu'), 'messages', keys('2')), visible: isImEnabled },
      goTo(tr('Calendar', 'menu'), 'calendar', digit(3)),
      goTo(tr('Contacts', 'menu'), 'contacts', digit(4)),
      goTo(tr('Tasks', 'menu'), 'tasks', digit(5)),
      goTo(tr('Notes', 'menu'), 'notes', digit(6)),
    ],
    fullScreen: { label: tr('Toggle Full Screen', 'menu'), accelerator: 'F11', role: 'toggleFullScreen' },
    emailMenu: {
      label: tr('Email', 'menu'),
      submenu: [
        command(tr('Reply', 'menu', { t_comment: 'a verb' }), keys('R'), 'btnReply', isOneMail),
        command(tr('Reply All', 'menu'), shifted('R'), 'btnReplyAll', isOneMail),
        command(tr('Forward', 'menu', { t_comment: 'a verb' }), shifted('F'), 'btnForward', isOneMail),
        command(tr('Delete', 'menu'), 'Delete', 'btnRemoveItem', isEmailActionEnabled && selectedMails >= 1),
      ],
    },
    minimize: { label: tr('Minimize', 'menu'), accelerator: keys('M'), role: 'minimize' },
    close: { label: tr('Close', 'menu', { t_comment: 'a verb' }), accelerator: keys('W'), role: 'close' },
    outOfOffice: goTo(tr('Out of Office', 'menu'), 'outOfOffice'),
    settings: goTo(tr('Settings', 'menu'), 'settings', keys(',')),
    help: [
      { label: tr('%1 Knowledge Base', 'menu', { t_args }), click: openKnowledgeBase },
      SEPARATOR,
      { label: tr('Send a suggestion', 'menu'), enabled: isLoggedIn, click: () => actions.sendSuggestionAction() },
    ],
    checkForUpdates: { label: tr('Check for updates…', 'menu'), click: () => actions.checkForUpdateAction() },
    about: { label: tr('About %1', 'menu', { t_args }), click: () => actions.aboutAction() },
  } satisfies Record<string, AppMenuItem | AppMenuItem[]>;
}

function developerMenu({ actions, services }: TemplateParts): AppMenuItem {
  const { ipc, logger, platform, utils } = services;
  // keys('I') is "Alt+Cmd+I" on macOS and "Ctrl+Shift+I" elsewhere. Outside macOS these share
  // their modifiers with shifted(), which uses Z, R and F, so a new key here must avoid those.
  const keys = (key: string) => (utils.isMac() ? `Alt+Cmd+${key}` : `Ctrl+Shift+${key}`);
  // Turns texts into items without a click, which only show information.
  const lines = (labels: string[]) => labels.map((label) => ({ label }));
  // The build, update and module values are read while the template is built. Module lines start
  // with the name, so sort() orders them by name.
  return {
    label: tr('Developer', 'menu'),
    submenu: [
      { label: tr('Reload', 'menu'), click: (window) => ipc.sendTo(window, 'reload') },
      SEPARATOR,
      {
        label: tr('Build info', 'menu'),
        submenu: lines([
          tr('Version: %1', 'menu', { t_args: [utils.getAppVersion()] }),
          tr('Branch: %1', 'menu', { t_args: [utils.getBranchName()], t_comment: "of the program's source code" }),
          tr('Revision: %1', 'menu', { t_args: [utils.getRevision()] }),
          tr('Target: %1', 'menu', {
            t_args: [utils.getTargetPlatform()],
            t_comment: 'the system that the program was built for',
          }),
          tr('Hostname: %1', 'menu', { t_args: [utils.getHostname()] }),
        ]),
      },
      {
        label: tr('Update', 'menu', { t_comment: 'a noun: server and channel of updates' }),
        submenu: lines([
          tr('Server: %1', 'menu', { t_args: [utils.getUpdateServer()] }),
          tr('Channel: %1', 'menu', { t_args: [utils.getUpdateChannel()], t_comment: 'of updates, such as "beta"' }),
        ]),
      },
      {
        label: tr('Modules', 'menu', { t_comment: 'parts of which the program is made' }),
        submenu: lines(
          Object.entries(platform.versions)
            .map(([name, version]) => `${name}: ${version}`)
            .sort(),
        ),
      },
      SEPARATOR,
      {
        label: tr('Toggle Developer Tools', 'menu'),
        accelerator: keys('I'),
        // The window is the one handed to the click, so the tools are toggled for that window and
        // not always for the main one.
        click: (window) => actions.openDevToolsAction(window),
      },
      { label: tr('Open Debug Log', 'menu'), accelerator: keys('L'), click: () => platform.programs.open(logger.path) },
    ],
  };
}
