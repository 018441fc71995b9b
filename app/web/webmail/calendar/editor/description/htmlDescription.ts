// An HTML description as it is shown, and as it is stored. Stored, it names its pictures by `cid:` references.

import { environment } from '../../../../ui/environment.ts';
import { parsePassive } from '../../../../ui/fields/richText/passiveMarkup.ts';
import type * as api from '../../../api/api.ts';
import { decodeAddress, isAbsolute } from '../../../common/html/addresses.ts';
import { filterHtml } from '../../../common/html/strings/filterHtml.ts';
import { settings } from '../../../frame/start/SettingsManager.ts';
import { t_htmlEncode } from '../../../locale/translate.ts';

export interface ShownHtml {
  /** Sanitized, with download addresses. It keeps the sender's classes, so it must be shown in a frame. */
  html: string;
  /** The attachments that it shows. */
  pictures: readonly api.Attachment[];
}

export function prepareContentId(contentId = ''): string {
  const id = contentId.startsWith('<') ? contentId.slice(1).replace(/>$/, '') : contentId;
  return id && `cid:${id}`;
}

/** The creator's own description, which he may change and save, keeps all its pictures; others come from a stranger. */
export function toShown(stored: string, attachments: readonly api.Attachment[], isOwn: boolean): ShownHtml {
  if (stored === '') return { html: '', pictures: [] };
  const byReference = new Map(attachments.map((one) => [prepareContentId(one.contentId), one]));
  const pictures = new Set<api.Attachment>();
  const urlRemap = (address: string) => {
    const picture = address === '' ? undefined : (byReference.get(address) ?? byReference.get(decodeAddress(address)));
    if (picture?.url) pictures.add(picture);
    return picture?.url ?? (isOwn && isAbsolute(address) ? address : undefined);
  };
  const catchExternalImages = !isOwn && !settings.get('webmail.mailImgAllowRemote');
  return { html: filterHtml(stored, { urlRemap, catchExternalImages }).html.html, pictures: [...pictures] };
}

/** Gives the markup with references again, and the pictures that it still uses. */
export function toStored({ html, pictures }: ShownHtml): ShownHtml {
  const used = new Set<api.Attachment>();
  let stored = html;
  // one address may be the beginning of another
  for (const picture of [...pictures].sort((one, other) => (other.url?.length ?? 0) - (one.url?.length ?? 0))) {
    const address = picture.url?.replaceAll('&', '&amp;').replaceAll('"', '&quot;');
    if (!address || !stored.includes(address)) continue;
    used.add(picture);
    stored = stored.replaceAll(address, () => t_htmlEncode(prepareContentId(picture.contentId)));
  }
  return { html: stored, pictures: pictures.filter((picture) => used.has(picture)) };
}

/**
 * Markup without visible content. The older look only recognises the filler that Firefox leaves in an emptied editor.
 */
export function isBlankHtml(html: string): boolean {
  if (html === '') return true;
  if (environment.look === 'older') return html === '<br>' && environment.isFirefox;
  if (html.includes('<img')) return false; // called at every change, and parsing a screenshot's data takes long
  const body = parsePassive(html);
  return !body.textContent?.trim() && !body.querySelector('[background], [style*="url("]');
}
