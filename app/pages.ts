/** The name under which the windows reach the shell. It is a secure context, and keeps its storage whatever the port. */
export const OWN_HOST = 'quorvel.localhost';
export const OWN_ORIGIN = `http://${OWN_HOST}`;

/** The shell's own pages by their paths. Only these may use the message channels. */
export const PAGES = {
  start: '/webmail/index.html',
  login: '/login/login.html',
  code: '/login/2falogin.html',
  setup: '/login/2fasetup.html',
  about: '/desktop/about.html',
  certificate: '/desktop/certificate.html',
  crash: '/desktop/crash.html',
  update: '/desktop/update.html',
} as const;

export type PageName = keyof typeof PAGES;

/** How the program names itself when it opens a session. */
export const APPLICATION = { vendor: 'Dedov', name: 'Quorvel Desktop' } as const;

/** Which of the shell's own pages an address shows, if any. */
export function pageAt(address: string): PageName | undefined {
  if (!URL.canParse(address)) return undefined;
  const { origin, pathname } = new URL(address);
  const names = Object.keys(PAGES) as PageName[]; // the table's own keys
  return origin === OWN_ORIGIN ? names.find((name) => PAGES[name] === pathname) : undefined;
}
