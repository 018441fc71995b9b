import { type Lib, lib } from '../namespace.ts';
import type { T_Dialog } from '../wrapper/Dialog.ts';
import type { T_Layout } from '../wrapper/Layout.ts';
import type { _T_MessageBox } from '../wrapper/MessageBox.ts';

const TEST_BLOCK = 100; // pixels, both ways

/** In whole percent. Mobile devices have none: their pixel ratio is the screen's density, whatever the zoom. */
export function t_getZoom(): number | undefined {
  if (lib.t_browserInfo.t_isMobileDevice()) return undefined;
  // 1.15 × 100 is 114.99… in binary arithmetic
  return Math.trunc(Number((devicePixelRatio * 100).toFixed(3))) || undefined;
}

export function _t_onWindowResize(): void {
  // the software keyboard changes the window's height, and nothing must move while the user types
  if (lib.t_isIPadCompatible && Math.abs(innerHeight - document.body.clientHeight) > 2) return;
  _t_resizeDialogs(innerWidth, innerHeight);
}

export function _t_resizeDialogs(width: number, height: number): void {
  for (const dialog of lib._t_windowManager._t_stack) dialog._t_fixDialogSizeAndPos({ width, height });
}

export function t_getViewport(): T_Layout | undefined {
  return lib._t_windowManager._t_mainLayout;
}

export function t_getActiveDialog(ignoreMessageBox = false): T_Dialog | _T_MessageBox | null {
  return lib._t_windowManager.t_getActiveWindow(ignoreMessageBox);
}

export function _t_createScrollerElement(): HTMLElement {
  if (lib._t_scrollerTestEl) return lib._t_scrollerTestEl;
  const block = document.createElement('div');
  const content = block.appendChild(document.createElement('div'));
  const size = (pixels: number) => `width: ${pixels}px; height: ${pixels}px`;
  block.style.cssText = `position: absolute; top: -100000px; left: -100000px; overflow: scroll; ${size(TEST_BLOCK)}`;
  block.style.visibility = 'hidden'; // Tab stops at whatever scrolls
  content.style.cssText = size(2 * TEST_BLOCK);
  lib._t_scrollerTestEl = document.body.appendChild(block);
  return block;
}

/** Measured once. */
export function t_getScrollbarSize(): NonNullable<Lib['_t_scrollbarSize']> {
  if (lib._t_scrollbarSize) return lib._t_scrollbarSize;
  const { clientHeight, clientWidth } = _t_createScrollerElement();
  const t_height = TEST_BLOCK - clientHeight;
  lib._t_scrollbarSize = { t_width: TEST_BLOCK - clientWidth, t_height, t_arrowHeight: t_height, t_minThumbHeight: 10 };
  return lib._t_scrollbarSize;
}

/** Makes the browser decide again whether an element needs its vertical scrollbar. */
export function _t_fixScrollbars(element: HTMLElement): void {
  if (getComputedStyle(element).overflowY !== 'auto') return;
  element.style.overflowY = 'hidden';
  setTimeout(() => (element.style.overflowY = 'auto'), 10);
}

/** Adjusts the page to a tablet or phone. */
export function _t_iPadAdapter(): void {
  lib.T_Grid.prototype._t_clicksToEdit = 1;
  if (!lib.t_isIPad) return; // on Android, zoomed fonts and icons blur
  // three equal scales keep the zoom when the device is turned
  const zoom = devicePixelRatio === 1 ? 1.4 : 1.2;
  const scales = `initial-scale=${zoom}, minimum-scale=${zoom}, maximum-scale=${zoom}`;
  document.querySelector('meta[name="viewport"]')?.setAttribute('content', `width=548, ${scales}, user-scalable=no`);
}

export function _t_isLandscapeMode(): boolean {
  return screen.orientation.angle % 180 !== 0;
}

export function _t_getKeyEventName(): 'keydown' {
  return 'keydown';
}
