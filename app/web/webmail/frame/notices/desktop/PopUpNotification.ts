import { Timer } from '../../../../ui/timers.ts';
import { addBuildHash } from '../../../locale/buildHash.ts';
import { type Locations, locations } from '../../application/Locations.ts';
import { viewState } from '../../utils/LocalStorageProvider.ts';
import { type NotificationData, tagOf } from './NotificationData.ts';
import { PopUp, type PopUpWindow } from './PopUp.ts';

export const POP_UP_BODY_HEIGHT = 100;
/** Allowed for the window's frame. */
export const POP_UP_BORDER_HEIGHT = 50;
export const POP_UP_TOTAL_WIDTH = 300;
export const MAX_DISPLAYED_POP_UPS = 3;

const TOLD = 'toldOfBlockedNotices';
const MARGIN = 30;
const TASK_BAR_HEIGHT = 60;
/** A slot stays empty for a moment, so that the user sees that another notice has come. Milliseconds. */
const REFILL_DELAY = 1000;

interface Slot {
  readonly left: number;
  readonly top: number;
  readonly refill: Timer;
  /** The notice that is shown here, or is about to be; missing: the slot is free. */
  data?: NotificationData;
  popUp?: PopUp;
}

/** Notices as small windows at the bottom right of the screen, for browsers without a notification service. */
export class PopUpNotification {
  readonly #slots: Slot[];
  #waiting: NotificationData[] = [];
  readonly #windows: Pick<Locations, 'openInNewWindow'>;

  constructor(windows: Pick<Locations, 'openInNewWindow'> = locations) {
    this.#windows = windows;
    const step = POP_UP_BODY_HEIGHT + POP_UP_BORDER_HEIGHT + MARGIN;
    this.#slots = Array.from({ length: MAX_DISPLAYED_POP_UPS }, (_, n) => ({
      left: screen.width - POP_UP_TOTAL_WIDTH - MARGIN,
      top: screen.height - (n + 1) * step - TASK_BAR_HEIGHT,
      refill: new Timer(),
    }));
  }

  /** In the lowest free slot; without one the notice waits. It takes the place of an earlier one about the same. */
  show(data: NotificationData): void {
    const isSame = (other: NotificationData | undefined) => other !== undefined && tagOf(other) === tagOf(data);
    this.#waiting = this.#waiting.filter((other) => !isSame(other));
    const slot = this.#slots.find((one) => isSame(one.data)) ?? this.#slots.find((one) => !one.data);
    if (slot) this.#open(slot, data);
    else this.#waiting.push(data);
  }

  isNotificationOpen(nid: string | undefined): boolean {
    const notices = [...this.#waiting, ...this.#slots.map((slot) => slot.data)];
    return nid !== undefined && notices.some((data) => data?._nid === nid);
  }

  /** With `removeCallback` the notice's callbacks don't run; neither do they for a notice that was still queued. */
  closeNotification(nid: string | undefined, removeCallback = false): void {
    this.#waiting = this.#waiting.filter((data) => data._nid !== nid);
    const slot = this.#slots.find(({ data }) => data && data._nid === nid);
    if (slot) this.#close(slot, removeCallback);
  }

  closeAllNotifications(): void {
    this.#waiting = [];
    for (const slot of this.#slots) this.#close(slot, true);
  }

  #open(slot: Slot, data: NotificationData): void {
    const replaced = slot.popUp;
    slot.refill.cancel();
    slot.data = data;
    slot.popUp = undefined;
    replaced?.destroy();
    const opened = replaced && !replaced.popUpWindow.closed ? replaced.popUpWindow : this.#openWindow(slot, data);
    if (!opened) {
      this.#free(slot);
      return;
    }
    const popUp = new PopUp(data, opened);
    slot.popUp = popUp;
    popUp.on('destroy', () => slot.popUp === popUp && this.#free(slot));
  }

  #openWindow({ left, top }: Slot, data: NotificationData): PopUpWindow | undefined {
    const features = { width: POP_UP_TOTAL_WIDTH, height: POP_UP_BODY_HEIGHT, left, top, scrollbars: false };
    const address = addBuildHash('/webmail/notification.html');
    // only the test is asked for: of the others the user hears once in each browser that it blocks them
    const isQuiet = data.category !== 'test' && viewState().get(TOLD) === true;
    const opened = this.#windows.openInNewWindow(address, 'notification', tagOf(data), features, isQuiet);
    if (!opened) viewState().set(TOLD, true);
    return opened;
  }

  #close(slot: Slot, removeCallback: boolean): void {
    if (slot.popUp) slot.popUp.close(removeCallback);
    else this.#free(slot);
  }

  /** The newest of the waiting notices comes next. */
  #free(slot: Slot): void {
    const next = this.#waiting.pop();
    slot.popUp = undefined;
    slot.data = next;
    if (next) slot.refill.restart(REFILL_DELAY, () => this.#open(slot, next));
    else slot.refill.cancel();
  }
}
