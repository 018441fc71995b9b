import type { Component } from '../../../ui/Component.ts';
import type { Container } from '../../../ui/Container.ts';
import type { Source } from '../../../ui/Source.ts';
import type { QuickSearch } from '../search/QuickSearch.ts';
import type { SearchHints, SearchStore } from '../search/searchTypes.ts';
import type { FolderDirectory } from './FolderDirectory.ts';

/**
 * A module is a part of the client with a button of its own: mail, calendar, settings. To add one, write a folder with
 * a file `module.ts` that exports its definition, and enter the folder in `modules.ts`:
 *
 *     { id: 'notes', button: { text: …, tooltip: …, icon: 'notes' }, load: () => import('./notes/module.ts') }
 *
 *     // notes/module.ts
 *     export const module: ModuleDefinition = {
 *       controller: () => new NotesController(),
 *       view: () => new Notes(),
 *     };
 */
export interface ModuleEntry {
  /** Names the module in addresses, its button and its view. */
  id: string;
  /** A module without one is reached by other ways, as the settings are. */
  button?: ModuleButton;
  /** Loads the module's code, when the user first goes there. */
  load(): Promise<{ module: ModuleDefinition }>;
  /** Runs before the frame is made, if the client starts with this module: requests what its first screen will show. */
  requestAhead?(): void;
}

/** What the frame shows of a module whose code may not be there yet. Texts are read once the language is known. */
export interface ModuleButton {
  text(): string;
  tooltip(): string;
  /** A class of `ui/icons/`. */
  icon: string;
  /** Shows a number beside the icon: `MainView.setCount`. */
  hasCounter?: boolean;
}

/** What a module consists of. Everything is made once, when the module is first shown. */
export interface ModuleDefinition {
  /** Runs before anything is made: fetches code that only some users' settings ask for. */
  prepare?(): Promise<void>;
  controller(): ModulePart;
  /** Made and started after the module's controller, in this order, under these names. */
  controllers?: Readonly<Record<string, () => LaunchedController>>;
  /** Made after all controllers have run `init`; gets the module's id as its item id. */
  view?(): Component;
}

/** A controller that the application makes, once for each name. */
export interface LaunchedController extends Source {
  /** Runs before the view exists: for bindings by selector and for places in the address. */
  init?(): void;
  /** Runs when the view is in the page. */
  onLaunch?(application: ApplicationServices): void;
}

/** The controller of a module as the module loader sees it. */
export interface ModulePart extends LaunchedController {
  /** The module's view, set by the loader before `onLaunch`. */
  viewport?: Component;
  /** Whether the user sees the module; kept by the loader. */
  isActive?: boolean;
  /** The module's list, hidden while another module is made. */
  itemListPanel?: Component;
  activate?(): void;
  deactivate?(): void;
  /** Runs after the quick search has been given the module's store. */
  onActivate?(): void;
  /** What the quick search of the frame searches; a module without one hides the search. */
  getSearchStore?(): SearchStore | undefined;
  getSearchHints?(): SearchHints | undefined;
}

/** What controllers may ask of the application. */
export interface ApplicationServices {
  readonly folders: FolderDirectory;
  /** The controller of that name, made at the first request if its module has been loaded. */
  getController(name: string): LaunchedController | undefined;
  getActiveModule(): Component | undefined;
  /** Shows a number on the module's button. */
  updateCount(moduleId: string, count: number): void;
  /** The text in the quick search that names what is searched, such as the folder. */
  setSearchTarget(name: string): void;
  searchFocus(): void;
  resetSearch(): void;
}

/** The frame of the main window; `frame/shell/` makes it, the application fills and steers it. */
export interface MainView extends Component {
  /** The views of the modules, one shown at a time; `#modules`. */
  readonly modules: Container;
  /** Marks the button of the module shown as pressed, and releases the one before; none for a module without a button. */
  pressButton(moduleId: string): void;
  setCount(moduleId: string, count: number): void;
  /** Shows or hides the button of a module that only some users have. */
  showModule(moduleId: string, isShown: boolean): void;
  /** Searches the module shown. */
  readonly quickSearch?: QuickSearch;
}

/** What the frame is made from: `createMainView(config)` in `frame/shell/`. */
export interface MainViewConfig {
  /** The buttons of the modules, in their order. One that is `hidden` is shown later by the application. */
  modules: readonly (ModuleButton & { id: string; hidden?: boolean })[];
}
