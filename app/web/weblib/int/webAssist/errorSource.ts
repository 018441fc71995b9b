type PageAddress = Pick<Location, 'protocol' | 'host' | 'pathname'>;

interface KnownError {
  message: RegExp;
  url?: RegExp;
  line?: number;
}

/** Errors of browser extensions and other foreign code. */
export const t_whitelist: readonly KnownError[] = [
  { message: /^.*window.jsbSmile.*$/ },
  { message: /^.*uplListener.*$/ },
  { message: /^Script error\.?$/, line: 0 },
  { message: /^Uncaught Error: Error connecting to extension (?:[a-z]{32}|null)$/, url: /^runtime$/ },
  { message: /Error calling method on NPObject/ },
  { message: /^ReferenceError: (?:Can't find variable: intranstv|intranstv is not defined)$/ },
  { message: /^Uncaught Error: Attempting to use a disconnected port object$/, url: /bindings|messaging/i },
  // the browser's notice that a layout took one frame more
  { message: /^ResizeObserver loop/ },
];

/** The address of an error without scheme and own host; nothing when the error isn't ours. */
export function t_formatUrl(message: string, url: string, line: unknown, page: PageAddress): string | undefined {
  const isKnown = (known: KnownError) =>
    known.message.test(message) && (known.url?.test(url) ?? true) && (known.line === undefined || known.line === line);
  if (t_whitelist.some(isKnown)) return undefined;
  const [, scheme, rest] = /^(.*?):\/\/(.*)$/s.exec(url) ?? [];
  if (scheme === undefined) return url;
  if (!/^(?:https?|file)$/i.test(scheme)) return undefined;
  const isLocalFile = !page.host && /^file$/i.test(scheme);
  return rest.replace(isLocalFile ? t_getFileProtocolRoot(page) : page.host, '');
}

/** Takes out of a call stack what names the customer's server, or differs from one build to the next. */
export function t_reformatCallstack(stack: string, page: PageAddress): string {
  const withoutHosts = stack.replace(/https?:\/\/[^/]*/g, '');
  const isLocalFile = page.protocol === 'file:';
  return (isLocalFile ? withoutHosts.replaceAll(`file://${t_getFileProtocolRoot(page)}`, '') : withoutHosts)
    .replaceAll('[object Object]', 'object')
    .replace(/@\/(?:[a-z\d]+\/)+/gi, '@')
    .replace(/\?v=[a-z\d.]+/gi, '')
    .replaceAll('&quot;', '"')
    .replace(/\\r\\n|\\r|\\n/g, '\n');
}

const t_getFileProtocolRoot = ({ pathname }: PageAddress) => pathname.slice(0, pathname.lastIndexOf('/'));
