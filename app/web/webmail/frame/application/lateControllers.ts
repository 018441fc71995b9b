import { reportFault } from '../../../ui/faults.ts';
import type { Controllers } from './Controllers.ts';
import type { ApplicationServices, LaunchedController } from './ModuleDefinition.ts';

/** Controllers by their names; each function loads the code and makes its controller. */
export type LateControllerTable = Readonly<Record<string, () => Promise<LaunchedController>>>;

const RETRY_DELAY = 30_000;

/** For code that the user hasn't asked for: a failed download shows no message, and is repeated. */
export function loadLater<T>(load: () => Promise<T>, use: (code: T) => void): void {
  load()
    .then(use, (error) => {
      setTimeout(() => loadLater(load, use), RETRY_DELAY);
      throw error;
    })
    .catch(reportFault);
}

/** Starts each controller as soon as its code is there. None waits for another. */
export function startLateControllers(
  table: LateControllerTable,
  controllers: Controllers,
  application: ApplicationServices,
): void {
  for (const [name, load] of Object.entries(table)) {
    loadLater(load, (controller) => {
      controllers.register(name, () => controller);
      controllers.get(name)?.init?.();
      controller.onLaunch?.(application);
    });
  }
}
