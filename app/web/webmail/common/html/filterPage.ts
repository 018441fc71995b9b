import { constants } from '../../frame/start/constants.ts';
import { HTMLFilter } from './HTMLFilter.ts';

/** A stranger's whole page, such as an attached HTML file, with its style rules and without what could run or load. */
export async function filterPage(content: string): Promise<string> {
  if (!constants.nativeHtmlSupport) return (await import('./strings/filterHtml.ts')).filterHtml(content).html.html;
  const filter = new HTMLFilter();
  const body = filter.filterHtml(content, false);
  return `<style>${filter.getStyles()}</style><div class="email-body">${body}</div>`;
}
