/*
 * Links constructors known by a dotted global name into the class tree, and finds the constructor
 * for a type of form item. `t_extend` splits the name, looks the function up, changes its
 * prototype chain and notes the class in `lib._t_externalClasses`. Item types take two steps, from
 * type to name in `lib._t_typeToConstructorMap` and from name to class on `lib`. A name that leads
 * to no constructor is reported.
 */
import { lib, reportInternal } from '../namespace.ts';
import type { FormItem, ItemConfig } from '../wrapper/items/FormItem.ts';
import { t_cloneObject } from './clone.ts';
import { _t_getPointerToObject, type MappingTable } from './mapping.ts';
import { own, type Tree, walk } from './tree.ts';

export type ItemConstructor = new (id: string | undefined, config: ItemConfig) => FormItem;

interface WithTables {
  prototype: { _t_propertiesMapping: MappingTable; _t_propertiesDefault: Tree };
}

/**
 * Makes the constructor that stands at a dotted global name a subclass.
 *
 *     app.T_UserList = function (id) { dedov.lib.T_Grid.call(this, id, { … }); };
 *     dedov.lib.t_extend('app.T_UserList', dedov.lib.T_Grid, { t_applyParams() { … } });
 */
export function t_extend(name: string, superclass: { prototype: object }, members: object = {}): void {
  const { t_constructorName, t_namespace } = _t_parseConstructorName(name);
  if (t_namespace === undefined) {
    reportInternal(`A subclass name ${name} doesn't contain a namespace`);
    return;
  }
  // The function must stand at its global name before `t_extend` is called.
  const subclass = _t_getPointerToObject(undefined, t_constructorName, t_namespace);
  if (typeof subclass !== 'function') {
    reportInternal(`There is no constructor ${name}`);
    return;
  }
  // The subclass keeps its prototype object, and just the parent of that object changes. Static
  // members aren't inherited, and the subclass has to call the superclass itself.
  Object.setPrototypeOf(subclass.prototype, superclass.prototype);
  // Copying descriptors keeps a getter a getter; `Object.assign` would store its result.
  Object.defineProperties(subclass.prototype, Object.getOwnPropertyDescriptors(members));
  if (t_namespace === 'dedov.lib') return;
  subclass.prototype._t_constructorName = name;
  _t_registerExternalClass(t_namespace, t_constructorName);
}

export function _t_parseConstructorName(name: string): { t_namespace?: string; t_constructorName: string } {
  // 'app.forms.T_List' gives 'app.forms' and 'T_List'. Without a dot the index is -1, so the whole
  // text becomes the constructor's name.
  const dot = name.lastIndexOf('.');
  return { t_namespace: dot < 0 ? undefined : name.slice(0, dot), t_constructorName: name.slice(dot + 1) };
}

export function _t_registerExternalClass(namespace: string, name: string): void {
  (lib._t_externalClasses[namespace] ??= []).push(name);
}

export function _t_getItemConstructor(type: string): ItemConstructor | undefined {
  const name = own(lib._t_typeToConstructorMap, type);
  // Looked up at each call, so a class that was put on `lib` after the map was made is found too.
  const found = name && walk(lib, [name]);
  if (typeof found === 'function') return found as ItemConstructor; // the map names constructors of items only
  reportInternal(`undefined constructor for item type ${type}`);
  return undefined;
}

/** Adds a type of form items, or replaces one. */
export function t_registerType(config: {
  t_type: string;
  t_constructorName: string;
  t_constructor: ItemConstructor;
}): void {
  lib._t_typeToConstructorMap[config.t_type] = config.t_constructorName;
  // `_t_getItemConstructor` looks on `lib`, so the name in the map alone wouldn't be enough.
  Object.assign(lib, { [config.t_constructorName]: config.t_constructor });
}

export function _t_isDedovWidget(value: unknown): boolean {
  return value instanceof lib._T_BaseWidget;
}

/**
 * The superclass's table stays unchanged. Where both have a record under one name, the two are
 * merged member by member.
 */
export function _t_extendPropertiesMapping(superclass: WithTables, mapping: MappingTable): MappingTable {
  return t_cloneObject(superclass.prototype._t_propertiesMapping, mapping);
}

export function _t_extendPropertiesDefault(superclass: WithTables, defaults: Tree): Tree {
  return t_cloneObject(superclass.prototype._t_propertiesDefault, defaults);
}
