import { TouchAndHoldController } from '../../../../ui/touch/TouchAndHoldController.ts';
import './touch.css';

/** Where a held finger opens the context menu. Other widgets join by the attribute. */
const HOLD_AREAS = '.rowView, .mobileMenuRow, [data-hold-menu]';

/** What only touch devices need; others never fetch it. */
export function startTouch(): void {
  document.body.classList.add('touchDevice');
  new TouchAndHoldController(HOLD_AREAS);
}
