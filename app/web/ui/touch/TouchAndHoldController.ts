import { componentOf } from '../Component.ts';
import { RowView } from '../lists/RowView.ts';
import { is } from '../query.ts';
import { Source } from '../Source.ts';
import { T_TouchController, type TouchStatus } from './T_TouchController.ts';

/** Milliseconds. */
export const HOLD_TIME = 800;
/** No finger rests quite still. Pixels. */
const TREMBLE = 8;
/** The mouse events that a browser makes of a lifted finger have come by then. Milliseconds. */
const LIFT_ECHO = 400;
const RIGHT_BUTTON = 2;
/** Here a hold marks text. */
const TEXT = 'input:not([type="checkbox"]), textarea, [contenteditable], .selectable';
/** A finger that rests on one of these is about to drag. */
const HANDLE = ':has(> .icon.grip)';

/**
 * Turns a held finger into a right click, in all elements that match `areas`: the widgets there get `contextmenu` and
 * need no code for touch. One controller serves the page, and never keeps the browser from scrolling.
 */
export class TouchAndHoldController extends Source {
  readonly #areas: string;
  readonly #hold = this.timer(() => this.#held());
  readonly #echo = this.timer(() => this.#forget());
  /** The touch that may become a hold, or has become one. */
  #touch: TouchStatus | undefined;
  /** The menu is open, and the finger that has opened it must not click. */
  #hasHeld = false;
  #isDispatching = false;

  constructor(areas: string, page: Document = document) {
    super();
    this.#areas = areas;
    this.own(
      new T_TouchController({
        t_element: page,
        t_preventDefault: false,
        t_onTouchStart: (status) => this.#start(status),
        t_onTouchMove: ({ t_totalOffsetX, t_totalOffsetY }) => {
          if (!this.#hasHeld && Math.hypot(t_totalOffsetX, t_totalOffsetY) > TREMBLE) this.#forget();
        },
        t_onTouchEnd: () => (this.#hasHeld ? this.#echo.restart(LIFT_ECHO) : this.#forget()),
      }),
    );
    this.listen(page, 'contextmenu', (event) => this.#onOwnMenu(event), { capture: true });
    // the next press is meant, with whatever it is made
    this.listen(page, 'pointerdown', () => this.#hasHeld && this.#forget(), { capture: true });
    for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'] as const) {
      this.listen(page, type, (event) => this.#hasHeld && this.#swallow(event), { capture: true });
    }
  }

  #start(status: TouchStatus): void {
    this.#forget();
    const { target } = status.t_event;
    if (!status.t_isFirstTouch || !(target instanceof Element)) return;
    if (!target.closest(this.#areas) || target.closest(`${TEXT}, ${HANDLE}`)) return;
    this.#touch = status;
    this.#hold.restart(HOLD_TIME);
  }

  /** Android raises `contextmenu` for a hold itself, and sooner; the hold must not be reported twice. */
  #onOwnMenu(event: MouseEvent): void {
    const isByFinger = event instanceof PointerEvent && event.pointerType === 'touch';
    if (isByFinger && event.target instanceof Element && event.target.closest(HANDLE)) this.#swallow(event);
    if (!this.#touch || this.#isDispatching) return;
    this.#swallow(event);
    this.#hold.flush();
  }

  #held(): void {
    const touch = this.#touch;
    if (!touch) return;
    const eventOf = (type: string) => touch.t_createFrameworkEventFromTouch(type, true, RIGHT_BUTTON);
    const { target } = eventOf('contextmenu');
    if (!(target instanceof Element) || !target.closest(this.#areas)) return;
    this.#hasHeld = true;
    this.#isDispatching = true;
    const list = componentOf(target);
    if (list instanceof RowView) selectRowAt(list, target);
    else target.dispatchEvent(eventOf('mousedown'));
    // each at what is under the finger by then: the step before may have drawn that anew
    const request = eventOf('contextmenu');
    request.target?.dispatchEvent(request);
    this.#isDispatching = false;
  }

  #swallow(event: Event): void {
    if (this.#isDispatching) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  #forget(): void {
    this.#hold.cancel();
    this.#echo.cancel();
    this.#touch = undefined;
    this.#hasHeld = false;
  }
}

/** Without a click, which would open the item. To select a folder would open it, so trees keep their selection. */
function selectRowAt(list: RowView, target: Element): void {
  const record = list.lineOf(target)?.line.record;
  if (record && list.isSelectable && !is(list, 'treeview') && !list.selection.isSelected(record)) {
    list.selection.choose(record);
  }
}
