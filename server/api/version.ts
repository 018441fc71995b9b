/*
 * Answers with the product version that the world holds.
 */
import type { Methods } from './call.ts';

export const version: Methods = {
  'Version.getProductVersion': (call) => ({ productVersion: call.world.productVersion }),
};
