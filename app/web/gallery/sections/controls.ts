/*
 * Lays out native buttons, text boxes, checkboxes and radio buttons that get their looks from
 * classes and attributes, without any component behind them. The buttons are the product of roles
 * and states, followed by a disabled one, one with an icon and one with an icon alone.
 */
import { html } from '../../ui/render.ts';

export const title = 'Plain buttons and fields';
export const order = 40;

const ROLES = ['', 'default', 'flat', 'default danger', 'small', 'slim'];
/**
 * States are set as classes, so the looks can stand side by side without a pointer.
 */
const STATES = ['', 'over', 'pressed'];

/**
 * The label falls through from state to role: 'flat' with 'over' reads 'over', 'flat' without a
 * state reads 'flat', and two empty strings read 'Outlined'. `indeterminate` is set as a property
 * because HTML has no attribute for it.
 */
export const show = () => html`
  <div class="gallery-panel stacked">
    ${ROLES.map(
      (role) => html`
        <div style="display: flex; flex-wrap: wrap; gap: 12px; align-items: center">
          ${STATES.map((state) => html`<button class="button ${role} ${state}">${state || role || 'Outlined'}</button>`)}
          <button class="button ${role}" disabled>disabled</button>
          <button class="button ${role}"><span class="icon print"></span>Print</button>
          <button class="button ${role} iconOnly" aria-label="Delete"><span class="icon delete"></span></button>
        </div>`,
    )}
  </div>
  <div class="gallery-panel" style="display: grid; grid-template-columns: repeat(auto-fit, minmax(220px, 1fr))">
    <input class="textbox" placeholder="Search people" />
    <input class="textbox" value="Weekly planning with everybody from the northern offices" />
    <input class="textbox" value="not an address" aria-invalid="true" />
    <input class="textbox" value="Read only" readonly />
    <input class="textbox" value="Disabled" disabled />
    <textarea class="textbox">Several lines
of text</textarea>
  </div>
  <div class="gallery-panel">
    <label><input type="checkbox" /> Off</label>
    <label><input type="checkbox" checked /> On</label>
    <label><input type="checkbox" .indeterminate=${true} /> Partly</label>
    <label><input type="checkbox" checked disabled /> Disabled</label>
    <label><input type="radio" name="sample" /> One</label>
    <label><input type="radio" name="sample" checked /> Other</label>
  </div>`;
