import { Button, type ButtonConfig } from '../../../ui/buttons/Button.ts';
import { PreviewToolbar } from '../../../ui/buttons/ModuleToolbar.ts';
import type { CommandTable } from '../../frame/application/CommandTable.ts';

/** A button by the id of its command. What it doesn't say itself, it has from there. */
export type CommandButton = ButtonConfig & { itemId: string };

/** The toolbar above list and preview. The module's controller enables the buttons whose commands fit the selection. */
export function createItemToolbar<R>(
  commands: CommandTable<readonly R[]>,
  buttons: readonly CommandButton[],
): PreviewToolbar {
  const items = commands
    .buttons(buttons)
    .map((config) => new Button({ isFlat: !config.isDefault, disabled: true, ...config }));
  return new PreviewToolbar({ items });
}

/** The newer look's icons above what it shows of one item. */
export function createIconBar<R>(
  commands: CommandTable<readonly R[]>,
  buttons: readonly CommandButton[],
  itemId?: string,
): PreviewToolbar {
  // the text of the command doesn't show, but names the icon
  const icons = buttons.map((config) => ({
    text: undefined,
    tooltip: commands.get(config.itemId)?.text?.(),
    ...config,
  }));
  const items = commands.buttons(icons).map((config) => new Button({ isFlat: true, ...config }));
  return new PreviewToolbar({ itemId, items, hideCollapseFolderButton: true });
}
