import type { DefaultAction } from '../../web/webmail/frame/start/AppInterface.ts';

/** What the client would have done without the hook. */
export const runDefault = <A extends unknown[], R>({ args, defaultFn, scope }: DefaultAction<A, R>): R =>
  Reflect.apply(defaultFn, scope, args ?? []);
