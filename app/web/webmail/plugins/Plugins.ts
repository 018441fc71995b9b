import { Component } from '../../ui/Component.ts';
import { onCreated } from '../../ui/creation.ts';
import { Source } from '../../ui/Source.ts';
import type { Version } from './Version.ts';

/** A plug-in in the server's list. Each one is loaded, whatever its other members say. */
export interface PluginDescriptor {
  /** Paths of scripts and style sheets below `Plugins.url`. */
  sources?: readonly string[];
}

/** What the script of a plug-in hands to `register`. It needs one of `componentId` and `componentXType`. */
export interface Registration {
  id: string;
  /** The item id of the components to extend. */
  componentId?: string;
  /** The alias of their class. */
  componentXType?: string;
  init(this: Component, productVersion: Version): void;
}

export interface ExceptionBuilder {
  buildException(ex: unknown): unknown;
}

/**
 * Loads the server's plug-ins, and runs them on the components that they name. They use it as `dedov.plugins.Plugins`.
 */
export class Plugins extends Source {
  readonly url = '/plugins/webmail/';
  readonly #productVersion: Version;
  readonly #reporter: ExceptionBuilder | undefined;

  constructor(productVersion: Version, reporter?: ExceptionBuilder) {
    super();
    this.#productVersion = productVersion;
    this.#reporter = reporter;
  }

  /** Asks for all sources at once; scripts run as they arrive. Ends when each script has run or failed. */
  async load(descriptors: readonly PluginDescriptor[]): Promise<void> {
    await Promise.all(descriptors.flatMap(({ sources = [] }) => sources).map((path) => this.#loadSource(path)));
  }

  /** Holds for the components that are made from now on. */
  register(config: Registration): void {
    const refusal = refusalOf(config);
    if (refusal) {
      console.log(refusal);
      return;
    }
    const { componentId, componentXType, id } = config;
    const isMeant = (component: Component) =>
      (componentId && component.itemId === componentId) ||
      (componentXType && Reflect.get(component.constructor, 'alias') === componentXType);
    this.own(onCreated((source) => source instanceof Component && isMeant(source) && this.#init(config, source)));
    console.log(`Plug-in "${id}" has been registered for Dedov component "${componentId || componentXType}".`);
  }

  async #loadSource(path: string): Promise<void> {
    const extension = /.\.([^.]*)$/.exec(path)?.[1].toLowerCase();
    const address = this.url + path;
    if (extension === 'css') add('link', { type: 'text/css', rel: 'stylesheet', href: address });
    else if (extension === 'js') await new Promise((end) => add('script', { src: address, onload: end, onerror: end }));
    else console.log(`Unsupported source for plugins: ${path}`);
  }

  /** An exception reaches the code that creates the component. */
  #init(config: Registration, component: Component): void {
    try {
      config.init.call(component, this.#productVersion);
    } catch (error) {
      const built = this.#reporter ? this.#reporter.buildException(error) : new Error(config.id);
      const exception = built instanceof Error ? built : new Error(String(built));
      throw Object.assign(exception, { name: 'DedovPluginException', pluginId: config.id });
    }
  }
}

/** Plug-ins are plain scripts, and may hand in anything. */
function refusalOf(config: Partial<Registration> | null): string | undefined {
  if (typeof config !== 'object' || !config) return 'Invalid configuration of the plug-in: an object is expected.';
  if (typeof config.id !== 'string' || !config.id)
    return 'Invalid configuration of the plug-in: property "id" is expected.';
  if (config.componentId || config.componentXType) return undefined;
  return `Plug-in "${config.id}" cannot be registered: missing componentId/componentXType property!`;
}

function add<K extends 'link' | 'script'>(tag: K, properties: Partial<HTMLElementTagNameMap[K]>): void {
  document.head.append(Object.assign(document.createElement(tag), properties));
}
