import type { Config } from '../Config.ts';
import type { Bounds, ShellWindow, Size, WindowState } from '../platform/Platform.ts';
import { fitToScreens, isSame } from './geometry.ts';

/** Also the least size. */
const DEFAULT_SIZE: Size = { width: 1280, height: 700 };
const SAVE_DELAY = 200;

/** Keeps the main window's size, position and maximised state in `config.json`. */
export class SavedGeometry {
  readonly #config: Config;
  #pendingSave: NodeJS.Timeout | undefined;

  constructor(config: Config) {
    this.#config = config;
  }

  /** Without a position the window opens in the middle of the screen. */
  get wanted(): Size & Partial<Bounds> & { isMaximized: boolean } {
    const [width = DEFAULT_SIZE.width, height = DEFAULT_SIZE.height] = this.#pair('windowSize');
    const [x, y] = this.#pair('windowPosition');
    return { x, y, width, height, isMaximized: this.#config.get('windowMaximized') === true };
  }

  /** Puts a new window where the last one was, and follows it from then on. */
  async attach(window: ShellWindow): Promise<void> {
    const { isMaximized, ...wanted } = this.wanted;
    const [screens] = await Promise.all([window.screens(), window.readGeometry()]);
    const { bounds, leastSize } = fitToScreens(wanted, DEFAULT_SIZE, screens);
    if (window.state === 'normal' && !isSame(bounds, window.bounds)) await window.setBounds(bounds);
    if (isMaximized) await window.setState('maximized');
    window.on('move', () => this.#moved(window));
    window.on('state', (state, before) => void this.#changedState(window, state, before));
    window.trackGeometry();
    void window.setMinimumSize(leastSize);
  }

  /** For a window in full screen the bounds from before count. A maximised one leaves those that are saved. */
  save({ normalBounds: bounds, state }: ShellWindow): void {
    clearTimeout(this.#pendingSave);
    if (state === 'maximized') this.#config.set('windowMaximized', true);
    if (state === 'maximized' || state === 'minimized' || bounds.width === 0) return;
    if (state === 'normal') this.#config.set('windowMaximized', false);
    this.#config.set('windowSize', [bounds.width, bounds.height]);
    this.#savePosition(bounds);
  }

  #moved({ bounds, state }: ShellWindow): void {
    clearTimeout(this.#pendingSave);
    if (state === 'normal') this.#pendingSave = setTimeout(() => this.#savePosition(bounds), SAVE_DELAY);
  }

  async #changedState(window: ShellWindow, state: WindowState, before: WindowState): Promise<void> {
    clearTimeout(this.#pendingSave);
    if (state === 'minimized' && before === 'normal') this.#savePosition(window.bounds);
    if (state !== 'normal' || before === 'fullscreen') return;
    const { x, y } = this.wanted;
    const { bounds } = fitToScreens({ ...window.bounds, x, y }, DEFAULT_SIZE, await window.screens());
    if (x !== undefined && !isSame(bounds, window.bounds)) await window.setBounds(bounds);
  }

  #savePosition({ x, y }: Bounds): void {
    this.#config.set('windowPosition', [x, y]);
  }

  #pair(key: string): (number | undefined)[] {
    const value = this.#config.get(key);
    return Array.isArray(value) && value.length === 2 && value.every(Number.isInteger) ? value : [];
  }
}
