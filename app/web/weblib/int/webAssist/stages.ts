/** Where the report dialog shows. It takes nothing from the component framework, which may be what has failed. */
export interface Stage {
  readonly view: Window;
  /** A window sends the form itself, and shows the service's answer, if the service is on the page's own origin. */
  readonly isWindow: boolean;
  close(): void;
}

const FRAME_STYLE = `position: fixed; z-index: 100000; box-sizing: border-box; width: 405px; height: 300px;
  left: calc(50% - 202px); top: calc(50% - 140px); border: 1px solid light-dark(#c5cbd5, #3a424f); border-radius: 8px;
  box-shadow: 0 12px 32px -4px rgb(0 0 0 / 30%)`;
const MASK_STYLE = 'position: fixed; z-index: 99999; inset: 0; background: light-dark(#ccc, #000); opacity: 0.5';

export function fitsFrame(): boolean {
  const { clientWidth = 0, clientHeight = 0 } = document.body ?? {};
  return clientWidth >= 460 && clientHeight >= 380;
}

/**
 * A frame above a mask. It keeps the focus while it is open, and then returns it to the last element that asked for it.
 */
export function t_showIframe(): Stage | undefined {
  const mask = place(document.createElement('div'), 'webAssistMask', MASK_STYLE);
  const frame = place(document.createElement('iframe'), 'webAssist', FRAME_STYLE);
  const open = new AbortController();
  const { signal } = open;
  let focusAfter = document.activeElement;
  const close = () => {
    if (signal.aborted) return;
    open.abort();
    mask.remove();
    frame.remove();
    if (focusAfter instanceof HTMLElement) focusAfter.focus({ preventScroll: true });
  };
  const view = frame.contentWindow;
  if (!view) {
    close();
    return undefined;
  }
  mask.addEventListener('mousedown', (event) => event.preventDefault());
  // a message box that opens for the same error would take the keys, beneath the mask
  const keepFocus = ({ target }: FocusEvent) => {
    if (target === frame || !(target instanceof Element)) return;
    focusAfter = target;
    queueMicrotask(() => signal.aborted || view.focus());
  };
  document.addEventListener('focusin', keepFocus, { signal, capture: true });
  return { view, isWindow: false, close };
}

/** Nothing where pop-ups are blocked. */
export function t_openWindow(): Stage | undefined {
  const view = open('', 'dedovWebAssist', 'width=500,height=290,menubar=no,status=yes');
  return view ? { view, isWindow: true, close: () => view.close() } : undefined;
}

function place<E extends HTMLElement>(element: E, id: string, style: string): E {
  element.id = id;
  element.style.cssText = style;
  element.setAttribute('data-notices', ''); // stays within reach beside a modal dialog
  return document.body.appendChild(element);
}
