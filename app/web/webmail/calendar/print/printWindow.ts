import { type Markup, render } from '../../../ui/render.ts';
import { getStyles } from '../../frame/utils/styles.ts';
import rules from './print.css?inline';

/** A style sheet that never comes must not keep the dialog away. Milliseconds. */
const LONGEST_WAIT = 5000;

/**
 * Fills an empty window with a light document that has the client's styles, and ends when those and the fonts are there.
 * It has no script, which the page's policy would forbid: its listeners are the opener's. False when the user has closed it.
 */
export async function writePrintWindow(target: Window, title: string, content: Markup): Promise<boolean> {
  if (target.closed) return false;
  const page = target.document;
  page.open();
  // nothing else gives an empty window a document type
  page.write('<!doctype html><html class="printPage"><head></head><body class="printPreview"></body></html>');
  page.close();
  const { lang, dataset } = document.documentElement;
  page.documentElement.lang = lang;
  page.documentElement.dataset.look = dataset.look;
  page.head.innerHTML = getStyles();
  page.head.append(Object.assign(page.createElement('style'), { textContent: rules }));
  page.title = title; // browsers propose it as the name of a PDF file
  render(content, page.body);
  await Promise.race([whenStyled(page), new Promise((done) => setTimeout(done, LONGEST_WAIT))]);
  return !target.closed;
}

async function whenStyled(page: Document): Promise<void> {
  const loads = [...page.querySelectorAll('link')].map(
    (link) =>
      new Promise((done) => {
        for (const name of ['load', 'error']) link.addEventListener(name, done);
      }),
  );
  await Promise.all(loads);
  page.body.getBoundingClientRect(); // only a layout asks for the fonts
  await page.fonts.ready;
}
