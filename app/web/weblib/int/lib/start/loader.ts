import { lib, reportInternal } from '../namespace.ts';
import { t_htmlEncode } from './helpers.ts';

/**
 * Requests a script. Call it only while the page is parsed: the element is written into the page, which is what makes
 * scripts run in the order of their requests.
 * @param isAbsolute the name is an address of its own, and no name below the library's root
 */
export function t_loadJs(name: string, isAbsolute = false, isNormalized = false): void {
  for (const address of lib._t_getFileList(isNormalized ? name : _t_normalizePath(name, isAbsolute))) {
    document.write(`<script src="${t_htmlEncode(address + lib._t_dedovLibraryQuery)}"></script>`);
  }
}

export function t_loadCss(name: string, isAbsolute = false, isNormalized = false): void {
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.type = 'text/css';
  link.href = (isNormalized ? name : _t_normalizePath(name, isAbsolute)) + lib._t_dedovLibraryQuery;
  lib._t_headElement.append(link);
}

/** Requests scripts and style sheets, told apart by their extensions. */
export function t_loadFiles(names: readonly string[], base?: string, isAbsolute = false): void {
  const folder = _t_normalizePath((base || './').replace(/\/?$/, '/'), isAbsolute);
  for (const name of names) {
    const extension = _t_getFileExtension(name).toLowerCase();
    if (extension === '.js') t_loadJs(folder + name, isAbsolute, true);
    else if (extension === '.css') t_loadCss(folder + name, isAbsolute, true);
    else reportInternal(`Unknown file extension '${extension}'. File: ${folder}${name}`);
  }
}

export function _t_normalizePath(name: string, isAbsolute = false): string {
  let address = isAbsolute ? name : lib.t_dedovLibraryRoot + name;
  while (!isAbsolute && address.includes('/../')) address = address.replace(/\/?[^/]*\/\.\.\//, '/');
  const scheme = address.indexOf('://');
  if (scheme === 0) return address;
  // two slashes at the beginning name a server
  const doubled = address.indexOf('//', scheme > 0 ? scheme + 3 : 2);
  return doubled < 0 ? address : address.slice(0, doubled) + address.slice(doubled + 1);
}

/** The address without its last segment. */
export function _t_getPath(address: string): string {
  return address.replace(/\/[^/]*$/, '');
}

/** With its point; the whole name where there is none. */
export function _t_getFileExtension(name: string): string {
  return name.slice(Math.max(name.lastIndexOf('.'), 0));
}
