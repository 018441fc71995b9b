import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findChromium } from './app/platform/findChromium.ts';
import { CHROMIUM_ARGS } from './tools/chromium.ts';
import { clipboardCommands } from './tools/clipboardLock.ts';

// what is waited for comes in time on a busy machine, too; nobody waits longer than it takes
const patient = { testTimeout: 60_000, hookTimeout: 60_000, expect: { poll: { timeout: 20_000 } } };

/**
 * Three kinds of tests, told apart by their names: `*.test.ts` runs in Node, `*.page.test.ts` in a real Chromium,
 * and `tests/**` holds the journeys, which need the built client.
 */
export default defineConfig({
  test: {
    onConsoleLog: (text) => !text.includes('Lit is in dev mode'),
    projects: [
      {
        test: {
          ...patient,
          name: 'node',
          setupFiles: ['app/web/webmail/locale/english.ts', 'tools/patientWaits.ts'],
          environment: 'node',
          include: ['{app,server,tools}/**/*.test.ts'],
          exclude: ['**/*.page.test.ts'],
        },
      },
      {
        // found late, these would make the browser load the page again in the middle of a test
        optimizeDeps: {
          include: [
            '@noble/hashes/sha2.js',
            '@noble/hashes/utils.js',
            'jsqr',
            'uqr',
            'lit-html',
            'lit-html/async-directive.js',
            'lit-html/directive.js',
            'lit-html/directives/class-map.js',
            'lit-html/directives/if-defined.js',
            'lit-html/directives/keyed.js',
            'lit-html/directives/live.js',
            'lit-html/directives/style-map.js',
            'lit-html/directives/unsafe-html.js',
          ],
        },
        test: {
          ...patient,
          name: 'page',
          setupFiles: ['app/web/webmail/locale/english.ts', 'tools/patientWaits.ts', 'tools/parkPointer.ts'],
          include: ['app/**/*.page.test.ts'],
          browser: {
            enabled: true,
            headless: true,
            commands: { ...clipboardCommands, parkPointer: ({ page }) => page.mouse.move(-1, -1) },
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: findChromium(), args: CHROMIUM_ARGS },
              contextOptions: { timezoneId: 'UTC' }, // the tests name hours
            }),
            instances: [{ browser: 'chromium', viewport: { width: 1280, height: 800 } }],
          },
        },
      },
      {
        test: {
          ...patient,
          name: 'journeys',
          sequence: { groupOrder: 1 }, // after the others: all at once they would only slow each other down
          include: ['tests/**/*.test.ts'],
          isolate: false, // the files of one worker share its browser
          maxWorkers: 4,
          expect: { poll: { timeout: 30_000 } },
          testTimeout: 240_000,
        },
      },
    ],
  },
});
