/** One touch sequence, from the first finger down to the last one up. Positions are those of the first finger. */
export interface TouchStatus<Options = undefined> {
  t_firstFingerId: number;
  t_startTime: number;
  t_startX: number;
  t_startY: number;
  t_currentX: number;
  t_currentY: number;
  t_totalOffsetX: number;
  t_totalOffsetY: number;
  /** Since the finger's previous position. */
  t_offsetX: number;
  t_offsetY: number;
  /** The events of the sequence so far. */
  t_count: number;
  /** Anywhere on the surface. */
  t_fingers: number;
  t_maxFingers: number;
  t_isFirstTouch: boolean;
  t_event: TouchEvent;
  /** Only Safari reports these two. */
  t_scale?: number;
  t_rotation?: number;
  t_touchCollections: Pick<TouchEvent, 'touches' | 'changedTouches' | 'targetTouches'>;
  /** These three are set when the last finger is lifted. Pixels per millisecond. */
  t_velocityX?: number;
  t_velocityY?: number;
  t_duration?: number;
  /** Empty at the start of each sequence, for the host's own values. */
  t_hostStatus: Record<string, unknown>;
  t_hostOptions: Options | undefined;
  /** A mouse event at the finger. Its target is where the touch began, or with `setNewTarget` what is there now. */
  t_createFrameworkEventFromTouch(type: string, setNewTarget?: boolean, button?: number): MouseEvent;
  /** The same, under the name by which the widget library's pages call it. */
  t_createExtEventFromTouch(type: string, setNewTarget?: boolean): MouseEvent;
}

type Callback<Options> = (status: TouchStatus<Options>) => void;

export interface TouchConfig<Options = undefined> {
  t_element: EventTarget;
  t_onTouchStart?: Callback<Options>;
  t_onTouchMove?: Callback<Options>;
  /** Also for a touch that the system has cancelled. */
  t_onTouchEnd?: Callback<Options>;
  t_onSingleTap?: Callback<Options>;
  /** A tap with two fingers. */
  t_onDoubleTap?: Callback<Options>;
  t_scope?: object;
  /** False leaves scrolling and zooming to the browser. */
  t_preventDefault?: boolean;
}

const EVENTS = ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const;
/** A touch that ends sooner is a tap, however far it has moved. Milliseconds. */
const TAP_TIME = 320;

/** Follows the touches on an element, and reports taps. Each status includes the `options`. */
export class T_TouchController<Options = undefined> {
  /** That of the running sequence, or of the last one. */
  t_status: TouchStatus<Options> | undefined;

  readonly #config: TouchConfig<Options>;
  readonly #options: Options | undefined;
  #isRunning = false;

  constructor(config: TouchConfig<Options>, options?: Options) {
    this.#config = config;
    this.#options = options;
    const passive = config.t_preventDefault === false;
    for (const type of EVENTS) config.t_element.addEventListener(type, this, { passive });
  }

  handleEvent(event: TouchEvent): void {
    const { t_onTouchEnd, t_onTouchMove, t_onTouchStart, t_preventDefault } = this.#config;
    const isStart = event.type === 'touchstart';
    // the end of a touch never arrives when its element has left the page; a lone finger then begins anew
    const isFirst = isStart && (!this.#isRunning || event.touches.length === 1);
    if (isFirst) this.#begin(event);
    const status = this.t_status;
    if (!status || !this.#isRunning) return;
    this._t_updateStatus(event);
    status.t_isFirstTouch = isFirst;
    if (isStart) this.#call(t_onTouchStart, status);
    else if (event.type === 'touchmove') this.#call(t_onTouchMove, status);
    else {
      this.#lift(status, event);
      this.#call(t_onTouchEnd, status);
    }
    if (t_preventDefault !== false && event.cancelable) event.preventDefault();
  }

  /** A host may replace it with one that calls it and then adds members of its own. */
  _t_updateStatus(event: TouchEvent): void {
    if (this.t_status) update(this.t_status, event);
  }

  destroy(): void {
    for (const type of EVENTS) this.#config.t_element.removeEventListener(type, this);
  }

  #begin(event: TouchEvent): void {
    const { clientX, clientY, identifier } = event.touches[0];
    const status: TouchStatus<Options> = {
      t_firstFingerId: identifier,
      t_startTime: event.timeStamp,
      t_startX: clientX,
      t_startY: clientY,
      t_currentX: clientX,
      t_currentY: clientY,
      t_totalOffsetX: 0,
      t_totalOffsetY: 0,
      t_offsetX: 0,
      t_offsetY: 0,
      t_count: 0,
      t_fingers: 0,
      t_maxFingers: 0,
      t_isFirstTouch: true,
      t_event: event,
      t_touchCollections: event,
      t_hostStatus: {},
      t_hostOptions: this.#options,
      t_createFrameworkEventFromTouch: (type, setNewTarget, button) => mouseEventAt(status, type, setNewTarget, button),
      t_createExtEventFromTouch: (type, setNewTarget) => mouseEventAt(status, type, setNewTarget),
    };
    this.t_status = status;
    this.#isRunning = true;
  }

  #lift(status: TouchStatus<Options>, event: TouchEvent): void {
    const duration = event.timeStamp - status.t_startTime;
    const isCancelled = event.type === 'touchcancel';
    if (status.t_fingers === 0 || isCancelled) {
      this.#isRunning = false;
      status.t_duration = duration;
      status.t_velocityX = duration > 0 ? status.t_totalOffsetX / duration : 0;
      status.t_velocityY = duration > 0 ? status.t_totalOffsetY / duration : 0;
    }
    if (isCancelled || duration >= TAP_TIME) return;
    if (status.t_maxFingers === 1) this.#call(this.#config.t_onSingleTap, status);
    else if (status.t_maxFingers === 2) this.#call(this.#config.t_onDoubleTap, status);
  }

  #call(callback: Callback<Options> | undefined, status: TouchStatus<Options>): void {
    callback?.call(this.#config.t_scope, status);
  }
}

function update(status: TouchStatus<unknown>, event: TouchEvent & { scale?: number; rotation?: number }): void {
  const finger = [...event.changedTouches].find(({ identifier }) => identifier === status.t_firstFingerId);
  if (finger) {
    status.t_totalOffsetX = finger.clientX - status.t_startX;
    status.t_totalOffsetY = finger.clientY - status.t_startY;
    status.t_offsetX = finger.clientX - status.t_currentX;
    status.t_offsetY = finger.clientY - status.t_currentY;
    status.t_currentX = finger.clientX;
    status.t_currentY = finger.clientY;
  }
  status.t_count++;
  status.t_fingers = event.touches.length;
  status.t_maxFingers = Math.max(status.t_maxFingers, status.t_fingers);
  status.t_event = event;
  status.t_scale = event.scale;
  status.t_rotation = event.rotation;
  status.t_touchCollections = event;
}

function mouseEventAt(status: TouchStatus<unknown>, type: string, setNewTarget = false, button = 0): MouseEvent {
  const { t_currentX: clientX, t_currentY: clientY } = status;
  const event = new MouseEvent(type, { bubbles: true, cancelable: true, button, clientX, clientY, view: window });
  const target = setNewTarget ? document.elementFromPoint(clientX, clientY) : status.t_event.target;
  return Object.defineProperty(event, 'target', { value: target });
}
