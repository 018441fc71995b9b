import type { Component, ComponentConfig } from '../../../../ui/Component.ts';
import type { Source } from '../../../../ui/Source.ts';
import { lib } from '../namespace.ts';
import type { MaskedElement } from '../services/masks.ts';
import { _t_extendPropertiesDefault, _t_extendPropertiesMapping } from '../values/classes.ts';
import { t_getGeneratedId } from '../values/constants.ts';
import {
  _t_addDedovProperty,
  _t_createConfig,
  type HasLibraryRecord,
  type MappedListeners,
  type MappingTable,
} from '../values/mapping.ts';
import { t_applyRestrictionToConfig } from '../values/restrictions.ts';
import { type Tree, walk } from '../values/tree.ts';
import type { FocusManager } from './FocusManager.ts';

export interface BaseConfig {
  t_className?: string;
  t_width?: number | string;
  t_height?: number | string;
  t_isHidden?: boolean;
  t_isDisabled?: boolean;
  /** Items whose `t_restrictions` don't accept this are left out. */
  t_restrictBy?: unknown;
  t_restrictions?: unknown;
}

/**
 * The base of everything that the library puts on the screen. It draws nothing: it holds one component of the
 * framework, configured through the class's mapping and defaults tables.
 *
 * Applications derive classes with constructors that are plain functions, and a `class` can't be called from those. So
 * no class here has a constructor or initialises a field: `_t_build` does that, and `asFunction` publishes the class.
 */
export abstract class _T_BaseComponent<C extends Component = Component, Config extends BaseConfig = BaseConfig> {
  declare t_id: string;
  declare t_extWidget: C;
  declare _t_mappedListeners: Tree;
  /** These three stand on the prototype. */
  declare _t_propertiesMapping: MappingTable;
  declare _t_propertiesDefault: Tree;
  declare _t_constructorName?: string;

  /** Where Ctrl+F leads while this dialog or screen is in front. */
  declare _t_searchField?: { t_focus(): void; _t_higlight?(): void };
  /** Of a dialog and of the page's layout. */
  declare _t_focusManager?: FocusManager;
  declare _t_maskCount?: number;
  declare _t_loadingEl?: HTMLElement;
  /** Of a dialog and of a screen: the masks inside it. */
  declare _t_maskedElements?: { element: MaskedElement; owner: _T_BaseComponent }[];

  constructor(id?: string, config?: Config) {
    this._t_construct(id, config);
  }

  /** Shows or hides the loading indicator of a top-level widget. */
  t_showLoading?(message: string, show: boolean): void;

  /** @param type a constructor, the name of one in the library, or a dotted global name */
  t_isInstanceOf(type: string | { prototype: object }): boolean {
    const found = typeof type === 'string' ? walk(type.includes('.') ? globalThis : lib, type.split('.')) : type;
    return typeof found === 'function' && this instanceof found;
  }

  /** Makes other widgets members of this one. */
  t_addReferences<R extends object>(references: R): this & R {
    return Object.assign(this, references);
  }

  /** From the outermost widget to this one. */
  t_getFullPath(): _T_BaseComponent[] {
    const path: _T_BaseComponent[] = [];
    for (let at: Source | undefined = this.t_extWidget; at; at = at.owner) {
      const widget = widgetOf(at);
      if (widget) path.unshift(widget);
    }
    return path;
  }

  /** The dialog or the page's layout that holds it. */
  t_getTopLevelParent(): _T_BaseComponent | undefined {
    return this.t_getFullPath().findLast((widget) => widget._t_focusManager);
  }

  /** The dialog or the screen that holds it. */
  t_getMainWidget(): _T_BaseComponent | undefined {
    const top = this.t_getTopLevelParent();
    return top && top === lib.t_getViewport() ? this.t_getFullPath()[1] : top;
  }

  t_focus(): void {
    this.t_extWidget.focus();
  }

  _t_construct(id: string | undefined, given?: Config): void {
    this.t_id = id ?? t_getGeneratedId();
    this._t_mappedListeners = {};
    const config = t_applyRestrictionToConfig(given) ?? ({} as Config); // a caller may give none
    const mapped = _t_createConfig(this, config, this._t_propertiesDefault, this._t_propertiesMapping);
    // the class's tables decide the members
    const { _tx, listeners, ...settings } = mapped as HasLibraryRecord & { listeners?: MappedListeners };
    this.t_extWidget = this._t_build({ ...settings, itemId: this.t_id }, config);
    _t_addDedovProperty(this.t_extWidget, { ..._tx, t_owner: this });
    this.t_extWidget.observe((name, args) => {
      const { handler, scope } = listeners?.[name] ?? {};
      if (typeof handler === 'function') handler.apply(scope, args);
    });
  }

  /**
   * Makes the component.
   * @param settings what the tables have made of the configuration
   * @param config the configuration itself, for the items that become widgets of their own
   */
  protected abstract _t_build(settings: ComponentConfig, config: Config): C;
}

_T_BaseComponent.prototype._t_propertiesDefault = {};
_T_BaseComponent.prototype._t_propertiesMapping = {
  t_className: 'cls',
  t_width: 'width',
  t_height: 'height',
  t_isHidden: 'hidden',
  t_isDisabled: 'disabled',
};

/** The widget that holds this very component. */
export function widgetOf(component: Source): _T_BaseComponent | undefined {
  const { _tx }: HasLibraryRecord & object = component;
  return _tx?.t_owner instanceof _T_BaseComponent ? _tx.t_owner : undefined;
}

type WidgetClass = { prototype: Pick<_T_BaseComponent, '_t_propertiesMapping' | '_t_propertiesDefault'> };

/** Gives a class the tables of its superclass, with these entries merged in. */
export function extendTables({ prototype }: WidgetClass, mapping: MappingTable, defaults: Tree = {}): void {
  const superclass = { prototype: Object.getPrototypeOf(prototype) };
  prototype._t_propertiesMapping = _t_extendPropertiesMapping(superclass, mapping);
  prototype._t_propertiesDefault = _t_extendPropertiesDefault(superclass, defaults);
}

/** The class as a plain function, which serves `new`, `extends` and `T_Grid.call(this, id, config)` alike. */
export function asFunction<T extends WidgetClass>(widgetClass: T): T {
  function Widget(this: _T_BaseComponent, id?: string, config?: BaseConfig): void {
    this._t_construct(id, config);
  }
  Widget.prototype = widgetClass.prototype;
  return Widget as unknown as T; // same prototype, same arguments
}

/** All widgets inside a component, at any depth, in their order. */
export function widgetsIn(component: Source): _T_BaseComponent[] {
  return component.parts.flatMap((part) => [widgetOf(part) ?? [], widgetsIn(part)].flat());
}
