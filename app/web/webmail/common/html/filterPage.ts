import { constants } from '../../frame/start/constants.ts';
import { HTMLFilter } from './HTMLFilter.ts';
import { removeCostlyParts } from './removeCostlyParts.ts';

type View = Pick<Window, 'innerWidth' | 'innerHeight'>;

/**
 * A stranger's whole page, such as an attached HTML file, with its style rules and without what could run, load, or stop
 * the window `view` that will show it.
 */
export async function filterPage(content: string, view: View): Promise<string> {
  const html = await sanitize(content);
  // the frame that shows the page is closed to our scripts, so the page is measured in a hidden one of the same size
  const probe = document.createElement('iframe');
  probe.setAttribute('sandbox', 'allow-same-origin');
  probe.style.cssText = 'position:fixed;inset:0;border:0;visibility:hidden';
  document.body.append(probe);
  try {
    const page = probe.contentDocument;
    if (!page) return '';
    page.write('<!doctype html><meta http-equiv="x-dns-prefetch-control" content="off"><body>');
    page.close();
    const { body } = page;
    body.innerHTML = html;
    const maximized = { innerWidth: screen.availWidth, innerHeight: screen.availHeight };
    for (const { innerHeight, innerWidth } of [view, maximized]) {
      Object.assign(probe.style, { width: `${innerWidth}px`, height: `${innerHeight}px` });
      await removeCostlyParts(body, [...page.querySelectorAll('style')]);
    }
    return body.innerHTML;
  } finally {
    probe.remove();
  }
}

async function sanitize(content: string): Promise<string> {
  if (!constants.nativeHtmlSupport) {
    const { filterHtml } = await import('./strings/filterHtml.ts');
    return filterHtml(content, { catchExternalImages: true }).html.html;
  }
  const filter = new HTMLFilter();
  const body = filter.filterHtml(content, false);
  return `<style>${filter.getStyles()}</style><div class="email-body">${body}</div>`;
}
