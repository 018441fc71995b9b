import { EventEmitter } from 'node:events';
import { createRequire } from 'node:module';
import type { MenuItem } from './menus.ts';
import type { Image, Tray, TrayEvents } from './Platform.ts';

interface HelperItem {
  title: string;
  tooltip: string;
  enabled?: boolean;
  checked?: boolean;
  items?: HelperItem[];
  click?(window: unknown): void;
}

/** As much of the package `systray2` as is used here; it is installed on demand, so its types may be missing. */
interface Helper {
  ready(): Promise<void>;
  onClick(listener: (event: { item: HelperItem }) => void): Promise<unknown>;
  kill(exitsNode: false): Promise<void>;
}

interface HelperClass {
  separator: HelperItem;
  new (options: { menu: { icon: string; title: string; tooltip: string; items: HelperItem[] } }): Helper;
}

/**
 * The tray icon on Windows, shown by a helper program. That can't add or remove items, so it is started anew when
 * anything has changed. It reports no click on the icon itself, and has no balloons.
 */
export class WindowsTray extends EventEmitter<TrayEvents> implements Tray {
  isShown = false;

  readonly #warn: (text: string) => void;
  #wanted = { icon: '', tooltip: '', menu: [] as readonly MenuItem[] };
  #shown = '';
  #helper: Helper | undefined;
  #lastChange = Promise.resolve();

  constructor(warn: (text: string) => void) {
    super();
    this.#warn = warn;
  }

  setImage(image: Image | undefined): void {
    this.#change({ icon: image?.file ?? '' });
  }

  setToolTip(tooltip: string): void {
    this.#change({ tooltip });
  }

  setMenu(menu: readonly MenuItem[]): void {
    this.#change({ menu });
  }

  async showBalloon(): Promise<boolean> {
    return false;
  }

  closeBalloon(): void {}

  destroy(): void {
    void this.#helper?.kill(false);
  }

  #change(change: { icon?: string; tooltip?: string; menu?: readonly MenuItem[] }): void {
    this.#wanted = { ...this.#wanted, ...change };
    this.#lastChange = this.#lastChange
      .then(() => this.#restart())
      .catch((error) => {
        this.isShown = false;
        this.#warn(`WindowsTray: ${error}`);
      });
  }

  async #restart(): Promise<void> {
    const { icon, menu, tooltip } = this.#wanted;
    const wanted = JSON.stringify(this.#wanted);
    if (wanted === this.#shown) return;
    this.#shown = wanted;
    const SysTray: HelperClass = createRequire(import.meta.url)('systray2').default;
    const toItem = ({ checked, click, enabled = true, label, submenu }: MenuItem): HelperItem =>
      label === undefined
        ? { ...SysTray.separator }
        : { title: label, tooltip: '', enabled, checked, click, items: submenu?.map(toItem) };
    await this.#helper?.kill(false);
    this.#helper = new SysTray({ menu: { icon, title: '', tooltip, items: menu.map(toItem) } });
    await this.#helper.onClick(({ item }) => item.click?.(undefined));
    await this.#helper.ready();
    this.isShown = true;
  }
}
