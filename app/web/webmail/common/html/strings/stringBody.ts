import { SafeHtml } from '../../../../ui/markup.ts';
import { AttachmentsFilter } from '../AttachmentsFilter.ts';
import { type BodySource, isReopened, plainTextHtml, type SanitizedBody, SEPARATOR } from '../displayableBody.ts';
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
  const filtered = parts.map(({ content = '', contentType }) => {
    const isHtml = contentType === 'ctTextHtml';
    const wasFiltered = isHtml && isReopened(source, content);
    const text = isHtml ? content : contentType === 'ctTextPlain' ? plainTextHtml(content) : '';
    const more = wasFiltered && { wasFiltered, cssPrefix: '' };
    return { ...filterHtml(text, { ...options, ...more }), wasFiltered };
  });
  map?.flushChanges();
  const pieces = filtered.map(({ css, html, wasFiltered }) =>
    css && !wasFiltered ? `<div class="email-body">${html}</div>` : html.html,
  );
  return {
    html: new SafeHtml(pieces.join(SEPARATOR)),
    css: filtered.map(({ css }) => css).join(''),
    externalImages: filtered.some(({ externalImages }) => externalImages),
  };
}
