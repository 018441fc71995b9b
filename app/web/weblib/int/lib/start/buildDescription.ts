// For development: with `?appFiles=/admin/buildFiles.json` a page loads the sources of its bundles one by one.
import { lib } from '../namespace.ts';
import { _t_getPath, _t_normalizePath } from './loader.ts';

export interface BuildDescription {
  /** The folder of the description's file. */
  t_path: string;
  /** The files of each bundle, in the order of the build. */
  t_files: Record<string, string[]> | null;
}

/** The addresses to request in place of this one. */
export function _t_getFileList(address: string): string[] {
  const { t_appFiles } = lib._t_buildDescription;
  if (!t_appFiles.t_files || !address.endsWith('.min.js')) return [address];
  return _t_getFileListFromBuildDescription(address, t_appFiles, pageFolder());
}

export function _t_getFileListFromBuildDescription(
  name: string,
  description: BuildDescription,
  root: string,
): string[] {
  const isOwnAddress = name.startsWith('/') || name.includes('://');
  const address = isOwnAddress ? new URL(name, root).href : _t_normalizePath(root + name, true).replace('/./', '/');
  return description.t_files?.[address] ?? [address];
}

/** The library is shipped in whole files, so only the application has bundles to replace. */
export function _t_isAppFile(_name: string): boolean {
  return true;
}

export function _t_isWeblibFile(_name: string): boolean {
  return false;
}

export function _t_processUrlArgs(): void {
  for (const piece of location.search.slice(1).split('&')) {
    const [name, value = ''] = piece.split('=');
    if (name === 't_debug') lib._t_debugMode = true;
    else if (name === 'weblibFiles') takeDescription('t_weblibFiles', value, '');
    else if (name === 'appFiles') takeDescription('t_appFiles', value, location.origin);
  }
}

/** Synchronous, because the description decides which scripts are written next. */
export function _t_getFile(address: string, target: BuildDescription): void {
  try {
    const request = new XMLHttpRequest();
    request.open('GET', address, false);
    request.send();
    const files: unknown = JSON.parse(request.responseText);
    const bundles = typeof files === 'object' && files && !Array.isArray(files) ? Object.entries(files) : [];
    target.t_files = Object.fromEntries(bundles.filter(([, names]) => Array.isArray(names)));
  } catch {
    target.t_files = {}; // no bundle is replaced
  }
}

/** Turns the names in a description into addresses. */
export function _t_normalizeBuildDescription(description: BuildDescription): void {
  const bundles = Object.entries(description.t_files ?? {}).map(([bundle, names]) => {
    const address = _t_normalizePath(`${description.t_path}/${bundle}`, true);
    return [address, names.map((name) => _t_normalizePath(`${_t_getPath(address)}/${name}`, true))];
  });
  description.t_files = Object.fromEntries(bundles);
}

export function _t_printHelp(): void {
  const rule = '*'.repeat(79);
  console.log(rule);
  console.log('*', 'An application whose build joins and minifies scripts loads its bundles by');
  console.log('*', "default, so changes in single files don't reach it during development.");
  console.log('*', 'To load the separate files instead, add an argument with the path of the');
  console.log('*', 'build description, a JSON file, to the address of the page:');
  console.log(
    '*%c http://localhost:8080/admin/?appFiles=/admin/buildFiles.json',
    'color: green; background: lightyellow; font-size: 10pt',
  );
  console.log('*', "Remember to change the application's address again after the login.");
  console.log(rule);
}

/** Anybody can write a link, so a description counts only if it and all its files lie among the page's own. */
function takeDescription(kind: 't_weblibFiles' | 't_appFiles', path: string, origin: string): void {
  if (!/^\/(?!\/)/.test(path) || !isOwnFile(path)) return;
  const description: BuildDescription = { t_path: origin + _t_getPath(path), t_files: null };
  _t_getFile(path, description);
  _t_normalizeBuildDescription(description);
  if (
    Object.entries(description.t_files ?? {})
      .flat(2)
      .every(isOwnFile)
  )
    lib._t_buildDescription[kind] = description;
}

function isOwnFile(address: string): boolean {
  const url = URL.canParse(address, location.href) && new URL(address, location.href);
  // a server may decode these into separators, and so leave the folder
  if (!url || /%2f|%5c/i.test(url.pathname)) return false;
  return [pageFolder(), lib.t_dedovLibraryRoot].some((folder) => folder && url.href.startsWith(folder));
}

function pageFolder(): string {
  const { origin, pathname } = location;
  return (origin + (pathname.includes('.html') ? _t_getPath(pathname) : pathname)).replace(/\/?$/, '/');
}
