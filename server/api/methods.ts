/*
 * Merges the method tables of the neighbouring modules into one and finds a handler in it by name.
 */
import type { MethodName, Params, Result } from '../../app/web/webmail/api/catalogue/shape.ts';
import { assistant } from './assistant.ts';
import { calendar } from './calendar.ts';
import type { Handler, Methods } from './call.ts';
import { changes } from './changes.ts';
import { contacts } from './contacts.ts';
import { folders } from './folders.ts';
import { integration } from './integration.ts';
import { mails } from './mails.ts';
import { people } from './people.ts';
import { permissions } from './permissions.ts';
import { session } from './session.ts';
import { version } from './version.ts';

/**
 * Names must be unique across the tables: where two share one, the table spread later silently
 * replaces the earlier handler.
 */
const METHODS: Methods = {
  ...assistant,
  ...calendar,
  ...changes,
  ...contacts,
  ...folders,
  ...integration,
  ...mails,
  ...people,
  ...permissions,
  ...session,
  ...version,
};

/** Any method, for callers that have checked the parameters against the catalogue. */
export type AnyHandler = Handler<MethodName> &
  ((
    ...args: [Parameters<Handler<MethodName>>[0], Params<MethodName>]
  ) => Result<MethodName> | Promise<Result<MethodName>>);

/**
 * Gives undefined for an unknown name, which the caller has to handle. The own-property test keeps
 * inherited names such as "constructor" or "toString" from being taken for methods.
 */
export function methodNamed(name: string): AnyHandler | undefined {
  return Object.hasOwn(METHODS, name) ? (METHODS[name as MethodName] as AnyHandler) : undefined; // has just been checked
}
