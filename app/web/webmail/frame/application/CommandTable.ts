import type { Off } from '../../../ui/Source.ts';

/** What a command does with its subject. One with `fits` is offered only for subjects that it fits. */
export type Command<S, A extends unknown[]> =
  ((subject: S, ...rest: A) => unknown) | { run(subject: S, ...rest: A): unknown; fits(subject: S): boolean };

/** Commands by the item ids of their buttons and menu entries. */
export type Commands<S, A extends unknown[]> = Readonly<Record<string, Command<S, A>>>;

/** The commands for one kind of subject: mails, a folder, files. A control shows when its command is registered. */
export class CommandTable<S, A extends unknown[] = []> {
  readonly #commands = new Map<string, Command<S, A>>();

  /** Register before the views are made: toolbars and menus look once. The answer takes the commands out again. */
  register(commands: Commands<S, A>): Off {
    const ids = Object.keys(commands);
    const taken = ids.find((id) => this.has(id));
    if (taken) throw new Error(`The command "${taken}" is registered already`);
    for (const id of ids) this.#commands.set(id, commands[id]);
    return () => {
      for (const id of ids) if (this.#commands.get(id) === commands[id]) this.#commands.delete(id);
    };
  }

  has(id: string): boolean {
    return this.#commands.has(id);
  }

  /** Registered, and not against this subject. */
  fits(id: string, subject: S): boolean {
    const command = this.#commands.get(id);
    return command !== undefined && (typeof command === 'function' || command.fits(subject));
  }

  /** The commands that have a rule of their own, and fit by it. */
  offeredFor(subject: S): string[] {
    return [...this.#commands].flatMap(([id, command]) =>
      typeof command !== 'function' && command.fits(subject) ? id : [],
    );
  }

  /** Leaves out the controls whose commands aren't registered. */
  available<T extends { itemId?: string } | '-'>(items: readonly T[]): T[] {
    return items.filter((item) => item === '-' || !item.itemId || this.has(item.itemId));
  }

  /** False when there is no such command for this subject. */
  run(id: string, subject: S, ...rest: A): boolean {
    const command = this.#commands.get(id);
    if (!command || !this.fits(id, subject)) return false;
    if (typeof command === 'function') command(subject, ...rest);
    else command.run(subject, ...rest);
    return true;
  }
}
