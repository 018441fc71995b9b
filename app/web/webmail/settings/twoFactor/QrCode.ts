import { encode } from 'uqr';
import { Component } from '../../../ui/Component.ts';
import { html, type Markup } from '../../../ui/render.ts';

const SIZE = 264; // pixels
/** Scanners find the code by this much white around it, in modules. */
const BORDER = 4;

/** A QR code, black on white in every theme. */
export class QrCode extends Component {
  static override readonly cls: string = 'qrcode';

  readonly #canvas = document.createElement('canvas');

  constructor(label: string) {
    super({ itemId: 'qrCodeContainer', hidden: true });
    Object.assign(this.#canvas, { width: SIZE, height: SIZE, role: 'img', ariaLabel: label });
  }

  /** Shows the code of a text. It stays hidden without one, and for one that no code can hold. */
  setText(text: string): void {
    const context = this.#canvas.getContext('2d');
    const rows = text ? modulesOf(text) : undefined;
    this.setVisible(Boolean(context && rows));
    if (!context) return;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, SIZE, SIZE);
    if (!rows) return;
    // whole pixels: blurred edges make a dense code unreadable
    const step = Math.floor(SIZE / rows.length);
    const margin = Math.floor((SIZE - step * rows.length) / 2);
    context.fillStyle = '#000';
    for (const [y, row] of rows.entries()) {
      for (const [x, isDark] of row.entries())
        if (isDark) context.fillRect(margin + x * step, margin + y * step, step, step);
    }
  }

  protected override template(): Markup {
    return html`${this.#canvas}`;
  }
}

function modulesOf(text: string): boolean[][] | undefined {
  try {
    return encode(text, { ecc: 'H', border: BORDER }).data;
  } catch {
    return undefined; // too long; the user can still type the key
  }
}
