/*
 * Answers the webmail's calls about the assistant from two records: the setup in
 * `world.assistant`, which holds for all accounts, and the user's own from `assistantUserOf`. The
 * state setters change these same records, so a later call sees what a test has set.
 */
import { answerRequest } from '../assistant/service.ts';
import { type AssistantUser, analysesOf, assistantUserOf, issueToken } from '../assistant/users.ts';
import type { Analysis } from '../data/analyses.ts';
import type { StateSetters } from '../side/command.ts';
import type { AssistantSetup } from '../world/world.ts';
import type { Methods } from './call.ts';

export const assistant: Methods = {
  'Server.getOstrelSettings': ({ world: { assistant } }) => ({
    setting: { ostrelEnabled: assistant.isOn, spaceId: 'north', campaignId: 'inbox', webOrigin: assistant.webOrigin },
  }),

  'Server.getOstrelUserEnabled'({ account }) {
    // Three cases: `unknown` gives false for both members, `enabled` gives true for both, and any
    // other state is known but not enabled.
    const { provisioning } = assistantUserOf(account);
    return { known: provisioning !== 'unknown', enabled: provisioning === 'enabled' };
  },

  'Server.getOstrelSessionToken'({ world, account }) {
    // Both the setup and the user must be enabled; otherwise the answer is an empty token without
    // a lifetime, not an error.
    if (!world.assistant.isOn || assistantUserOf(account).provisioning !== 'enabled') return { token: '' };
    return { token: issueToken(world, account), expiresInSeconds: world.assistant.tokenLife };
  },

  'Server.proxyOstrelUserRequest': ({ world, account }, request) => ({
    response: answerRequest(world, account, request),
  }),

  // there is no administrator here; the request log shows that the user has asked
  'Server.requestOstrelAccess': () => ({}),
};

export const assistantState: StateSetters = {
  assistant(setup: Partial<AssistantSetup>, { services }) {
    // Changes the existing object, so members that `setup` leaves out keep their values.
    Object.assign(services.world.assistant, setup);
  },

  assistantUser(user: Partial<AssistantUser>, { account }) {
    Object.assign(assistantUserOf(account), user);
  },

  /** The service's data of mails, by their Message-ID; the given members replace the present ones. */
  assistantMails(changes: Record<string, Analysis>, { account }) {
    const analyses = analysesOf(account);
    // For a new id, spreading `undefined` adds nothing and the entry starts with the given
    // members. The merge is shallow: a nested object is replaced whole.
    for (const [id, change] of Object.entries(changes)) analyses.set(id, { ...analyses.get(id), ...change });
  },
};
