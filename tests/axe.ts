import axe from 'axe-core';
import type { Locator, Page } from 'playwright';
import { expect, test } from 'vitest';
import type { TestClient } from './client.ts';
import { useClient } from './journey.ts';

export interface Stop {
  page: Page;
  client: TestClient;
  look: 'newer' | 'older';
  /** Runs axe-core, light and dark, on the whole page, or on a menu or dialog once it shows. */
  check(name: string, part?: Locator): Promise<void>;
  /** Checks a menu or dialog that has just been opened, and closes it by Esc. */
  checkAndClose(name: string, part: Locator): Promise<void>;
}

/** Begins on the mail screen, opens each screen, menu and dialog of a module, and closes what it has opened. */
export type Tour = (stop: Stop) => Promise<void>;

/** The serious and critical findings in a part of the page, one line each. */
export async function findViolations(part: Locator): Promise<string[]> {
  await part.waitFor();
  // evaluated, since the page's policy forbids script tags
  const frame = await (await part.elementHandle())?.ownerFrame();
  if (frame && !(await frame.evaluate(() => 'axe' in window))) await frame.evaluate(axe.source);
  return part.evaluate(async (element) => {
    const engine = (window as unknown as { axe: typeof axe }).axe; // put there above
    const root = document.documentElement;
    const { mode = 'light' } = root.dataset;
    const found: string[] = [];
    // what strangers wrote isn't ours to mend
    const context = { include: [element], exclude: ['.letter'] };
    for (const tried of ['light', 'dark']) {
      root.dataset.mode = tried;
      // colours are measured when they have arrived
      for (const animation of document.getAnimations()) if (animation instanceof CSSTransition) animation.finish();
      // only colours differ between the modes
      const runOnly = tried === 'dark' ? { runOnly: ['color-contrast', 'link-in-text-block'] } : {};
      const { violations } = await engine.run(context, { resultTypes: ['violations'], ...runOnly });
      for (const { id, impact, nodes } of violations) {
        if (impact !== 'serious' && impact !== 'critical') continue;
        for (const { failureSummary, target } of nodes.slice(0, 3)) {
          found.push(`${tried}, ${id}: ${target} ${failureSummary?.replace(/\s+/g, ' ')}`);
        }
      }
    }
    root.dataset.mode = mode;
    return found;
  });
}

const LOOKS = [
  ['newer', 3],
  ['older', 2],
] as const;

/** Makes a test of each tour in each look. Every module has a file of its own, so that they run side by side. */
export async function testTours(tours: Record<string, Tour>, ...serverArgs: string[]): Promise<void> {
  const client = await useClient(...serverArgs);
  test.each(Object.keys(tours).flatMap((name) => LOOKS.map(([look, version]) => [name, look, version] as const)))(
    'axe-core finds nothing serious in %s, %s look, light and dark',
    async (name, look, webmailVersion) => {
      await client.as('anna.berg', 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
      const page = await client.signIn('anna.berg');
      const found: string[] = [];
      const check: Stop['check'] = async (place, part = page.locator('html')) => {
        found.push(...(await findViolations(part)).map((finding) => `${place}, ${finding}`));
      };
      const checkAndClose: Stop['checkAndClose'] = async (place, part) => {
        await check(place, part);
        await page.keyboard.press('Escape');
        await part.waitFor({ state: 'hidden' });
      };
      await tours[name]({ page, client, look, check, checkAndClose });
      expect(found).toEqual([]);
      expect(await page.locator('#webAssist').count(), 'error reports').toBe(0);
    },
  );
}
