import type { Rolldown } from 'vite';

/** Letters of compiled code. */
const LARGEST = 2000;

/**
 * Puts all that the first screen needs into one script: it comes in one wave, and packs better than the dozens of
 * small chunks into which the bundler would cut what lazy modules share with it. What the small pages (`others`)
 * share with it is a script of its own, which also brings the base styles before all others.
 */
export function startChunk(entries: readonly string[], others: readonly string[]): Rolldown.CodeSplittingGroup {
  let first: Set<string> | undefined;
  let shared: Set<string> | undefined;
  return {
    debugName: 'start',
    includeDependenciesRecursively: false,
    name(id, context) {
      first ??= staticImports(entries, context);
      shared ??= staticImports(others, context);
      // the page needs an entry of its own, by which the manifest lists it
      if (id === entries[0] || !first.has(id)) return null;
      return shared.has(id) ? 'base' : 'start';
    },
  };
}

/**
 * One script for the small modules that lazy code shares and that need no others but those of the start. The start script
 * names each script of the build, so dozens of them would make it longer. What the small pages (`others`) load stays apart.
 */
export function smallChunk(entries: readonly string[], others: readonly string[]): Rolldown.CodeSplittingGroup {
  let first: Set<string> | undefined;
  let apart: Set<string> | undefined;
  return {
    debugName: 'small',
    includeDependenciesRecursively: false,
    name(id, context) {
      first ??= staticImports(entries, context);
      apart ??= staticImports(others, context);
      const { code, dynamicImporters = [], importedIds = [], importers = [] } = context.getModuleInfo(id) ?? {};
      const isShared = importers.length > 1 && dynamicImporters.length === 0 && !apart.has(id);
      if (!isShared || !code || code.length > LARGEST || !/\.ts$/.test(id)) return null;
      return importedIds.every((needed) => first?.has(needed)) ? 'small' : null;
    },
  };
}

function staticImports(entries: readonly string[], context: Rolldown.ChunkingContext): Set<string> {
  const found = new Set(entries);
  // a set's loop also visits what is added meanwhile
  for (const id of found) for (const imported of context.getModuleInfo(id)?.importedIds ?? []) found.add(imported);
  return found;
}
