import { textBeside } from '../typing.ts';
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
    view.on('beforeitemmousedown', (_, __, ___, ____, event) => {
      this.#pressed = event.target;
      if (this.getItemCommand(event) === undefined) return true;
      if (textBeside(view.el)) event.preventDefault(); // the focus stays there
      return false;
    });
    view.on('itemmouseup', (_, record, __, ___, event) => {
      const isSame = this.#pressed === event.target;
      this.#pressed = null;
      const command = isSame ? this.getItemCommand(event) : undefined;
      if (command !== undefined) run(record, command, event);
    });
  }

  /** The command of the very element that was hit, by the primary button. */
  getItemCommand(event: MouseEvent): C | undefined {
    return event.button === 0 && event.target instanceof Element ? this.commandOf(event.target) : undefined;
  }

  /** The command of exactly this element, whatever lies around or inside it. */
  commandOf(element: Element): C | undefined {
    const cls = [...element.classList].find((name) => Object.hasOwn(this.#commands, name));
    return cls === undefined ? undefined : this.#commands[cls];
  }
}
