/** What a page may reach beyond its own origin, as sources of a content policy. */
export interface ForeignSources {
  frames?: string;
  media?: string;
  requests?: string;
  forms?: string;
}

/** The content policy of the client's own pages. */
export function pagePolicy({ forms = '', frames = '', media = '', requests }: ForeignSources): string {
  return [
    "default-src 'self'",
    "style-src 'self' 'unsafe-inline'", // messages bring their styles
    'img-src * data: blob:',
    `media-src 'self' data: blob: ${media}`.trim(),
    "font-src 'self' data:",
    `frame-src 'self' blob: ${frames}`.trim(),
    ...(requests ? [`connect-src 'self' ${requests}`] : []),
    "object-src 'none'",
    "base-uri 'none'",
    `form-action 'self' ${forms}`.trim(),
    "frame-ancestors 'self'",
  ].join('; ');
}

/** A foreign file must not act in the name of the user who looks at it. */
export const SANDBOX_POLICY =
  "sandbox; default-src 'none'; img-src 'self' data:; media-src 'self'; style-src 'unsafe-inline'";

/** The browser's own viewer refuses to run in a sandbox. It lets no document act for the origin anyway. */
export const needsSandbox = (contentType: string): boolean => !/^application\/pdf\s*(?:;[^,]*)?$/i.test(contentType);
