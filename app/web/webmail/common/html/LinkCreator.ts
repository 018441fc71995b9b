import { parseInert } from '../../../ui/fields/richText/passiveMarkup.ts';
import { SafeHtml } from '../../../ui/markup.ts';
import { t_htmlEncode } from '../../locale/translate.ts';
import { disarmScript, MAIL_CLS } from './addresses.ts';
import { type FoundAddress, findAddresses } from './findAddresses.ts';
import { htmlHelper } from './htmlHelper.ts';

/** Turns web and e-mail addresses in a text into links. */
export class LinkCreator {
  /**
   * Links the addresses in the text of a sanitized message. An element is changed in place, which saves parsing its
   * markup again.
   */
  replace(input: SafeHtml): SafeHtml;
  replace(input: Element): void;
  replace(input: SafeHtml | Element): SafeHtml | undefined {
    if (!(input instanceof SafeHtml)) {
      linkTexts(input);
      return undefined;
    }
    if (!MAY_HOLD_LINK.test(input.html)) return input;
    const body = parseInert(input.html);
    linkTexts(body);
    return new SafeHtml(body.innerHTML);
  }

  /** A plain text as markup, with links for its web addresses. */
  linkText(text: string): SafeHtml {
    return new SafeHtml(
      linkedMarkup(
        text,
        findAddresses(text).filter(({ type }) => type === 'web'),
      ),
    );
  }
}

const MAY_HOLD_LINK = /:\/\/|www\.|@|<a[\s>]/i;

/** No document of the page, so that nothing loads while the new nodes are made. */
const workshop = parseInert().ownerDocument.createElement('template');

function linkTexts(root: Element): void {
  for (const link of root.querySelectorAll('a')) {
    htmlHelper.decodeNode(link);
    const href = link.getAttribute('href') ?? '';
    const disarmed = disarmScript(href);
    if (disarmed !== href) link.setAttribute('href', disarmed);
  }
  const texts = root.ownerDocument.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const candidates: Text[] = [];
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    const text = node as Text; // the walker shows nothing else
    if (MAY_HOLD_LINK.test(text.data) && !htmlHelper.isDescendantofType(text, 'a')) candidates.push(text);
  }
  for (const text of candidates) {
    const found = findAddresses(text.data);
    if (found.length === 0) continue;
    workshop.innerHTML = linkedMarkup(text.data, found);
    text.replaceWith(workshop.content);
  }
}

function linkedMarkup(text: string, addresses: readonly FoundAddress[]): string {
  let markup = '';
  let done = 0;
  for (const { href, index, text: shown, type } of addresses) {
    const address = t_htmlEncode(href);
    const more = type === 'mail' ? `class="${MAIL_CLS}"` : `title="${address}" target="_blank"`;
    markup += `${t_htmlEncode(text.slice(done, index))}<a href="${address}" ${more}>${t_htmlEncode(shown)}</a>`;
    done = index + shown.length;
  }
  return markup + t_htmlEncode(text.slice(done));
}
