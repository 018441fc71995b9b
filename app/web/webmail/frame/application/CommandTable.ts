import type { Off } from '../../../ui/Source.ts';

/** One thing that the user can do with a subject. */
export interface CommandEntry<S, A extends unknown[]> {
  /** What buttons and menus call it, unless the place has words of its own. Read once the language is known. */
  text?(): string;
  iconCls?: string;
  /** The command is offered only for subjects that it fits; missing: for all. */
  fits?(subject: S): boolean;
  run(subject: S, ...rest: A): unknown;
}

/** A function is a command that is offered for all subjects. */
export type Command<S, A extends unknown[] = []> = CommandEntry<S, A> | CommandEntry<S, A>['run'];

/** Commands by the item ids of their buttons and menu entries. */
export type Commands<S, A extends unknown[] = []> = Readonly<Record<string, Command<S, A>>>;

/** The commands for one kind of subject: mails, a folder, files. A control shows when its command is registered. */
export class CommandTable<S, A extends unknown[] = []> {
  readonly #commands = new Map<string, CommandEntry<S, A>>();

  /** Register before the views are made: toolbars and menus look once. The answer takes the commands out again. */
  register(commands: Commands<S, A>): Off {
    const entries = Object.entries(commands).map(
      ([id, command]) => [id, typeof command === 'function' ? { run: command } : command] as const,
    );
    const taken = entries.find(([id]) => this.has(id));
    if (taken) throw new Error(`The command "${taken[0]}" is registered already`);
    for (const [id, command] of entries) this.#commands.set(id, command);
    return () => {
      for (const [id, command] of entries) if (this.get(id) === command) this.#commands.delete(id);
    };
  }

  get(id: string): CommandEntry<S, A> | undefined {
    return this.#commands.get(id);
  }

  has(id: string): boolean {
    return this.#commands.has(id);
  }

  /** Registered, and not against this subject. */
  fits(id: string, subject: S): boolean {
    const command = this.get(id);
    return command !== undefined && (command.fits?.(subject) ?? true);
  }

  /** The commands that have a rule of their own, and fit by it. */
  offeredFor(subject: S): string[] {
    return [...this.#commands].flatMap(([id, command]) => (command.fits?.(subject) ? id : []));
  }

  /** Tells for each control of a command whether that fits; other controls are left alone. */
  offer<T extends { readonly itemId?: string }>(
    controls: readonly T[],
    subject: S,
    show: (control: T, fits: boolean) => void,
  ): void {
    for (const control of controls) {
      if (control.itemId && this.has(control.itemId)) show(control, this.fits(control.itemId, subject));
    }
  }

  /** Buttons with the texts and icons of their commands, unless they have their own. Those without a command are left out. */
  buttons<T extends { readonly itemId: string }>(configs: readonly T[]): T[] {
    return configs.flatMap((config) => {
      const command = this.get(config.itemId);
      return command ? { text: command.text?.(), iconCls: command.iconCls, ...config } : [];
    });
  }

  /** The same for a menu, from the ids of the commands and '-' for lines. */
  menuItems(ids: readonly string[]): ({ itemId: string; text?: string } | '-')[] {
    return ids.flatMap((itemId) => {
      const command = this.get(itemId);
      return itemId === '-' ? itemId : command ? { itemId, text: command.text?.() } : [];
    });
  }

  run(id: string, subject: S, ...rest: A): void {
    this.get(id)?.run(subject, ...rest);
  }
}
