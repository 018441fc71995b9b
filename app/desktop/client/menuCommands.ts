import { Component } from '../../web/ui/Component.ts';
import { layer } from '../../web/ui/floating/layer.ts';
import { locations } from '../../web/webmail/frame/application/Locations.ts';
import type { ApplicationServices, ModulePart } from '../../web/webmail/frame/application/ModuleDefinition.ts';
import { locator } from '../../web/webmail/frame/navigation/navigation.ts';
import { windowMode } from '../../web/webmail/frame/start/windowMode.ts';
import { IpcEvents } from '../channel.ts';
import { composeInWindow } from './composing.ts';
import type { MenuReports } from './MenuReports.ts';

const { receiveInRender } = IpcEvents;

/** A controller as far as the menu uses it: commands arrive where those of its toolbars do. */
interface CommandTaker extends ModulePart {
  openedFolder?: unknown;
  onItemClick?(command: string, source?: Component): void;
}

/** How often, and how long, a new item waits for its module's code and first folder. Milliseconds. */
const LOOK_PERIOD = 30;
const PATIENCE = 30_000;

/** Carries out what the user has chosen in the application menu, the tray or the dock. */
export function runMenuCommands(application: ApplicationServices, reports: MenuReports): void {
  const controllerOf = (module: string): CommandTaker | undefined =>
    application.getActiveModule()?.itemId === module
      ? application.getController(`${module[0].toUpperCase()}${module.slice(1)}Controller`)
      : undefined;
  const run = (controller: CommandTaker | undefined, command: string) =>
    controller?.onItemClick?.(command, controller.viewport instanceof Component ? controller.viewport : undefined);

  receiveInRender('switchModule', (module) => {
    if (module === undefined) reports.report();
    else if (module === 'outOfOffice') locations.openSettings('outOfOfficeOptions', reports.module);
    else if (module === reports.module) return;
    else if (module === 'settings') locations.openSettings('mailOptions', reports.module);
    else locator.go({ module });
  });

  receiveInRender('newItem', async (kind) => {
    if (kind === 'mail') return composeInWindow();
    if (kind !== reports.module && !locator.go({ module: kind })) return;
    for (let waited = 0; waited < PATIENCE && reports.module === kind; waited += LOOK_PERIOD) {
      const controller = controllerOf(kind);
      if (controller && (!('openedFolder' in controller) || controller.openedFolder))
        return run(controller, 'btnNewItem');
      await new Promise((later) => setTimeout(later, LOOK_PERIOD));
    }
  });

  receiveInRender('messageAction', (command) => {
    if (layer.el.querySelector(':scope > .cover')) return; // a dialog covers what the command would act on
    if (command === 'btnFind') application.searchFocus();
    else
      run(
        windowMode.isInWindow ? application.getController('MailPartController') : controllerOf(reports.module),
        command,
      );
  });
}
