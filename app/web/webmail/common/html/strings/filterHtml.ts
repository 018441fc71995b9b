import { SafeHtml } from '../../../../ui/markup.ts';
import type { SanitizedBody } from '../displayableBody.ts';
import { CSSProcessor } from './CSSProcessor.ts';
import { readDocument } from './readDocument.ts';
import { TreeWriter, type WriterOptions } from './TreeWriter.ts';

export interface FilterOptions extends WriterOptions {
  /** The selector of the element that will show the result. Without it the document's style rules are dropped. */
  cssSelector?: string;
  /** The document has been through here before: its rules are bound to that element already. */
  wasFiltered?: boolean;
}

/** For mails: the element that shows or quotes them has the class `mcnt`, and lies inside one that clips. */
export const MAIL_SCOPE = { cssSelector: '.mcnt', cssPrefix: 'mcnt' } as const;

/**
 * The string sanitizer: makes a stranger's HTML safe without the browser's parser, by the same decisions as
 * `HTMLFilter`, and turns addresses in its text into links. Without `cssPrefix` the sender's classes stay;
 * such a result belongs in a frame or a window of its own, never in the client's page.
 */
export function filterHtml(input: string, options: FilterOptions = {}): SanitizedBody {
  const { base, bodyAttributes, root, styleSheets } = readDocument(input);
  const writer = new TreeWriter(options, base);
  const { cssPrefix: prefix = '', cssSelector: container, wasFiltered: isBound } = options;
  if (container) {
    writer.css = new CSSProcessor({ container, prefix, isBound }, writer.loadable);
    for (const sheet of styleSheets) writer.css.addCssText(sheet);
    if (bodyAttributes) writer.css.addBody(bodyAttributes);
  }
  const html = new SafeHtml(writer.toHtml(root));
  return { html, css: writer.css?.toString() ?? '', externalImages: writer.hasHeldBack };
}
