// The layout of the windows. `Viewport` is the main window, with the bar (`NavigationBar`), the modules' buttons and the
// active module; `ViewportPart` is a window for one message. `Module` arranges a module's folders, list, preview and
// editor. `narrow/` is the layout for phones, and `people/` draws photos, names and chat statuses.

import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import { addRoot } from '../../../ui/query.ts';
import type { MainView } from '../application/ModuleDefinition.ts';
import type { QuickSearch } from '../search/QuickSearch.ts';
import type { FrameConfig } from './FrameConfig.ts';
import { ModuleButtons } from './ModuleButtons.ts';
import { NavigationBar } from './NavigationBar.ts';
import type { NavigationButton } from './NavigationButton.ts';
import { narrow } from './narrow/narrow.ts';
import { loadNarrowLayout } from './narrow/watchWidth.ts';
import './Viewport.css';

/** Fills the main window: the bar across the top, the buttons of the modules, and the module shown. */
export class Viewport extends Container implements MainView {
  static override readonly alias: string = 'viewport';
  static override readonly cls: string = 'webmail';
  static override readonly layout = 'column';

  readonly modules = new Container({ itemId: 'modules', cls: 'modules fills', layout: 'cards' });
  readonly quickSearch: QuickSearch | undefined;
  readonly navigationBar: NavigationBar;
  readonly #buttons: ModuleButtons;

  constructor(config: FrameConfig) {
    super({ itemId: 'mainView' });
    addRoot(this);
    this.quickSearch = config.quickSearch;
    this.#buttons = new ModuleButtons(config.modules);
    this.modules.el.setAttribute('role', 'main');
    if (config.toasts) this.add(config.toasts);
    if (environment.look === 'older') {
      this.navigationBar = this.add(new NavigationBar(config, this.#buttons));
      this.add(this.modules);
    } else {
      this.navigationBar = this.add(new NavigationBar(config));
      this.add(new Container({ cls: 'fills', layout: 'row', items: [this.#buttons, this.modules] }));
      const layout = this.own(new LazyPart(async () => new (await loadNarrowLayout()).NarrowLayout(this, config)));
      narrow.follow(this, (isOn) => isOn && layout.load());
    }
  }

  getModuleButton(moduleId: string): NavigationButton | undefined {
    return this.#buttons.getButton(moduleId);
  }

  pressButton(moduleId: string): void {
    this.#buttons.pressButton(moduleId);
    this.navigationBar.pressButton(moduleId);
  }

  setCount(moduleId: string, count: number): void {
    this.#buttons.getButton(moduleId)?.setCount(count);
  }

  showModule(moduleId: string, isShown: boolean): void {
    this.#buttons.getButton(moduleId)?.setVisible(isShown);
  }
}

export const createMainView = (config: FrameConfig): MainView => new Viewport(config);

declare global {
  interface ComponentAliases {
    viewport: Viewport;
  }
}
