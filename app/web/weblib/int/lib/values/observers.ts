import { lib, reportInternal } from '../namespace.ts';

export interface Observer {
  t_update(sender: object, event: T_Event): void;
}

interface Subject {
  t_observers?: Record<number, Observer[] | undefined>;
}

export class T_Event {
  constructor(
    /** One of `t_constants.t_EVENT.t_TYPES`. */
    readonly t_type: number,
    readonly t_extEvent?: Event,
  ) {}
}

/** Without a type the observer gets all events. It stays registered until the subject is destroyed. */
export function t_registerObserver(
  subject: object,
  observer: Observer,
  types: number | readonly number[] = lib.t_constants.t_EVENT.t_TYPES.t_ALL,
): void {
  const observed: Subject = subject;
  observed.t_observers ??= {};
  for (const type of [types].flat()) (observed.t_observers[type] ??= []).push(observer);
}

/** Has no effect; pages call it all the same. */
export function t_unregisterObserver(): void {}

export function t_notify(sender: object, type: number, extEvent?: Event): void {
  const { t_observers }: Subject = sender;
  if (!t_observers) return;
  const { t_ALL } = lib.t_constants.t_EVENT.t_TYPES;
  if (!type) reportInternal('dedov.lib.t_notify: unspecified event type!');
  else if (type === t_ALL) reportInternal('dedov.lib.t_notify: event type cannot be t_EVENT.t_TYPES.t_ALL!');
  else {
    const event = new T_Event(type, extEvent);
    for (const observer of [...(t_observers[t_ALL] ?? []), ...(t_observers[type] ?? [])]) {
      observer.t_update(sender, event);
    }
  }
}
