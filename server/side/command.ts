import type { ServerResponse } from 'node:http';
import type { Services } from '../http/services.ts';
import type { Account } from '../world/account.ts';

export type Body = Record<string, unknown>;

/** Commands of the side interface, by name. What one returns is its answer. */
export type Commands = Record<string, (services: Services, body: Body, response: ServerResponse) => unknown>;

/** Whom a `state` command concerns. Reading `account` fails when the command names no user. */
export interface StateTarget {
  readonly services: Services;
  readonly account: Account;
}

/** What `state` can set, by the member of its body. Each setter states the type of its value: tests are trusted. */
export type StateSetters = Record<string, (value: never, target: StateTarget) => void>;

export function userOf({ world }: Services, name: unknown): Account {
  const account = world.account(String(name));
  if (!account) throw new Error(`There is no user "${name}".`);
  return account;
}
