import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { UpdateOrder } from '../http/UpdateOffer.ts';
import { type Commands, type StateSetters, userOf } from './command.ts';
import type { FaultOrder } from './faults.ts';

/** Commands that concern the server as a whole. */
export const serverCommands: Commands = {
  /** Notices in any order and form, also ones that the server never sends by itself. */
  notices: (services, { user, list }) => {
    const { world } = services;
    world.feedOf(userOf(services, user)).add(list as ApiRecord<'Change'>[]);
  },

  fault: ({ faults }, order) => {
    if (order.kind === 'release') faults.release(order.name as string | undefined);
    else faults.add(order as FaultOrder); // tests are trusted to order what exists
  },

  /** Moves the server's clock; requests that have waited long enough are answered. */
  clock: ({ world: { clock } }, { advance, now }) => {
    if (now !== undefined) clock.set(typeof now === 'number' ? now : Date.parse(String(now)));
    if (advance !== undefined) clock.set(clock.now() + Number(advance));
    return { now: new Date(clock.now()).toISOString() };
  },

  log: ({ log }, { since, method }) => ({
    list: log.read({ since: since as number | undefined, method: method as string | undefined }),
  }),

  /** Everything as it was at the start; clients stay signed in. */
  reset: (services) => {
    services.world.reset();
    services.faults.clear();
    services.log.clear();
    services.constants = {};
    services.site = {};
    services.sandboxesDownloads = true;
    services.hasBootstrap = true;
    services.updates.set({ offer: 'nothing' });
  },

  /** Sets what the update feed offers, and answers the public key that its records are signed for. */
  update: ({ updates }, order) => {
    updates.set(order as UpdateOrder); // tests are trusted to order what exists
    return { publicKey: updates.publicKey };
  },
};

export const serverState: StateSetters = {
  productVersion(version: ApiRecord<'ProductVersion'>, { services }) {
    Object.assign(services.world.productVersion, version);
  },

  constants(constants: Record<string, unknown>, { services }) {
    Object.assign(services.constants, constants);
  },

  bootstrap(isThere: boolean, { services }) {
    services.hasBootstrap = isThere;
  },

  sandbox(isOn: boolean, { services }) {
    services.sandboxesDownloads = isOn;
  },
};
