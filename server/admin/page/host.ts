// A stand-in for the web administration: the least that its five definitions need, and a button for each.
import type { AdminGlobals, Administration } from '../../../app/web/admin/administration.ts';
import type { T_Grid } from '../../../app/web/weblib/int/lib/wrapper/grid/Grid.ts';
import type { WebAssist } from '../../../app/web/weblib/int/webAssist/WebAssist.ts';
import { tokenFromCookie } from '../../../app/web/webmail/login/address.ts';

declare const dedov: AdminGlobals;
declare const t_webAssist: WebAssist;
const { lib } = dedov;
/**
 * What the server filled into the page. The rest of the script takes its reports, settings and
 * languages from here.
 */
const values = JSON.parse(document.getElementById('bootstrap')?.textContent ?? '');

t_webAssist.t_init({ t_productName: 'Quorvel', t_module: 'Quorvel Administration', ...values.reports });
// The token is handed over as a function, so the cookie is read when a token is needed and not
// once at the start.
t_webAssist.t_afterLoad({ ...values.reports, t_token: () => tokenFromCookie(document.cookie) });

const REFRESH_INTERVAL = 10_000;
/**
 * One name holds angle brackets, which shows whether a grid displays them as text. The contacts
 * below do the same.
 */
const POLICIES = [
  { name: 'No restriction', protocols: 'All', addresses: 'Anywhere' },
  { name: 'Office only', protocols: 'All', addresses: 'Local network' },
  { name: 'Guests <web>', protocols: 'HTTP', addresses: 'Anywhere' },
];
const CONTACTS = [
  { company: 'Head office', city: 'Stockholm', phone: '+46 8 555 0100' },
  { company: 'Studio', city: 'Prague', phone: '+420 2 555 0101' },
  { company: 'Wood & <Stone>', city: 'Lyon', phone: '+33 4 555 0102' },
];

/**
 * Makes one column for each key of a sample row: `city` becomes a column with that id and the
 * caption `City`. Rows with further keys would not show them.
 */
const columnsOf = (row: object, t_isEditable: boolean) => ({
  t_items: Object.keys(row).map((t_columnId) => {
    const t_caption = t_columnId[0].toUpperCase() + t_columnId.slice(1);
    return { t_columnId, t_caption, t_width: 200, t_isEditable };
  }),
});

class T_AccessPolicy extends lib.T_Grid {
  /**
   * As a field of the subclass it gets its value only after the constructor of `T_Grid` has
   * returned.
   */
  t_forceLoad = true;

  constructor(id: string) {
    super(id, { t_caption: 'Access policies', t_columns: columnsOf(POLICIES[0], true) });
  }

  /**
   * Fills the grid on the first call that finds `t_forceLoad` set and then clears it, so later
   * calls leave the rows as they are, edits included, until the field is set again.
   */
  override t_applyParams(): void {
    if (this.t_forceLoad) this.t_setData(POLICIES);
    this.t_forceLoad = false;
  }

  t_saveData(): void {
    this.t_completeEditorEdit();
  }
}

class T_CompanyContactsList extends lib.T_Grid {
  constructor(id: string) {
    super(id, { t_caption: 'Company contacts', t_columns: columnsOf(CONTACTS[0], false) });
    this.t_setData(CONTACTS);
  }
}

class T_RefreshToolbar extends lib.T_Toolbar {
  /**
   * Empty until `t_setRefreshWidget` is called; a refresh before that does nothing.
   */
  #grids: readonly T_Grid[] = [];
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(id: string) {
    super(id, {
      t_items: [
        { t_caption: 'Refresh', t_iconCls: 'refresh', t_onClick: () => this.#refresh() },
        { t_type: lib.t_constants.t_TOOLBAR_STRING, t_caption: 'Refreshes every 10 seconds' },
      ],
    });
  }

  t_setRefreshWidget(grids: readonly T_Grid[]): void {
    this.#grids = grids;
  }

  /**
   * Stops an earlier timer first, or a second call would leave two running, the older one out of
   * reach. The refresh at the end is there because an interval waits its full ten seconds before
   * it first fires.
   */
  t_initAutorefresh(): void {
    this.t_stopTaskRunner();
    this.#timer = setInterval(() => this.#refresh(), REFRESH_INTERVAL);
    this.#refresh();
  }

  t_stopTaskRunner(): void {
    // `clearInterval` ignores `undefined`, so this may also be called before any timer was
    // started.
    clearInterval(this.#timer);
  }

  #refresh(): void {
    for (const grid of this.#grids) grid.t_reloadData();
  }
}

/**
 * Only null and undefined become an empty text; `false` and 0 are written out as `false` and `0`.
 */
const asText = (value: unknown) => String(value ?? '');
const holdsNothing = { t_reset() {} };

const wam: Administration = {
  t_dialogs: {},
  t_widgets: { T_AccessPolicy, T_CompanyContactsList, T_RefreshToolbar },
  t_getDialogButtons: () => [
    {
      t_caption: 'OK',
      t_isDefault: true,
      t_onClick({ t_dialog }) {
        // Saving comes before hiding, and a dialog without `t_saveData` just closes.
        t_dialog.t_saveData?.();
        t_dialog.t_hide();
      },
    },
    { t_caption: 'Cancel', t_isCancel: true },
  ],
  t_accessPolicyDataStore: holdsNothing,
  t_ipAddressGroupDataStore: holdsNothing,
  t_guiSettings: values.settings,
  t_rendererACProtocol: asText,
  t_rendererACExtension: asText,
  t_rendererSecure: asText,
  t_rendererAC: asText,
  t_rendererComponent: asText,
  t_rendererProtocol: asText,
};
dedov.wam = wam;

lib.t_setSupportedLanguages(values.SUPPORTED_LANGUAGES);
// The calculated language names the file: `sv` would load `sv.js`. The supported languages are set
// before this call.
lib.t_loadJs(`/webmail/translations/${lib.t_getCalculatedLanguage(values.ACCEPT_LANGUAGES)}.js`, true);

lib.t_onReady = () => {
  lib.t_setSharedConstants({ dedov_web_AppSourcePath: '/admin' });
  lib.t_setSettings(values.settings);
  lib.t_uiCacheManager.t_init({ t_uiNamespace: wam.t_dialogs });

  // The callback gets an array and uses its first member. The alias is typed by the user, so it is
  // encoded before it goes into the message.
  const t_function = ([alias]: string[]) => lib.t_alert('New alias', lib.t_htmlEncode(alias));
  // Reads `layout`, which is declared further down. That works because the buttons call this
  // later; a call before the declaration has run would throw.
  const show = (t_sourceName: string) =>
    lib.t_ui.t_showDialog({ t_sourceName, t_params: { t_parentDialog: layout, t_callback: { t_function } } });
  const buttons = Object.entries({
    activeConnectionGrid: 'Connections',
    accessPolicyGrid: 'Policies',
    companyContacts: 'Company contacts',
    accessPolicyDialog: 'Edit policies…',
    addAlias: 'Add alias…',
  }).map(([name, t_caption]) => ({ t_caption, t_onClick: () => show(name) }));
  const layout = new lib.T_Layout('layout', { t_items: [new lib.T_Toolbar('navigation', { t_items: buttons })] });
  show('activeConnectionGrid');
};
