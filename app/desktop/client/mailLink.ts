import type { ComposeRecord } from '../../channels.ts';

/** The field of a mail link that names a MAPI mail's files. The shell hands out only those that it has announced itself. */
export const COPIES_FIELD = 'attachmentCopies';

/** A compose record as a mail link with properly encoded values, whatever the other program has written. */
export function mailLinkOf({ to, cc, bcc, subject, body, attachments }: ComposeRecord): string {
  const addresses = (list: string[] = []) =>
    list
      .map((one) => decode(one).trim())
      .filter(Boolean)
      .join(', ');
  const fields = {
    to: addresses(to),
    cc: addresses(cc),
    bcc: addresses(bcc),
    subject: decode(subject),
    body: decode(body),
    [COPIES_FIELD]: attachments?.map(decode).join('\n'),
  };
  const given = Object.entries(fields).flatMap(([name, value]) =>
    value ? `${name}=${encodeURIComponent(value)}` : [],
  );
  return `mailto:?${given.join('&')}`;
}

/** A "%" that begins no code stays as it is, and bytes that are no UTF-8 become the replacement character. */
function decode(value = ''): string {
  const decoder = new TextDecoder();
  // also half a surrogate pair, which couldn't be encoded again
  return decoder
    .decode(new TextEncoder().encode(value))
    .replace(/(?:%[\da-f]{2})+/gi, (codes) =>
      decoder.decode(Uint8Array.from(codes.split('%').slice(1), (digits) => Number.parseInt(digits, 16))),
    );
}
