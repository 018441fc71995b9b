import { environment } from '../../../../ui/environment.ts';
import { lib } from '../namespace.ts';

/** Every press but a plain left click; on a Mac that includes a left click with Ctrl. */
export function _t_isContextMenuAllowed({ button, ctrlKey }: MouseEvent): boolean {
  return button !== 0 || (environment.isMac && ctrlKey);
}

/** The element with this id, or a new one at the end of the page. */
export function t_autoCreateElement(id?: string, className?: string): HTMLElement {
  const element = (id && document.getElementById(id)) || document.body.appendChild(document.createElement('div'));
  if (id) element.id = id;
  if (className) element.className = className;
  return element;
}

/** Cached for good, also when the element leaves the page. */
export function t_getDomElement(id: string): HTMLElement | undefined {
  const element = lib.t_domElementsCache[id] ?? document.getElementById(id) ?? undefined;
  if (element) lib.t_domElementsCache[id] = element;
  return element;
}
