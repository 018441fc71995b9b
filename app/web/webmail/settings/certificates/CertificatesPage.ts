/*
 * Lays out the certificate store's page as a stack of cards with one footer button showing at a
 * time. Which card shows is decided from outside through `showTab`, which keeps title, button,
 * unlock text and focus in step with it. The certificates card joins the list with the mail
 * settings and the protection panel, while the other cards stand in for it as long as the store is
 * locked.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Container } from '../../../ui/Container.ts';
import { Checkbox } from '../../../ui/fields/Checkbox.ts';
import { certStoreStatus } from '../../common/certificates/CertStoreStatus.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import { type CertificateActions, CertificateList } from './CertificateList.ts';
import './CertificatesPage.css';
import { ProtectionPanel } from './ProtectionPanel.ts';
import { InitStoreTab, OpenStoreTab } from './storeTabs.ts';

/**
 * The names double as the `itemId`s of the cards, by which `setActive` finds them, so both must
 * change together.
 */
export type StoreTab = 'noHttpsTab' | 'initStoreTab' | 'openStoreTab' | 'certificatesTab';

export interface PageActions extends CertificateActions {
  resetStore(): void;
}

/**
 * The page of the certificate store, one tab at a time. It has no `form`, because the host gets a form's values, and
 * here these are passwords.
 */
export class CertificatesPage extends SettingsPanel {
  static override readonly alias: string = 'settingscertificates';
  static override readonly cls: string = 'certificatesPage';

  readonly initStoreTab = new InitStoreTab();
  readonly openStoreTab: OpenStoreTab;
  readonly list: CertificateList;
  readonly importButton = new Button({ itemId: 'btnImport', text: tr('Import', 'settings'), iconCls: 'upload' });
  readonly displayDecrypted = new Checkbox({
    itemId: 'displayDecrypted',
    boxLabel: tr('Display decrypted messages directly', 'settings'),
  });
  readonly alwaysSign = new Checkbox({ itemId: 'alwaysSign', boxLabel: tr('Sign all outgoing messages', 'settings') });
  readonly protection = new ProtectionPanel();
  /**
   * Field initialisers run after `super()` and after private methods are in place, so
   * `#footerButton` can already use the footer here.
   */
  readonly useHttpsButton = this.#footerButton('useHttps', tr('Login securely', 'settings'));
  readonly initButton = this.#footerButton('btnInitStore', tr('Initialize', 'settings'));
  /**
   * Has no text yet, because its wording depends on the store's status; `showTab` sets it on each
   * call.
   */
  readonly openButton = this.#footerButton('btnOpenStore', '');

  readonly #tabs: Container;
  #tab: StoreTab | undefined;

  constructor(actions: PageActions) {
    super();
    // Handed over without its object, so `resetStore` mustn't rely on `this`.
    this.openStoreTab = new OpenStoreTab(actions.resetStore);
    this.list = new CertificateList(actions);
    const needsHttps = tr(
      'Secure Messages settings are displayed only if you use secure HTTPS connection.',
      'settings',
    );
    const sections = [
      new Section('', [this.list, this.importButton]),
      new Section(tr('Mail settings', 'settings'), [this.displayDecrypted, this.alwaysSign]),
      new Section(tr('Certificate store protection', 'settings'), [this.protection]),
    ];
    this.#tabs = new Container({
      itemId: 'tabs',
      layout: 'cards',
      items: [
        new Note(needsHttps, { itemId: 'noHttpsTab' }),
        this.initStoreTab,
        this.openStoreTab,
        new Container({ itemId: 'certificatesTab', cls: 'certificatesTab', items: sections }),
      ],
    });
    this.setItems([this.#tabs]);
  }

  get tab(): StoreTab | undefined {
    return this.#tab;
  }

  showTab(tab: StoreTab): void {
    const secureMessages = tr('Secure Messages', 'settings');
    // Each tab is paired with its title and the one footer button to leave visible, so a new tab
    // needs an entry here.
    const [title, buttonId] = {
      noHttpsTab: [secureMessages, 'useHttps'],
      initStoreTab: [tr('Initialize Certificates Store', 'settings'), 'btnInitStore'],
      openStoreTab: [secureMessages, 'btnOpenStore'],
      certificatesTab: [tr('Certificates', 'settings'), 'settingsSaveBtn'],
    }[tab];
    // Checked before the switch, since hiding a card takes the focus away from whatever it
    // contains.
    const hadFocus = this.el.contains(document.activeElement);
    this.#tab = tab;
    this.#tabs.setActive(tab);
    this.setTitle(title);
    this.showOnlyButton(buttonId);
    this.openStoreTab.refresh();
    // Renewed on each call, even for the tab already showing, because the status may have changed
    // in between.
    this.openButton.setText(
      certStoreStatus.isFailedToOpen() ? tr('Verify and Unlock', 'secureMessages') : tr('Unlock', 'common'),
    );
    // If the focus was elsewhere on the page, a change of tab mustn't steal it.
    if (!hadFocus) return;
    // what had the focus may have gone with its tab
    if (tab === 'certificatesTab') this.list.focus();
    else this.#tabs.active?.focus();
  }

  /**
   * Each button is a default one, which works because `showOnlyButton` leaves just one of them in
   * view.
   */
  #footerButton(itemId: string, text: string): Button {
    return this.footer.add(new Button({ itemId, text, isDefault: true }));
  }
}

declare global {
  // Merges the alias into the shared map, so that typed lookups by alias know this class; it must
  // match `alias` above.
  interface ComponentAliases {
    settingscertificates: CertificatesPage;
  }
}
