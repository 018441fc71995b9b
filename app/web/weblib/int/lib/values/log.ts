/*
 * Writes messages to the console, with the shorthand helpers all going through `t_log`.
 */
import { lib } from '../namespace.ts';

const LEVELS = ['log', 'debug', 'info', 'warn', 'error'] as const;

export function t_log(message: unknown, level?: string): void {
  // An unknown or missing level finds nothing in `LEVELS`, so 'fatal' ends up in `console.log`.
  console[LEVELS.find((known) => known === level) ?? 'log'](message);
}

export function t_warn(message: unknown): void {
  t_log(message, 'warn');
}

export function t_info(message: unknown): void {
  t_log(message, 'info');
}

/** A reminder for developers: written once, and only in debug mode. */
export function t_todo(message: string): void {
  if (!lib._t_debugMode || lib._t_todos[message]) return;
  lib._t_todos[message] = true;
  t_warn(`TODO: ${message}`);
}
