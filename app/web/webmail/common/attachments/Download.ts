import { appInterface } from '../../frame/start/AppInterface.ts';

/** Saves files to the user's disk. */
export const Download = {
  /** The host may have a way of its own; an empty address does nothing. */
  download(url: string): void {
    appInterface.download({ defaultFn: clickLink, args: [url] });
  },
};

/** Each file has a link of its own, so that one download never replaces another. */
export function clickLink(url: string, name = ''): void {
  if (!url) return;
  const link = document.createElement('a');
  link.href = url;
  link.download = name;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
}
