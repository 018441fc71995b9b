import { startVitest } from 'vitest/node';
import build from './build.ts';
import { isSound } from './check.ts';
import { needChromium } from './chromium.ts';

/** Everything that must hold before a change lands; ends with one line that counts. */
export default async function test(args: string[]): Promise<void> {
  process.env.CHROMIUM_PATH = needChromium();
  let passed = 0;
  let failed = 0;
  const count = async (projects: string[]) => {
    const vitest = await startVitest('test', args, {
      run: true,
      watch: false,
      project: projects,
      passWithNoTests: true,
    });
    for (const module of vitest.state.getTestModules()) {
      for (const { result } of [...module.children.allTests()].map((one) => ({ result: one.result() }))) {
        if (result.state === 'passed') passed++;
        if (result.state === 'failed') failed++;
      }
      // a file that can't be loaded holds no test that could fail
      failed += module.errors().length;
    }
    failed += vitest.state.getUnhandledErrors().length;
    await vitest.close();
  };

  if (!(await isSound())) failed++;
  await count(['node', 'page']);
  try {
    await build();
    await count(['journeys']);
  } catch (error) {
    console.error(error);
    failed++;
  }
  console.log(`\n${passed} passed, ${failed} failed`);
  process.exit(failed > 0 ? 1 : 0);
}
