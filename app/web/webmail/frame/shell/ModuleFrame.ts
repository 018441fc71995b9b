import { Button } from '../../../ui/buttons/Button.ts';
import type { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import { environment } from '../../../ui/environment.ts';
import { resizableEdge } from '../../../ui/panel/resizableEdge.ts';
import { tr } from '../../locale/translate.ts';
import type { ModuleFrameView } from '../application/ModuleView.ts';
import { type ColumnSize, folderColumnSize } from './columnSizes.ts';
import './Module.css';

export interface ModuleFrameConfig {
  /** As in the addresses: `mail`, `tasks`. */
  moduleId: string;
  /** Fills the folder column. */
  folderPanel: Component;
  /** Makes a new item, above the folders: `btnNewItem`. Only the newer look has it there; while narrow the round "+" presses it. */
  addButton?: Component;
  /** Below the folders. */
  mailboxStats?: Component;
}

/**
 * The two columns of a module: the folders, and an empty main part. `Module` fills that with list, preview and editor;
 * a module with a main part of its own, as the calendar, derives from this class and from `ModuleFrameController`:
 *
 *     super({ moduleId: 'calendar', folderPanel: new FolderPanel(), addButton });
 *     this.mainPart.add(new Panel({ top: [toolbar], layout: 'fit', items: [views] }));
 */
export class ModuleFrame extends Container implements ModuleFrameView {
  static override readonly alias: string = 'module';
  static override readonly cls: string = 'module';
  static override readonly layout = 'row';

  readonly moduleId: string;
  readonly folderPanel: Component;
  readonly addButton: Component | undefined;
  readonly mailboxStats: Component | undefined;
  readonly folderPanelCt: Container;
  /** Shows one of its cards at a time. */
  readonly mainPart: Container;
  /** List and preview stand one below the other, because side by side there is no room to read. */
  isTight = false;

  constructor({ addButton, folderPanel, mailboxStats, moduleId }: ModuleFrameConfig) {
    super({ itemId: moduleId });
    this.moduleId = moduleId;
    this.folderPanel = named(folderPanel, `${moduleId}FolderPanel`);
    this.addButton = addButton;
    this.mailboxStats = mailboxStats;
    const column = new Container({
      itemId: `${moduleId}FolderPanelCt`,
      cls: 'folderColumn',
      layout: 'column',
      items: [addButton, folderPanel, mailboxStats].filter((part) => part !== undefined),
    });
    column.el.setAttribute('role', 'region');
    column.el.setAttribute('aria-label', tr('Folders', 'common'));
    folderPanel.el.classList.add('fills');
    resizable(column, folderColumnSize(), `${moduleId}FolderPanel`, tr('Width of the folders', 'common'));
    this.folderPanelCt = this.add(column);
    this.mainPart = this.add(
      new Container({ itemId: `${moduleId}MainPart`, cls: 'moduleMainPart fills', layout: 'cards' }),
    );
    // no container query: in such a container browsers take minutes to count the items of a long list
    this.mainPart.watchSize();
    this.mainPart.on('resize', ({ el }, width) => {
      // 0 while another module is open
      if (width > 0) this.isTight = el.classList.toggle('tight', width < (environment.look === 'newer' ? 580 : 668));
    });
  }

  /** Between them the round "+" of a narrow window lets the user choose. */
  get addButtons(): readonly Button[] {
    return this.addButton instanceof Button ? [this.addButton] : [];
  }

  /** Brings the list forward, where a narrow window shows an item in its place. */
  showList(): void {}
}

/** Item ids are looked up across the window, so each part has one that names its module. */
export function named<T extends Component>(part: T, itemId: string): T {
  part.itemId ??= itemId;
  return part;
}

/** Gives a region an edge to drag, and remembers its size under `stateId`. */
export function resizable(component: Component, { size, ...edge }: ColumnSize, stateId: string, label: string): void {
  component.el.style[edge.edge === 'south' ? 'height' : 'width'] = `${size}px`;
  resizableEdge(component, { ...edge, stateId, label });
}

declare global {
  interface ComponentAliases {
    module: ModuleFrame;
  }
}
