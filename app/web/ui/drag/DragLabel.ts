/*
 * Builds its element once, puts it in the page at the first show and from then on only shifts it,
 * until destroy takes it out.
 */
import { type Markup, render } from '../render.ts';
import './drag.css';
import type { DropSign } from './DropZone.ts';

/** The label at the pointer: what is dragged, and what a drop would do. */
export class DragLabel {
  readonly #el = document.createElement('div');
  readonly #text = document.createElement('span');

  constructor(text: Markup) {
    this.#el.className = 'dragLabel';
    this.#text.className = 'ellipsis';
    const sign = document.createElement('span');
    sign.className = 'dropSign';
    this.#el.append(sign, this.#text);
    render(text, this.#text);
  }

  show({ clientX, clientY }: PointerEvent, sign: DropSign): void {
    this.#el.dataset.sign = sign;
    if (!this.#el.isConnected) document.body.append(this.#el);
    const { offsetHeight, offsetWidth } = this.#el;
    // Measured above only once attached, as a detached element has no size. In a window 1000 wide
    // a label of 200 stops at 796, though a pointer at 900 asks for 914.
    const x = Math.min(clientX + 14, innerWidth - offsetWidth - 4);
    const y = Math.min(clientY + 16, innerHeight - offsetHeight - 4);
    this.#el.style.transform = `translate(${x}px, ${y}px)`;
  }

  destroy(): void {
    this.#el.remove();
  }
}
