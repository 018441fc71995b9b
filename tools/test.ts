import { startVitest } from 'vitest/node';
import build from './build.ts';
import { isSound } from './check.ts';
import { needChromium } from './chromium.ts';

/** Everything that must hold before a change lands; ends with one line that counts. */
export default async function test(args: string[]): Promise<void> {
  process.env.CHROMIUM_PATH = needChromium();
  const [isCodeSound, isBuilt] = await Promise.all([isSound(), isBuildable()]);
  process.env.NODE_ENV = 'test'; // the build has set another, and packages mind it
  const vitest = await startVitest('test', args, {
    run: true,
    watch: false,
    project: isBuilt ? [] : ['node', 'page'], // the journeys lead through the built client
    passWithNoTests: true,
  });
  let passed = 0;
  let failed = [isCodeSound, isBuilt].filter((isGood) => !isGood).length + vitest.state.getUnhandledErrors().length;
  for (const module of vitest.state.getTestModules()) {
    failed += module.errors().length; // a file that can't be loaded holds no test that could fail
    for (const test of module.children.allTests()) {
      const { state } = test.result();
      if (state === 'passed') passed++;
      if (state === 'failed') failed++;
    }
  }
  await vitest.close();
  console.log(`\n${passed} passed, ${failed} failed`);
  process.exit(failed > 0 ? 1 : 0);
}

async function isBuildable(): Promise<boolean> {
  try {
    await build();
    return true;
  } catch (error) {
    console.error(error);
    return false;
  }
}
