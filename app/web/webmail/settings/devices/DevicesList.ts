/*
 * Shows each device as a row with an icon, a name, a list of facts and the commands that suit its
 * status. The list changes no device itself: commands and links call the `DeviceActions` it was
 * given, and new data arrives from outside. The look of the environment decides on labels, colons
 * and whether device ids are hidden at first.
 */
import { environment } from '../../../ui/environment.ts';
import { html, type Markup } from '../../../ui/render.ts';
import type { MobileDevice } from '../../api/catalogue/types.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { withColon } from '../../locale/withColon.ts';
import { type RowCommand, type SettingsRow, SettingsRows } from '../SettingsRows.ts';
import './DevicesList.css';

/** Each ends when the user has decided and the server has answered. */
export interface DeviceActions {
  cancelReset(device: MobileDevice): Promise<void>;
  resetAccount(device: MobileDevice): Promise<void>;
  remove(device: MobileDevice): Promise<void>;
}

/** Only with this version of the protocol can one account be erased without the rest of the device. */
const ACCOUNT_RESET_PROTOCOL = '16.1';

/** Servers name a device's picture after its make, with the kind somewhere in that name. */
const ICONS: readonly [RegExp, string][] = [
  [/tablet|pad/i, 'deviceTablet'],
  [/phone|mobile/i, 'devicePhone'],
  [/laptop|desktop/i, 'deviceLaptop'],
];

/** The devices that synchronise with the mailbox. */
export class DevicesList extends SettingsRows<MobileDevice> {
  readonly #actions: DeviceActions;
  /** The newer look shows a device's id on request only. */
  readonly #shownIds = new Set<string | undefined>();

  constructor(actions: DeviceActions) {
    super({ itemId: 'devicesList', cls: 'devicesList' });
    this.#actions = actions;
  }

  protected row(device: MobileDevice): SettingsRow {
    const { deviceIcon = '', os = '', protocolVersion } = device;
    const isOlder = environment.look === 'older';
    const facts: [string, Markup][] = [
      [tr('Status', 'settings'), this.#status(device)],
      [tr('Device ID', 'settings'), this.#id(device)],
      [tr('Protocol Version', 'settings'), protocolVersion],
      [isOlder ? tr('Last Synchronization', 'settings') : tr('Last Sync', 'settings'), lastSyncOf(device)],
    ];
    const fact = ([label, value]: [string, Markup]) =>
      html`<div><dt>${isOlder ? `${withColon(label)} ` : label}</dt><dd>${value}</dd></div>`;
    // A name that fits no pattern, or none at all, gives 'deviceOther'. `bdi` keeps the direction
    // of the device's name from disturbing the text around it.
    return {
      iconCls: ICONS.find(([kind]) => kind.test(deviceIcon))?.[1] ?? 'deviceOther',
      name: os,
      title: html`<bdi>${os}</bdi>`,
      facts: html`<dl>${facts.map(fact)}</dl>`,
    };
  }

  protected placeholder(): Markup {
    return tr('No devices', 'tasks');
  }

  /**
   * Offers a reset at status 'OK' and its cancellation at any other status, a missing one
   * included. Either appears for a suitable protocol version only, while removal is offered for
   * every device.
   */
  protected commands(device: MobileDevice): RowCommand[] {
    const { cancelReset, remove, resetAccount } = this.#actions;
    const reset =
      device.status === 'OK'
        ? {
            itemId: 'accountReset',
            text: tr('Reset Account', 'common'),
            iconCls: 'resetIcon',
            run: () => resetAccount(device),
          }
        : {
            itemId: 'cancelReset',
            text: tr('Cancel Reset', 'common'),
            iconCls: 'cancelIcon',
            run: () => cancelReset(device),
          };
    // `includes` looks for a part of the text, so a version text that lists several, such as
    // '16.0,16.1', passes too. Without a version there is no reset command.
    return [
      ...(device.protocolVersion?.includes(ACCOUNT_RESET_PROTOCOL) ? [reset] : []),
      { itemId: 'deviceRemove', text: tr('Remove Device', 'common'), iconCls: 'removeIcon', run: () => remove(device) },
    ];
  }

  /**
   * While a reset of the account is waiting, the status carries its own link to cancel it,
   * whatever the protocol version.
   */
  #status(device: MobileDevice): Markup {
    const text = statusText(device.status ?? '');
    if (device.status !== 'AccountOnlyWipeInitiated') return text;
    return html`${text} ${link(tr('Cancel', 'common'), () => this.#actions.cancelReset(device))}`;
  }

  #id({ deviceId }: MobileDevice): Markup {
    if (environment.look === 'older' || this.#shownIds.has(deviceId)) return deviceId;
    return link(
      tr('SHOW', 'settings', { t_comment: "a verb, in capitals in most languages: show the device's number" }),
      () => {
        // Changing a plain `Set` draws nothing, hence the request for an update. The ids stay
        // shown when the list is loaded anew, as the set belongs to the list and not to a row.
        this.#shownIds.add(deviceId);
        this.requestUpdate();
      },
    );
  }
}

/**
 * `type="button"` keeps a click from submitting a form around it.
 */
function link(text: string, run: () => unknown): Markup {
  return html`<button type="button" class="textLink" @click=${run}>${text}</button>`;
}

/**
 * The texts are looked up at each call, so they follow the translations then in force. A status
 * that is not in the map is shown as the server sent it.
 */
function statusText(status: string): string {
  const texts = new Map([
    ['OK', tr('OK', 'settings')],
    ['DeviceNotProvisioned', tr('Device not set up yet', 'settings')],
    ['DeviceWipeInitiated', tr('Reset initiated', 'settings')],
    ['DeviceWipeFinished', tr('Reset finished', 'settings')],
    ['DeviceWipeInProgress', tr('Reset in progress', 'settings')],
    ['DeviceConnected', tr('Device connected', 'settings')],
    ['DeviceDisconnected', tr('Device disconnected', 'settings')],
    ['AccountOnlyWipeInitiated', tr('Account reset initiated', 'settings')],
    ['AccountOnlyWipeFinished', tr('Account reset finished', 'settings')],
    ['AccountOnlyWipeInProgress', tr('Account reset in progress', 'settings')],
  ]);
  return texts.get(status) ?? status;
}

/** Whatever follows the minutes is ignored. */
function lastSyncOf({ lastSyncDateIso = '' }: MobileDevice): string {
  // '20240305T142530Z' gives 2024, 03, 05, 14 and 25. Any single character may stand between date
  // and time.
  const digits = /^(\d{4})(\d\d)(\d\d).(\d\d)(\d\d)/.exec(lastSyncDateIso);
  // A missing date has become an empty text, which ends here as well.
  if (!digits) return '–';
  const [year, month, day, hour, minute] = digits.slice(1).map(Number);
  // `Date` counts months from 0, so March, 3, is passed as 2. The numbers are taken as local time,
  // with no shift between zones.
  return formatDate(new Date(year, month - 1, day, hour, minute), 'dateAndTime');
}
