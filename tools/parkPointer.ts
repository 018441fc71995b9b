import { beforeAll } from 'vitest';
import { commands } from 'vitest/browser';

declare module 'vitest/browser' {
  interface BrowserCommands {
    parkPointer(): Promise<void>;
  }
}

// A setup file: test files take turns in one page, where the pointer would hover over whatever the next one shows.
beforeAll(() => commands.parkPointer());
