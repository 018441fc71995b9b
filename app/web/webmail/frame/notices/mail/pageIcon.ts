import { addBuildHash } from '../../../locale/buildHash.ts';

/** Shows a number in the icon of the page: up to nine as it is, above that as "more". */
export function showPageIcon(count: number): void {
  let link = document.querySelector<HTMLLinkElement>('link#favicon');
  if (!link) {
    link = document.createElement('link');
    Object.assign(link, { id: 'favicon', rel: 'shortcut icon', type: 'image/vnd.microsoft.icon' });
    document.head.append(link);
  }
  link.href = addBuildHash(`/webmail/resource/${iconName(count)}.ico`);
}

export function iconName(count: number): string {
  if (count > 9) return 'qvip';
  return count > 0 ? `qvi${count}` : 'qvi';
}
