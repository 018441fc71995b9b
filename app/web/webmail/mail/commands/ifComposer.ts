import { mailCommands } from './mailCommands.ts';

/** For the controls of other modules that open a new message: they exist only in a client that has a composer. */
export function ifComposer<T>(...controls: T[]): T[] {
  return mailCommands.has('btnNewItem') ? controls : [];
}
