import type { Methods } from './call.ts';

/** Accounts and devices elsewhere. */
export const integration: Methods = {
  'Integration.getMicrosoftAccountInfo': () => ({ info: { linked: false, needsRelink: false, userName: '' } }),
};
