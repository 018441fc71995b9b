import { OWN_ORIGIN } from '../pages.ts';
import { linkOf } from './pageRules.ts';

/** Shows where a link leads, in the window's lower left corner, while the pointer or the focus is on it. */
export const TargetUrlBar = {
  install(page: Document): void {
    const bar = page.createElement('div');
    bar.className = 'targetUrlBar ellipsis';
    bar.hidden = true;
    bar.setAttribute('aria-hidden', 'true');
    page.body.append(bar);
    const show = (address = '') => {
      bar.hidden = address === '' || address.startsWith(OWN_ORIGIN);
      if (!bar.hidden) bar.textContent = address;
    };
    for (const name of ['pointerover', 'focusin']) page.addEventListener(name, (event) => show(linkOf(event)?.href));
    page.addEventListener('pointerover', (event) => {
      const file = linkOf(event);
      if (file?.matches('.attachment')) hideAddress(file);
    });
    page.documentElement.addEventListener('pointerleave', () => show());
  },
};

/**
 * Chromium shows the address of a link itself while the pointer is on it. That of an attachment leads into the program;
 * a click on it is handled without the address, and a key gets it back first.
 */
function hideAddress(link: Element): void {
  const address = link.getAttribute('href') ?? '';
  const over = new AbortController();
  const giveBack = () => {
    over.abort();
    if (!link.hasAttribute('href')) link.setAttribute('href', address);
  };
  link.removeAttribute('href');
  link.addEventListener('pointerleave', giveBack, { signal: over.signal });
  link.addEventListener('keydown', giveBack, { signal: over.signal });
}
