import type { Methods } from './call.ts';

export const assistant: Methods = {
  'Server.getOstrelSettings': () => ({ setting: { ostrelEnabled: false, spaceId: '', campaignId: '', webOrigin: '' } }),
  'Server.getOstrelUserEnabled': () => ({ known: true, enabled: false }),
};
