import { SafeHtml } from '../../../../ui/markup.ts';
import { AttachmentsFilter } from '../AttachmentsFilter.ts';
import { type BodySource, plainTextHtml, type SanitizedBody, SEPARATOR } from '../displayableBody.ts';
import { filterHtml, MAIL_SCOPE } from './filterHtml.ts';

/** What `displayableBody` does, for servers that have switched the browser's parser off. */
export function stringBody(source: BodySource, allowsRemote: boolean): SanitizedBody | undefined {
  const { attachments, isJunk, parts, showExternal, textLinksStaysUntouched } = source;
  if (!parts) return undefined;
  const map = attachments && new AttachmentsFilter(source);
  const options = {
    ...MAIL_SCOPE,
    textLinksStaysUntouched,
    catchExternalImages: !showExternal && (Boolean(isJunk) || !allowsRemote),
    urlRemap: (address: string) => map?.getInlineAttchPath(address),
  };
  const filtered = parts.map(({ content = '', contentType }) =>
    filterHtml(
      contentType === 'ctTextHtml' ? content : contentType === 'ctTextPlain' ? plainTextHtml(content) : '',
      options,
    ),
  );
  map?.flushChanges();
  const pieces = filtered.map(({ css, html }) => (css ? `<div class="email-body">${html}</div>` : html.html));
  return {
    html: new SafeHtml(pieces.join(SEPARATOR)),
    css: filtered.map(({ css }) => css).join(''),
    externalImages: filtered.some(({ externalImages }) => externalImages),
  };
}
