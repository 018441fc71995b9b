/*
 * Draws a table of sample buttons: each base configuration gives one line, and each line repeats
 * the same six contents, from a plain text to a text too long for a narrow button. `show` builds
 * new buttons on every call.
 */
import { Button, type ButtonConfig } from '../../ui/buttons/Button.ts';
import { child, html } from '../../ui/render.ts';

export const title = 'Buttons';
export const order = 50;

const ROWS: ButtonConfig[] = [
  {},
  { isDefault: true },
  { isFlat: true },
  { isLight: true },
  { isSlim: true },
  { cls: 'secondaryButton' },
  { isFlat: true, disabled: true },
  { isDefault: true, disabled: true },
];

/**
 * The content is spread after the row and would win if both set the same key. No key occurs in
 * both, so `{ isFlat, disabled }` with 'Reply' gives a flat, disabled button with its icon.
 */
export const show = () => html`
  <div class="gallery-panel stacked">
    ${ROWS.map(
      (row) => html`
        <div style="display: flex; flex-wrap: wrap; gap: 12px; align-items: center">
          ${[
            { text: 'Save' },
            { text: 'Reply', iconCls: 'reply' },
            { tooltip: 'Print', iconCls: 'print' },
            { text: 'Pressed', enableToggle: true, pressed: true },
            { text: 'More', showMenuArrow: true },
            { text: 'Přeposlat jako přílohu dalším příjemcům', iconCls: 'forward' },
          ].map((one) => child(new Button({ ...row, ...one })))}
        </div>`,
    )}
  </div>`;
