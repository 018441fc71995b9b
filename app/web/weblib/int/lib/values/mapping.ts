// Turns a configuration in the library's vocabulary (`t_width`) into that of a component (`width`).
import { lib } from '../namespace.ts';
import { _t_applyDefaults, _t_cloneObject } from './clone.ts';
import { isContainer, membersOf, own, type Tree, walk } from './tree.ts';

/** The component gets the library's handler at this path; the caller's function goes into `_tx`. */
type HandlerEntry = { t_extName: string; t_handler: string };
/** The library's listener at this path listens to an event; the caller's function goes into `_t_mappedListeners`. */
type ListenerEntry = { t_extName: string; t_listener: string; t_scope: string };
/** For each member of the component, its value by the caller's value as text. */
type ValueTable = Record<string, Tree>;
type RecordEntry = HandlerEntry | ListenerEntry | ValueTable;

/** A text is the component's name for the member. Members without an entry are dropped. */
export type MappingTable = Record<string, string | RecordEntry | false | undefined>;

export interface MappingOwner {
  _t_mappedListeners: Tree;
}

/** What listener entries leave in a configuration, under `listeners`. */
export type MappedListeners = Record<string, { handler: unknown; scope: unknown }>;

/** The library's own values on a component or its configuration. */
export interface HasLibraryRecord {
  _tx?: Tree;
}

/** The value at a dotted path: below `dedov.lib`, below the owner for "this.…", or below a global namespace. */
export function _t_getPointerToObject(owner: unknown, path: string, namespace?: string): unknown {
  if (namespace) return walk(globalThis, `${namespace}.${path}`.split('.'));
  const names = path.split('.');
  return names[0] === 'this' ? walk(owner, names.slice(1)) : walk(lib, names);
}

export function _t_addDedovProperty(target: object, values: Tree): void {
  const holder: HasLibraryRecord = target;
  holder._tx = Object.assign(holder._tx ?? {}, values);
}

export function _t_applyMapping(owner: MappingOwner, source: unknown, table: MappingTable): unknown {
  if (Array.isArray(source)) return source.map((element) => _t_applyMapping(owner, element, table));
  if (!isContainer(source)) return source;
  const config: Tree = {};
  for (const [name, value] of membersOf(source)) {
    const entry = own(table, name);
    if (!entry) continue;
    if (typeof entry === 'string') config[entry] = _t_applyMapping(owner, value, table);
    else _t_applyObjectMapping(owner, config, name, value, entry);
  }
  return config;
}

export function _t_applyObjectMapping(
  owner: MappingOwner,
  config: Tree,
  name: string,
  value: unknown,
  entry: RecordEntry,
): void {
  if (namesFunction(entry)) {
    _t_applyHandlerMapping(owner, config, name, value, entry);
    return;
  }
  for (const [member, values] of Object.entries(entry)) {
    if (Object.hasOwn(values, String(value))) config[member] = values[String(value)];
  }
}

export function _t_applyHandlerMapping(
  owner: MappingOwner,
  config: Tree & { listeners?: MappedListeners },
  name: string,
  value: unknown,
  entry: HandlerEntry | ListenerEntry,
): void {
  const at = (path: string) => _t_getPointerToObject(owner, path);
  if ('t_handler' in entry) {
    config[entry.t_extName] = at(entry.t_handler);
    _t_addDedovProperty(config, { [name]: value });
  } else if (value !== undefined) {
    config.listeners ??= {};
    config.listeners[entry.t_extName] = { handler: at(entry.t_listener), scope: at(entry.t_scope) };
    owner._t_mappedListeners[name] = value;
  }
}

/** Maps or copies the caller's configuration, then completes it. The defaults therefore use the component's names. */
export function _t_createConfig(owner: MappingOwner, source: unknown, defaults?: Tree, table?: MappingTable): unknown {
  if (source !== undefined && source !== null && !isContainer(source)) return source;
  const config = table ? _t_applyMapping(owner, source, table) : _t_cloneObject(source);
  return defaults ? _t_applyDefaults(isContainer(config) ? config : undefined, defaults) : config;
}

function namesFunction(entry: RecordEntry): entry is HandlerEntry | ListenerEntry {
  return 't_handler' in entry || 't_listener' in entry;
}
