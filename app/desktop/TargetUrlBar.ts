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
    page.documentElement.addEventListener('pointerleave', () => show());
  },
};
