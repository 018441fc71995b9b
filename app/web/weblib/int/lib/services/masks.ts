import { Mask } from '../../../../ui/panel/Mask.ts';
import { lib } from '../namespace.ts';
import { _t_applyDefaults } from '../values/clone.ts';
import type { _T_BaseComponent } from '../wrapper/BaseComponent.ts';
import './masks.css';

export type MaskConfig = {
  t_owner?: _T_BaseComponent;
  /** The markup of the loading indicator. */
  t_message?: string;
  /** Milliseconds until the indicator shows; 0 shows the mask itself at once, and no indicator. */
  t_delay?: number;
  /** Blocks the widget, and never shows anything. */
  t_keepInvisible?: boolean;
};

export type MaskedElement = HTMLElement & { _t_maskCount?: number };

export interface LoadingConfig {
  t_owner: { _t_loadingEl?: HTMLElement };
  t_element: HTMLElement;
  t_className: string;
  t_message?: string;
  t_show?: boolean;
}

/** For each masked element, the function that removes its layer. */
const layers = new WeakMap<HTMLElement, () => void>();

/** Blocks a widget at once, and shows the indicator if the work lasts. Each call needs its own `t_unmaskWidget`. */
export function t_maskWidget(widget: _T_BaseComponent, config: MaskConfig = {}): void {
  config.t_owner = widget;
  const element = widget.t_extWidget?.el;
  if (!element) return;
  // before the content becomes inert, which would drop the focus
  if (widget._t_focusManager) widget._t_focusManager.t_deactivate();
  else {
    const manager = widget.t_getTopLevelParent()?._t_focusManager;
    if (manager?.t_getCurrentItem()?.t_getFullPath().includes(widget)) manager._t_focusNextItem(element);
  }
  _t_maskElement(element, { ...config, t_owner: widget });
}

export function t_unmaskWidget(widget: _T_BaseComponent): void {
  const element: MaskedElement | undefined = widget.t_extWidget?.el;
  _t_unmaskElement(element, widget);
  if (!element?._t_maskCount) widget._t_focusManager?.t_activate();
}

export function _t_maskElement(
  element: MaskedElement | undefined,
  config: MaskConfig & { t_owner: _T_BaseComponent },
): void {
  if (!element) return;
  _t_applyDefaults(config, lib.t_constants.t_maskCfg);
  const { t_delay, t_keepInvisible, t_message, t_owner: owner } = config;
  const top = owner.t_getTopLevelParent();
  const main = owner.t_getMainWidget();
  if (!t_keepInvisible && t_delay !== 0)
    setTimeout(() => _t_maskElementDelayed(element, t_message, owner, top), t_delay);
  layers.get(element)?.();
  layers.set(element, cover(element, t_keepInvisible || t_delay !== 0));
  element._t_maskCount = (element._t_maskCount ?? 0) + 1;
  if (top?.t_showLoading) top._t_maskCount = (top._t_maskCount ?? 0) + 1;
  if (main && element !== main.t_extWidget.el) (main._t_maskedElements ??= []).push({ element, owner });
}

export function _t_maskElementDelayed(
  element: MaskedElement,
  message: string | undefined,
  _owner: _T_BaseComponent,
  top: _T_BaseComponent | undefined,
): void {
  if (layers.has(element) && top && hasIndicator(top)) top.t_showLoading?.(message ?? '', true);
}

export function _t_unmaskElement(element: MaskedElement | undefined, owner: _T_BaseComponent): void {
  if (!element) return;
  element._t_maskCount = Math.max((element._t_maskCount ?? 0) - 1, 0);
  const listed = owner.t_getMainWidget()?._t_maskedElements ?? [];
  const at = listed.findIndex((entry) => entry.element === element && entry.owner === owner);
  if (at >= 0) listed.splice(at, 1);
  if (element._t_maskCount === 0) {
    layers.get(element)?.();
    layers.delete(element);
  }
  const top = owner.t_getTopLevelParent();
  if (!top || !hasIndicator(top)) return;
  top._t_maskCount = Math.max((top._t_maskCount ?? 0) - 1, 0);
  if (top._t_maskCount === 0) top.t_showLoading?.('', false);
}

/** For a dialog or screen that closes: no mask inside it may last into its next opening. */
export function _t_unmaskNestedWidgets(main: _T_BaseComponent): void {
  for (const { element, owner } of main._t_maskedElements?.splice(0) ?? []) _t_unmaskElement(element, owner);
}

/** Shows or hides the indicator of an owner; the style sheet centres it in the element. */
export function _t_showLoading({ t_className, t_element, t_message = '', t_owner, t_show }: LoadingConfig): void {
  if (!t_owner._t_loadingEl && t_show === false) return;
  t_owner._t_loadingEl ??= t_element.appendChild(document.createElement('div'));
  const block = t_owner._t_loadingEl;
  block.className = t_className;
  block.role = 'status';
  block.hidden = t_show === false;
  block.innerHTML = `<span class="loadingHeaderText">${t_message}</span>`; // the calling script's markup
}

/** The layer catches the pointer; `inert` keeps the keys out. */
function cover(element: HTMLElement, isInvisible: boolean): () => void {
  const content = [...element.querySelectorAll<HTMLElement>(':scope > :not([inert], [role="status"])')];
  const cls = isInvisible ? 'widgetMask invisible' : 'widgetMask';
  const mask = new Mask({ el: element, live: true }, { blocksAtOnce: true, cls, delay: 0 });
  mask.show();
  for (const part of content) part.inert = true;
  return () => {
    mask.hide();
    for (const part of content) part.inert = false;
  };
}

function hasIndicator(top: _T_BaseComponent): boolean {
  if (top.t_showLoading) return true;
  lib.t_reportError(
    'Internal Error: An owner of the masked element has to have method t_showLoading implemented.',
    'tLib',
  );
  return false;
}
