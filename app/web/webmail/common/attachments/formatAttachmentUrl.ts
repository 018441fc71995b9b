import { appInterface } from '../../frame/start/AppInterface.ts';
import { base64Decode, quotedPrintableDecode, textIsBEncoded } from '../../frame/utils/encodedNames.ts';
import { wellFormed } from '../../frame/utils/texts.ts';

/** Where an uploaded file can be had again; nothing for one without an id or a name. */
export function formatAttachmentUrl(
  { id, name }: { id?: string; name?: string },
  targetUser: string,
  forceName?: string,
): string | undefined {
  const fileName = forceName || name;
  if (!id || !fileName) return undefined;
  const plain = textIsBEncoded(fileName) ? base64Decode(fileName) : quotedPrintableDecode(fileName);
  // the name is one part of the path, whatever it holds; dots alone would lead elsewhere, even when they are encoded
  const path = encodeURIComponent(wellFormed(plain)).replace(/^\.{1,2}$/, '_');
  const url = `/webmail/api/download/tmp/${id}/${path}?target-user=${encodeURIComponent(targetUser)}`;
  return appInterface.getInlineAttachmentPath(url);
}
