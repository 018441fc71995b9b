import { TouchAndHoldController } from '../../../../ui/touch/TouchAndHoldController.ts';
import { followKeyboard } from './keyboard.ts';
import './touch.css';

/** Where a held finger opens the context menu. */
const HOLD_AREAS = '.rowView, .mobileMenuRow, .calPanel';

/** What only touch devices need; others never fetch it. */
export function startTouch(): void {
  document.body.classList.add('touchDevice');
  new TouchAndHoldController(HOLD_AREAS);
  followKeyboard();
  closeMenusOnly();
}

/** The tap that closes a menu does nothing else: what the menu has covered isn't meant. */
function closeMenusOnly(): void {
  let menus: Element[] = [];
  // before the press closes them
  window.addEventListener(
    'pointerdown',
    () => {
      menus = [...document.querySelectorAll('.floating[role="menu"]:not([hidden])')];
    },
    true,
  );
  const onEnd = (event: TouchEvent) => {
    if (event.cancelable && menus.some((menu) => !menu.checkVisibility())) event.preventDefault(); // no click follows
  };
  window.addEventListener('touchend', onEnd, { capture: true, passive: false });
}
