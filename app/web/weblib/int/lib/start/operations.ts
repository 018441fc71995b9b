// What `tLib.js` publishes in `dedov.lib`.
export { t_reportError } from '../../../../webmail/locale/report.ts';
export * from './buildDescription.ts';
export { _t_setBrowserIdFlags, _t_setSystemIdFlags } from './flags.ts';
export * from './helpers.ts';
export * from './loader.ts';
export * from './registry.ts';
export * from './startUp.ts';
