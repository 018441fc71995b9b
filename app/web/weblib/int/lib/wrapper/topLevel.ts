import { unsafeHTML } from 'lit-html/directives/unsafe-html.js';
import type { Component } from '../../../../ui/Component.ts';
import { tips } from '../../../../ui/floating/Tip.ts';
import { html, type Markup } from '../../../../ui/render.ts';
import { lib } from '../namespace.ts';
import type { _T_BaseComponent } from './BaseComponent.ts';
import { FocusManager } from './FocusManager.ts';

const TOOLTIP_DURATION = 10_000;

/** Markup that the calling script answers for: that of a message, or of a tooltip from `t_buildTooltip`. */
export function scriptMarkup(markup = ''): Markup {
  return html`${unsafeHTML(markup)}`;
}

export function showTooltips(component: Component): void {
  tips(component, {
    delegate: '[data-tooltip]',
    text: ({ dataset }) => scriptMarkup(dataset.tooltip),
    dismissDelay: TOOLTIP_DURATION,
  });
}

/** What a dialog and the page's layout have in common. */
export function makeTopLevel(widget: _T_BaseComponent, component: Component): void {
  widget._t_focusManager = new FocusManager(component.el);
  showTooltips(component);
}

export function showIndicator(widget: _T_BaseComponent, t_message: string, t_show: boolean): void {
  const t_element = widget.t_extWidget.el;
  lib._t_showLoading({ t_owner: widget, t_element, t_className: 'loadingHeader', t_message, t_show });
}
