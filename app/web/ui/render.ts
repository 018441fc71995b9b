import { render as litRender, nothing, type TemplateResult } from 'lit-html';
import { AsyncDirective } from 'lit-html/async-directive.js';
import { type ChildPart, type DirectiveResult, directive, type PartInfo, PartType } from 'lit-html/directive.js';
import type { Component } from './Component.ts';
import { place } from './place.ts';

export { html, nothing, svg, type TemplateResult } from 'lit-html';

/** What a template may show in a place: markup, text, a component (through `child`), lists of these, or nothing. */
export type Markup = TemplateResult | DirectiveResult | string | number | typeof nothing | undefined | null | Markup[];

// The browser's translation puts this element in the place of a text, and lit writes the next text into it. Words behind
// a `${…}` are where lit's place ends, and would be replaced, too: write them in the expression.
if (globalThis.HTMLFontElement) {
  Reflect.defineProperty(HTMLFontElement.prototype, 'data', { set: HTMLFontElement.prototype.replaceWith });
}

// the places that the templates being rendered have noted; lit builds new markup outside the document,
// where moving a living element into would end its frames
let noted: ChildPlace[] | undefined;

/** Renders a template into an element, then puts the components that it names into their places. */
export function render(markup: Markup, into: HTMLElement): void {
  const outer = noted;
  const mine: ChildPlace[] = [];
  noted = mine;
  try {
    litRender(markup, into);
  } finally {
    noted = outer;
  }
  for (const one of mine) one.settle();
}

class ChildPlace extends AsyncDirective {
  #part: ChildPart | undefined;
  #shown: Component | HTMLElement | undefined;

  constructor(info: PartInfo) {
    super(info);
    if (info.type !== PartType.CHILD) throw new Error('a component stands between elements, not in an attribute');
  }

  render(_shown: Component | HTMLElement | undefined): unknown {
    return nothing;
  }

  override update(part: ChildPart, [shown]: [Component | HTMLElement | undefined]): unknown {
    if (!noted) throw new Error('components are rendered by render(), not by lit alone');
    this.#part = part;
    if (this.#shown !== shown) this.#leave();
    this.#shown = shown;
    noted.push(this);
    return nothing;
  }

  settle(): void {
    const parent = this.#part?.parentNode;
    if (!this.#shown || !(parent instanceof Element)) return;
    place(parent, elementOf(this.#shown), this.#part?.endNode ?? null);
    if (!(this.#shown instanceof HTMLElement)) this.#shown.wake();
  }

  // comes before lit takes the old markup out of the page
  override disconnected(): void {
    this.#leave();
  }

  override reconnected(): void {
    this.settle();
  }

  #leave(): void {
    const element = this.#shown && elementOf(this.#shown);
    const parent = this.#part?.parentNode;
    // it may have been placed elsewhere since
    if (element && element.parentNode === parent) park(element);
    this.#shown = undefined;
  }
}

function elementOf(shown: Component | HTMLElement): HTMLElement {
  return shown instanceof HTMLElement ? shown : shown.el;
}

const childDirective = directive(ChildPlace);

/** The place of a component, or of an element that other code fills, in a template: `${child(this.form)}`. */
export function child(shown: Component | HTMLElement | undefined): DirectiveResult {
  return childDirective(shown);
}

let parking: HTMLElement | undefined;

/**
 * Keeps an element alive between two places. What isn't placed again before the turn ends leaves the document.
 * The box is invisible but laid out, since an element without a box loses its focus and its scrolling.
 */
function park(element: HTMLElement): void {
  if (!element.isConnected) return;
  if (!parking) {
    parking = document.createElement('div');
    parking.className = 'parking';
    parking.style.cssText = 'position:fixed;visibility:hidden;inset:0;overflow:hidden;z-index:-1';
  }
  if (!parking.isConnected) document.body.append(parking);
  if (!parking.firstChild) queueMicrotask(() => queueMicrotask(() => parking?.replaceChildren()));
  place(parking, element);
}
