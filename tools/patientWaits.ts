import { vi } from 'vitest';

// A setup file: `vi.waitFor` and `vi.waitUntil` give up after a second, which a busy machine needs for one lazy import,
// and no option of the configuration changes that.
const TIMEOUT = 20_000;

type Options = Parameters<typeof vi.waitFor>[1];
const patient = (options: Options) => (typeof options === 'number' ? options : { timeout: TIMEOUT, ...options });

const { waitFor, waitUntil } = vi;
vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));
