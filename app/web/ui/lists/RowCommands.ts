import { textBeside } from '../typing.ts';
import { partSeenAt } from '../unasked.ts';
import type { ListRecord } from './ListData.ts';
import type { RowView } from './RowView.ts';

/**
 * Small things in a row that act when they are pressed and released: they neither select the row nor drag it.
 *
 *     new RowCommands(list, { bead: 'changeSeen', mailFlag: 'changeFlag' }, (mail, command) => mail[command]());
 */
export class RowCommands<R extends ListRecord, C extends string> {
  #pressed: EventTarget | null = null;
  readonly #commands: { readonly [cls: string]: C };

  constructor(
    view: RowView<R>,
    commands: { readonly [cls: string]: C },
    run: (record: R, command: C, event: MouseEvent) => unknown,
  ) {
    this.#commands = commands;
    view.on('beforeitemmousedown', (_, __, row, ___, event) => {
      this.#pressed = partSeenAt(row, event);
      if (this.getItemCommand(event, this.#pressed) === undefined) return true;
      if (textBeside(view.el)) event.preventDefault(); // the focus stays there
      return false;
    });
    view.on('itemmouseup', (_, record, row, __, event) => {
      const part = partSeenAt(row, event);
      const isSame = this.#pressed === part;
      this.#pressed = null;
      const command = isSame ? this.getItemCommand(event, part) : undefined;
      if (command !== undefined) run(record, command, event);
    });
  }

  /** The command of the very element that was hit, by the primary button. */
  getItemCommand({ button, target }: MouseEvent, part = target): C | undefined {
    return button === 0 && part instanceof Element ? this.commandOf(part) : undefined;
  }

  /** The command of exactly this element, whatever lies around or inside it. */
  commandOf(element: Element): C | undefined {
    const cls = [...element.classList].find((name) => Object.hasOwn(this.#commands, name));
    return cls === undefined ? undefined : this.#commands[cls];
  }
}
