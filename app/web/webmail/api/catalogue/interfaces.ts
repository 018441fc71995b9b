import type { CallMethod, CallPromise, CallSettings } from '../calls/types.ts';
import { ASSISTANT_METHODS, METHODS, type MethodName, type Params } from './shape.ts';

type InterfaceName = MethodName extends infer M ? (M extends `${infer I}.${string}` ? I : never) : never;

/** Calls one method. Methods that take nothing are called with the settings alone. */
export type Operation<M extends MethodName> = [keyof Params<M>] extends [never]
  ? (settings?: CallSettings<M>) => CallPromise<M>
  : (params: Params<M>, settings?: CallSettings<M>) => CallPromise<M>;

/** An operation for each method of the server, under the name of its interface: `Mails.get(params, settings)`. */
export type Interfaces = {
  readonly [I in InterfaceName]: {
    readonly [M in Extract<MethodName, `${I}.${string}`> as M extends `${I}.${infer Name}`
      ? Name
      : never]: Operation<M>;
  };
};

export function makeInterfaces(callMethod: CallMethod): Interfaces {
  const interfaces: Record<string, Record<string, unknown>> = {};
  for (const [method, { input }] of Object.entries({ ...METHODS, ...ASSISTANT_METHODS })) {
    const [area = '', name = ''] = method.split('.');
    interfaces[area] ??= {};
    interfaces[area][name] = operation(callMethod, method as MethodName, Object.keys(input).length > 0);
  }
  // The loop fills in exactly what the type reads from the same tables.
  return interfaces as Interfaces;
}

function operation<M extends MethodName>(callMethod: CallMethod, method: M, takesParams: boolean) {
  if (takesParams) return (params: Params<M>, settings?: CallSettings<M>) => callMethod(method, params, settings);
  // The server expects parameters on every call, here an empty object.
  return (settings?: CallSettings<M>) => callMethod(method, {} as Params<M>, settings);
}
