import { spawn } from 'node:child_process';
import { relative } from 'node:path';
import { globSync } from 'tinyglobby';
import { createVitest, type TestCase } from 'vitest/node';
import { isSound } from './check.ts';
import { needChromium } from './chromium.ts';
import { needDesktopTools } from './desktop/journeyTools.ts';

/**
 * Everything that must hold before a change lands; ends with one line that counts. With paths it runs only the tests
 * there: no check of types, and a build only if a journey is among them. `-t WORDS` chooses tests by their names.
 *
 * In the whole run, where browsers compete for the cores, a failed test gets a second try. One that passes only then is
 * named as flaky, to be mended.
 */
export default async function test(args: string[]): Promise<void> {
  const nameAt = args.indexOf('-t');
  const paths = nameAt < 0 ? args : args.slice(0, nameAt);
  const testNamePattern = nameAt < 0 ? undefined : args.slice(nameAt + 1).join(' ');

  const isLogicOnly = paths.length > 0 && !needsBrowser(paths);
  if (!isLogicOnly) process.env.CHROMIUM_PATH = needChromium();
  process.env.NODE_ENV = 'test';
  const vitest = await createVitest('test', {
    run: true,
    watch: false,
    testNamePattern,
    retry: paths.length === 0 ? 1 : 0,
    project: isLogicOnly ? ['node'] : [],
  });
  const found = await vitest.globTestSpecifications(paths);
  const isDesktopJourney = (file: (typeof found)[number]) => file.moduleId.includes('/tests/desktop/');
  const hasDesktop = found.some(isDesktopJourney) && needDesktopTools();
  const files = found.filter((file) => hasDesktop || !isDesktopJourney(file));
  const isJourney = (file: (typeof files)[number]) => file.project.name === 'journeys';
  const [isCodeSound, isBuilt] = await Promise.all([
    paths.length > 0 || isSound(),
    !files.some(isJourney) || isBuildable(hasDesktop ? [] : ['--web']),
  ]);
  if (files.length === 0) console.error(`There is no test in ${paths.join(', ')}.`);

  await vitest.standalone();
  const { testModules, unhandledErrors } = await vitest.runTestSpecifications(
    files.filter((file) => isBuilt || !isJourney(file)),
  );
  let passed = 0;
  let failed = [isCodeSound, isBuilt, files.length > 0].filter((isGood) => !isGood).length + unhandledErrors.length;
  for (const module of testModules) {
    failed += module.errors().length; // a file that can't be loaded holds no test that could fail
    for (const suite of module.children.allSuites()) failed += suite.errors().length;
    for (const test of module.children.allTests()) {
      const { state } = test.result();
      if (state === 'passed') passed++;
      if (state === 'failed') failed++;
      if (test.diagnostic()?.flaky) reportFlaky(test);
    }
  }
  await vitest.close();
  console.log(`\n${passed} passed, ${failed} failed`);
  process.exit(failed > 0 ? 1 : 0);
}

function reportFlaky(test: TestCase): void {
  const [error] = test.result().errors ?? [];
  console.warn(`Flaky: ${test.module.relativeModuleId} > ${test.fullName}\n${error?.stack ?? error?.message ?? ''}`);
}

/** Setting up the browser's projects takes seconds, which tests of logic needn't wait for. */
function needsBrowser(paths: string[]): boolean {
  const wanted = paths.map((path) => relative('.', path).replaceAll('\\', '/').toLowerCase());
  return globSync(['app/**/*.page.test.ts', 'tests/**/*.test.ts']).some((file) =>
    wanted.some((path) => file.toLowerCase().includes(path)),
  );
}

/** In a process of its own: the build sets another NODE_ENV, and packages mind it. */
function isBuildable(args: string[]): Promise<boolean> {
  const build = spawn(process.execPath, ['tools/begin.js', 'build', ...args], { stdio: 'inherit' });
  return new Promise((done) => build.on('exit', (code) => done(code === 0)));
}
