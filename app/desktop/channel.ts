import type { Action, Answers, Envelope, Payload, ShellChannel, ToWindow, WindowChannel } from '../channels.ts';
import { RECEIVER, SENDER } from '../platform/binding.ts';

type Handler = (...args: never) => unknown;

const handlers = new Map<string, Handler[]>();
const waiting = new Map<number, (answer: never) => void>();
// not from 0: an answer to the previous page may still arrive
let lastId = Math.floor(Math.random() * 2 ** 30);

/** The page's end of the message channels. */
export const IpcEvents = {
  sendFromRender<K extends ShellChannel>(channel: K, ...args: Payload<K>): void {
    post({ channel, args });
  },

  /** Sends, and waits for the shell's answer. */
  ask<K extends keyof Answers>(channel: K, ...args: Payload<K>): Promise<Answers[K]> {
    const id = ++lastId;
    post({ channel, args, id });
    return new Promise((answered) => waiting.set(id, answered));
  },

  /** What the first handler of a channel returns goes back to the shell. */
  receiveInRender<K extends WindowChannel>(channel: K, handler: (...args: ToWindow[K]) => unknown): void {
    // the shell sends the arguments that the table names
    handlers.set(channel, [...(handlers.get(channel) ?? []), handler as Handler]);
  },
};

/** Actions go to the shell, and come back from there to every window, this one too. */
export const EventBus = {
  dispatch: (action: Action): void => IpcEvents.sendFromRender('AppEventBus', action),

  on(type: string, handler: (action: Action) => void): void {
    IpcEvents.receiveInRender('AppEventBus', (action) => action.type === type && handler(action));
  },
};

/** Ends when the shell has attached itself to this page, which it usually has before the first script. */
export async function connect(): Promise<void> {
  // The shell's call also gets through while a print dialog has paused the page. Chromium drops the callbacks that are
  // queued then, and the page would never redraw again; a timer waits until the pause is over.
  Reflect.set(globalThis, RECEIVER, (text: string) => new Promise((done) => setTimeout(() => done(receive(text)))));
  while (!(SENDER in globalThis)) await new Promise((later) => setTimeout(later, 10));
}

function post(message: Envelope): void {
  Reflect.get(globalThis, SENDER)(JSON.stringify(message));
}

function receive(text: string): unknown {
  const { args, channel = '', id }: Envelope = JSON.parse(text);
  const values = args.map((value) => value ?? undefined); // JSON writes a missing value as null
  if (id !== undefined) {
    const answered = waiting.get(id); // none when the previous page has asked
    if (answered) Reflect.apply(answered, undefined, values);
    waiting.delete(id);
  }
  const [answer] = (handlers.get(channel) ?? []).map((handler) => {
    try {
      return Reflect.apply(handler, undefined, values);
    } catch (error) {
      return reportError(error);
    }
  });
  return typeof answer === 'boolean' ? answer : undefined;
}
