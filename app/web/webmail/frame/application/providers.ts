import { hooks } from '../../api/api.ts';
import type { ApiHooks } from '../../api/calls/hooks.ts';
import { people } from '../shell/people/people.ts';
import { hostServices } from '../start/AppInterface.ts';
import { newWindows } from './Locations.ts';

/**
 * What lower layers ask of upper ones where exactly one can answer. A provider whose code loads late is given as a
 * function that looks whether it is there yet.
 */
export interface Providers {
  api?: Partial<ApiHooks>;
  /** The defaults of the host's hooks. */
  host?: typeof hostServices;
  people?: Partial<Pick<typeof people, 'getByEmail' | 'getPhotoUrl' | 'getContacts'>>;
  /** Makes a stranger's page harmless. */
  filterHtml?: typeof newWindows.filterHtml;
}

export function setProviders(providers: Providers): void {
  Object.assign(hooks, providers.api);
  Object.assign(hostServices, providers.host);
  Object.assign(people, providers.people);
  if (providers.filterHtml) newWindows.filterHtml = providers.filterHtml;
}
