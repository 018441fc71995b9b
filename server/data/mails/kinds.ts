import { ATTACHMENTS } from './attachments.ts';
import { BODIES } from './bodies.ts';
import { ENVELOPES, THREAD_LENGTH, thread } from './envelopes.ts';
import { HOSTILE } from './hostile.ts';
import type { Writer } from './letter.ts';
import { SECURE } from './secure.ts';

/** Every kind of mail that a client has to show, by what it shows. Tests order them by these names. */
export const KINDS: Record<string, Writer> = {
  ...ENVELOPES,
  ...BODIES,
  ...ATTACHMENTS,
  ...SECURE,
  ...HOSTILE,
  ...Object.fromEntries(Array.from({ length: THREAD_LENGTH }, (_, index) => [`thread${index + 1}`, thread(index)])),
};
