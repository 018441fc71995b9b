import { Controller } from '../../ui/Controller.ts';
import type { ModulePart } from '../frame/application/ModuleDefinition.ts';
import { ostrelApi } from '../frame/application/OstrelApi.ts';
import { locator } from '../frame/navigation/navigation.ts';
import { constants } from '../frame/start/constants.ts';
import type { Ostrel } from './Ostrel.ts';

/** Signs the embedded application in at every visit, and out when the user logs out or switches the assistant off. */
export class OstrelController extends Controller implements ModulePart {
  declare viewport: Ostrel;

  onLaunch(): void {
    this.listen(
      ostrelApi,
      'change',
      () => ostrelApi.isOstrelActiveForUser() || this.viewport.handshake.resetForLogout(),
    );
  }

  onActivate(): void {
    if (ostrelApi.isOstrelActiveForUser()) this.viewport.handshake.reloadWithAuth();
    else locator.go({ module: constants.MAIL });
  }
}
