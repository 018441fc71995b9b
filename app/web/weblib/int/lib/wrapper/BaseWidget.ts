import type { Component } from '../../../../ui/Component.ts';
import { lib } from '../namespace.ts';
import { _T_BaseComponent, type BaseConfig } from './BaseComponent.ts';

/** A component with an id that is unique in the page. It can be a screen, and keep settings. */
export abstract class _T_BaseWidget<
  C extends Component = Component,
  Config extends BaseConfig = BaseConfig,
> extends _T_BaseComponent<C, Config> {
  declare _t_isStateful?: boolean;

  /** A definition attaches these: called after each show, and when the user leaves the screen. */
  t_applyParams?(params: never): void;
  t_onDeactivate?(): void;

  /** Shows the widget as the page's screen. */
  t_show(): void {
    lib.t_getViewport()?.t_showScreen(this);
  }

  t_getSettingsId(): string {
    return this.t_id;
  }

  /** Null when there is nothing to save. */
  t_getSettings(): object | null {
    return null;
  }

  override _t_construct(id: string | undefined, config?: Config): void {
    super._t_construct(id, config);
    lib.t_registerWidget(this);
  }
}
