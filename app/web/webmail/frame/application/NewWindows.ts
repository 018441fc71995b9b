import { tr } from '../../locale/translate.ts';
import { encodeComponent } from '../navigation/hashText.ts';
import type { AppInterface } from '../start/AppInterface.ts';
import { isClientPlace } from '../start/openWindow.ts';
import type { MsgImpl } from './Msg.ts';

/** Members of a window's features; booleans are written as "yes" and "no". */
export type WindowFeatures = Record<string, number | string | boolean | undefined>;

export interface NewWindowParts {
  hooks: Pick<AppInterface, 'createNewWindow' | 'getBlankPath'>;
  msg(): Pick<MsgImpl, 'alert'>;
  screen(): { availWidth: number; availHeight: number };
  /** Gives a window of the client what it shares with this one. */
  share(opened: Window): void;
}

const STEP = 20;
/** The share of the screen that stays free at each side. */
const MARGIN = 1 / 7;
const SMALLEST = { width: 800, height: 600 };
/** Space that the last window of a cascade keeps from the screen's edge. */
const KEPT_FREE = 80;
const FETCH_TIMEOUT = 60_000;

/** Opens windows, each a little beside the one before. */
export class NewWindows {
  /** Sanitizes foreign HTML for the window that will show it; `main.ts` provides it. */
  filterHtml: (content: string, view: Window) => string | Promise<string> = () => '';

  /** How many steps the next window is away from the middle. */
  #offset = 0;
  readonly #parts: NewWindowParts;

  constructor(parts: NewWindowParts) {
    this.#parts = parts;
  }

  /**
   * Action and id identify the window: if it is open already, it is reused. Undefined when no window opened; the user
   * has been told then, unless it is `quiet`.
   */
  open(url: string, action = '', id?: string, features: WindowFeatures = {}, quiet = false): Window | undefined {
    const address = url.startsWith('#') ? location.href.replace(/#.*/, '') + url : url;
    if (!isAllowed(address)) return undefined;
    const { hooks } = this.#parts;
    const isFiltered = action === 'filterContent';
    const name = id === undefined ? '_blank' : id === '' ? action : `${action}-${encodeComponent(id)}`;
    let opened: Window | null = null;
    try {
      opened = hooks.createNewWindow(isFiltered ? '' : address, name, this.#features(features), action);
    } catch {
      // the host has none for us
    }
    if (!opened && quiet) return undefined;
    if (!opened) {
      this.#parts
        .msg()
        .alert(tr('New window failed to open.', 'common'), tr('You may be using a pop-up blocker.', 'common'));
      return undefined;
    }
    if (isFiltered) void this.#fill(opened, address);
    else if (isClientPlace(address, hooks.getBlankPath())) this.#parts.share(opened);
    opened.focus();
    this.#offset++;
    return opened;
  }

  #features(own: WindowFeatures): string {
    const { availHeight, availWidth } = this.#parts.screen();
    const across = axis(availWidth, SMALLEST.width);
    const down = axis(availHeight, SMALLEST.height);
    const offset = this.#offset * STEP;
    // the next ones are placed on the other side
    if (offset > Math.min(across.margin, down.margin) - KEPT_FREE) this.#offset = -this.#offset;
    const features: WindowFeatures = {
      left: across.margin + offset,
      top: down.margin + offset,
      width: across.size,
      height: down.size,
      menubar: false,
      location: false,
      toolbar: false,
      scrollbars: true,
      resizable: true,
      ...own,
    };
    return Object.entries(features)
      .flatMap(([name, value]) => {
        if (value === undefined) return [];
        return `${name}=${typeof value === 'boolean' ? (value ? 'yes' : 'no') : value}`;
      })
      .join(',');
  }

  /** Shows a stranger's page where it can neither run anything nor reach the client. */
  async #fill(opened: Window, url: string): Promise<void> {
    try {
      const response = await fetch(url, { cache: 'no-store', signal: AbortSignal.timeout(FETCH_TIMEOUT) });
      if (!response.ok) return;
      const html = await this.filterHtml(await response.text(), opened);
      const frame = opened.document.createElement('iframe');
      frame.setAttribute('sandbox', 'allow-popups allow-popups-to-escape-sandbox');
      const head = '<meta http-equiv="x-dns-prefetch-control" content="off"><base target="_blank">';
      frame.srcdoc = `<!doctype html>${head}${html}`;
      frame.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;border:0;background:#fff';
      opened.document.body.replaceChildren(frame);
    } catch {
      // no answer, or the user has closed the window: it stays empty
    }
  }
}

function axis(available: number, smallest: number): { margin: number; size: number } {
  const margin = Number.isFinite(available) ? Math.floor(available * MARGIN) : 0;
  const size = Number.isFinite(available) ? Math.max(available - 2 * margin, smallest) : smallest;
  return { margin, size };
}

/** Links come from foreign mails too, so `javascript:` and the like are refused. */
function isAllowed(address: string): boolean {
  if (!address) return true;
  try {
    return ['http:', 'https:', 'mailto:'].includes(new URL(address, location.href).protocol);
  } catch {
    return false;
  }
}
