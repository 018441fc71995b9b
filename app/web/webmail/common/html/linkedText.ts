import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import { limitCombiningMarks } from '../../../ui/combiningMarks.ts';
import type { Markup } from '../../../ui/render.ts';
import { LinkCreator } from './LinkCreator.ts';

const links = new LinkCreator();

export function mayHoldAddress(text: string): boolean {
  return /:\/\/|www\./i.test(text);
}

/** A plain text in which the web addresses can be followed. Most texts hold none, and need no parser. */
export function linkedText(text: string): Markup {
  return mayHoldAddress(text) ? unsafeHTML(links.linkText(text).html) : limitCombiningMarks(text);
}
