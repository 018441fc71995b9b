import type { T_Dialog } from './Dialog.ts';
import type { T_Layout } from './Layout.ts';
import type { _T_MessageBox } from './MessageBox.ts';

/** Knows the page's layout and what is open above it. The stacking itself is the floating layer's. */
class WindowManager {
  _t_mainLayout: T_Layout | undefined;
  _t_messageBox: _T_MessageBox | undefined;
  /** The open dialogs, the topmost last. */
  _t_stack: T_Dialog[] = [];

  t_getActiveWindow(ignoreMessageBox = false): T_Dialog | _T_MessageBox | null {
    if (!ignoreMessageBox && this._t_messageBox?.t_extWidget.isOpen) return this._t_messageBox;
    return this._t_stack.at(-1) ?? null;
  }
}

export const _t_windowManager: WindowManager = new WindowManager();
