import { HTMLFilter } from './HTMLFilter.ts';

/** A stranger's whole page, such as an attached HTML file, with its style rules and without what could run or load. */
export function filterPage(content: string): string {
  const filter = new HTMLFilter();
  const body = filter.filterHtml(content, false);
  return `<style>${filter.getStyles()}</style><div class="email-body">${body}</div>`;
}
