/*
 * Connects the devices page with the server: it loads the list and carries out the three actions
 * that the rows offer. An action that succeeds leads back to `load`, so the rows show what the
 * server reports and not a local guess.
 */
import { attempt, Session } from '../../api/api.ts';
import type { MobileDevice } from '../../api/catalogue/types.ts';
import { tr } from '../../locale/translate.ts';
import { AbstractSettingsController } from '../AbstractSettingsController.ts';
import { confirm } from '../confirm.ts';
import { whenClosed } from '../SettingsRows.ts';
import { Devices } from './Devices.ts';
import { ResetAccountDialog, withHelp } from './ResetAccountDialog.ts';

/** Saves nothing: each action is one call, after which the list is loaded anew. */
export class DevicesController extends AbstractSettingsController<Devices> {
  #dialog: ResetAccountDialog | undefined;
  /**
   * Number of the latest load, by which an older answer is recognised.
   */
  #loads = 0;

  constructor() {
    super(
      new Devices({
        cancelReset: ({ deviceId = '' }) => this.#change(Session.cancelWipeMobileDevice({ deviceId })),
        resetAccount: (device) => this.#resetAccount(device),
        remove: (device) => this.#remove(device),
      }),
    );
  }

  override deactivate(): void {
    super.deactivate();
    // Closing also lets a waiting `#resetAccount` go on and release the dialog.
    this.#dialog?.close();
  }

  protected override async load(): Promise<boolean> {
    const order = ++this.#loads;
    this.showPreloader(tr('Please Wait…', 'common'));
    const { ok, result } = await attempt(Session.getMobileDeviceList({ query: {} }));
    // With loads 1 and 2 under way, the answer to 1 is dropped, and the preloader stays until 2 is
    // answered.
    if (order !== this.#loads) return ok;
    this.hidePreloader();
    // After a failure the rows stay as they were; an answer without a list empties them.
    if (ok) this.viewport.list.setData(result.list ?? []);
    return ok;
  }

  /**
   * The call is already running when it is handed in. If it fails, the list is not loaded again.
   */
  async #change(call: Promise<{ result: unknown }>): Promise<void> {
    if ((await attempt(call)).ok) await this.load();
  }

  async #remove({ deviceId = '', status }: MobileDevice): Promise<void> {
    // Removing a device cancels a reset that is still waiting, so the question has to say so.
    const text =
      status === 'AccountOnlyWipeInitiated'
        ? tr(
            'The device is waiting for an account-wide reset. If you remove the device now, the reset will be canceled and all data in the existing user account will be re-synchronized.',
            'settings',
          )
        : withHelp(tr('Data in existing user account on the device will be re-synchronized.', 'settings'));
    const question = {
      title: tr('Remove device from list', 'settings'),
      msg: text,
      cls: 'devicesMsg',
      isDestructive: true,
    };
    if (await confirm(tr('Remove', 'common'), question)) await this.#change(Session.removeMobileDevice({ deviceId }));
  }

  async #resetAccount({ deviceId = '' }: MobileDevice): Promise<void> {
    this.#dialog = new ResetAccountDialog(deviceId, () => void this.load());
    this.#dialog.show();
    await whenClosed(this.#dialog);
    this.#dialog = undefined; // its field holds the account's password
  }
}
