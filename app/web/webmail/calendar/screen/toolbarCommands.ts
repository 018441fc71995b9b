import type { Component } from '../../../ui/Component.ts';
import { CommandTable } from '../../frame/application/CommandTable.ts';
import type { CalendarController } from '../CalendarController.ts';

/**
 * The commands of the calendar's toolbar besides navigation: `btnNewItem`, `calInboxBtn` and `btnPrint`. A button shows
 * when its command is registered, in `module.ts`.
 */
export const toolbarCommands = new CommandTable<CalendarController, [by: Component]>();
