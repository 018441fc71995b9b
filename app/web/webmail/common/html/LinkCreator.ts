import { SafeHtml } from '../../../ui/markup.ts';
import { t_htmlEncode } from '../../locale/translate.ts';
import { disarmScript } from './addresses.ts';
import { parseHtml } from './dom.ts';
import { htmlHelper } from './htmlHelper.ts';
import { linkAddresses, linkMails, linkShortNames } from './textLinks.ts';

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
    const { body } = parseHtml(input.html);
    linkTexts(body);
    return new SafeHtml(body.innerHTML);
  }

  /** Links web addresses and names beginning with "www." in a text that is HTML-encoded. */
  replaceURLs(text: string): string {
    return linkAddresses(text, (rest) => linkShortNames(rest, same));
  }

  /** A plain text as markup, with links for its web addresses. */
  linkText(text: string): SafeHtml {
    return new SafeHtml(this.replaceURLs(t_htmlEncode(text)));
  }
}

const MAY_HOLD_LINK = /:\/\/|www\.|@|<a[\s>]/i;

const same = (text: string) => text;
/** No document of the page, so that nothing loads while the new nodes are made. */
const workshop = parseHtml('').createElement('template');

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
    const encoded = t_htmlEncode(text.data);
    const linked = linkAddresses(encoded, (rest) => linkShortNames(rest, linkMails));
    if (linked === encoded) continue;
    workshop.innerHTML = linked;
    text.replaceWith(workshop.content);
  }
}
