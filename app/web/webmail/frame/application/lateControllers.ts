import { reportFault } from '../../../ui/faults.ts';
import type { Controllers } from './Controllers.ts';
import type { ApplicationServices, LaunchedController } from './ModuleDefinition.ts';

/** Controllers by their names; each function loads the code and makes its controller. */
export type LateControllerTable = Readonly<Record<string, () => Promise<LaunchedController>>>;

const RETRY_DELAY = 30_000;

/** Starts each controller as soon as its code is there. None waits for another, and a failed download is repeated. */
export function startLateControllers(
  table: LateControllerTable,
  controllers: Controllers,
  application: ApplicationServices,
): void {
  const start = (name: string) => {
    table[name]()
      .then(
        (controller) => {
          controllers.register(name, () => controller);
          controllers.get(name)?.init?.();
          controller.onLaunch?.(application);
        },
        (error) => {
          setTimeout(() => start(name), RETRY_DELAY);
          throw error;
        },
      )
      .catch(reportFault);
  };
  for (const name of Object.keys(table)) start(name);
}
