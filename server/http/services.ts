import type { ClientFiles } from '../../app/platform/clientFiles.ts';
import type { Faults } from '../side/faults.ts';
import type { RequestLog } from '../side/log.ts';
import type { SingleSignOn } from '../sso/SingleSignOn.ts';
import type { SecondSteps } from '../world/secondSteps.ts';
import type { World } from '../world/world.ts';
import type { Site } from './site.ts';
import type { UpdateOffer } from './UpdateOffer.ts';

/** What every kind of request is served from. */
export interface Services {
  /** What `IS_MULTI_SERVER` is unless a test has set it. */
  readonly isMultiServer: boolean;
  world: World;
  /** Users who have given their password, but not their code yet. */
  secondSteps: SecondSteps;
  client: ClientFiles;
  /** The built pages around the client. */
  pages: ClientFiles;
  faults: Faults;
  log: RequestLog;
  /** Start-up constants of the client that a test has set. */
  constants: Record<string, unknown>;
  /** Off only where the client's own defence against hostile files is tested. */
  sandboxesDownloads: boolean;
  /** Off where a test plays a server that lacks the address of the start record. */
  hasBootstrap: boolean;
  /** What desktop programs are offered as their next version. */
  updates: UpdateOffer;
  site: Site;
  sso: SingleSignOn;
  /** Where the server listens. */
  ports: { http?: number; https?: number };
  /** Names by which browsers may call this machine. */
  hosts: Set<string>;
}
