import type { Component } from '../../../ui/Component.ts';
import type { MainViewConfig } from '../application/ModuleDefinition.ts';
import type { QuickSearch } from '../search/QuickSearch.ts';

/** For the bell in the menu of a narrow window. */
export interface MenuBellConfig {
  /** The pop-up fills this component, and never opens by itself. */
  containingComponent: Component;
  onPopupShow(): void;
  onPopupHide(): void;
  onGotoPopupItem(): void;
}

/** What the frame shows beside the modules. What is missing takes no room. */
export interface FrameConfig extends MainViewConfig {
  /** The strip above everything else, for notices that stay. */
  toasts?: Component;
  /** `navigationquicksearch` */
  quickSearch?: QuickSearch;
  /** `reminderinfo` */
  reminderInfo?: Component;
  createMenuBell?(config: MenuBellConfig): Promise<Component>;
}
