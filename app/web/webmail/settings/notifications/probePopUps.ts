import { constants } from '../../frame/start/constants.ts';

const START_DELAY = 150;
const TICK = 800;
/** Some blockers let a window open and close it a moment later; the user sees a dot for each tick meanwhile. */
const DOTS = 3;

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** Opens a small window for a few seconds, and answers whether the browser allowed that. */
export async function probePopUps(): Promise<boolean> {
  await pause(START_DELAY);
  const place = `left=${screen.width - 350},top=${screen.height - 260}`;
  const probe = window.open(
    `/webmail/popupdetection.html?v=${constants.productVersion?.build ?? 0}`,
    'PopUpTest',
    `width=300,height=100,${place},scrollbars=yes,resizable=yes`,
  );
  if (!probe) return false;
  for (let tick = 0; tick <= DOTS && !probe.closed; tick++) {
    await pause(TICK);
    if (tick < DOTS && !probe.closed) probe.document.getElementById('notification-title')?.append('.');
  }
  probe.close();
  return true;
}
