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
}
