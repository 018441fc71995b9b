/*
 * Replays scripted user steps against a DraftFeedback whose submit function is a stub, then
 * compares the recorded requests, the final status and isStored with the row of the table.
 */
import { expect, test } from 'vitest';
import { DraftFeedback } from './DraftFeedback.ts';

/** Steps: a thumb, "send", "=typed text", or the end of the running request. */
test.each<[string, steps: string[], requests: string[], status: string, isStored: boolean]>([
  ['a thumb goes once', ['up', 'down', 'ok', 'up', 'send'], ['UP'], 'sent', true],
  ['a comment goes once', ['up', 'ok', '=Fine', 'send', 'ok', 'send'], ['UP', 'UP Fine'], 'sent', true],
  ['the other thumb goes alone', ['up', 'ok', '=Fine', 'down', 'ok'], ['UP', 'DOWN'], 'sent', false],
  ['a comment waits for the thumb', ['up', '=A', 'send', '=AB', 'fail', 'ok'], ['UP', 'UP AB'], 'sent', true],
  ['a failed thumb is sent again by Send', ['up', 'fail', 'send'], ['UP', 'UP '], 'pending', false],
  ['a failed comment is not stored', ['up', 'ok', '=Fine', 'send', 'fail'], ['UP', 'UP Fine'], 'failed', false],
  ['nor is what was typed meanwhile', ['up', 'ok', '=A', 'send', '=AB', 'ok'], ['UP', 'UP A'], 'sent', false],
])('%s', async (_, steps, expected, status, isStored) => {
  const requests: string[] = [];
  // Each request puts its own resolver here, so "ok" and "fail" settle the latest one.
  let answer: (isStored: boolean) => void = () => undefined;
  const feedback = new DraftFeedback((type, text) => {
    // A thumb alone is recorded as "UP", a comment with empty text as "UP " with a trailing space,
    // which is what Send gives after a failed thumb.
    requests.push(type.replace('THUMBS_', '') + (text === undefined ? '' : ` ${text}`));
    return new Promise((resolve) => (answer = resolve));
  });
  for (const step of steps) {
    if (step === 'ok' || step === 'fail') answer(step === 'ok');
    else if (step === 'send') void feedback.sendComment();
    else if (step.startsWith('=')) feedback.setText(step.slice(1));
    else void feedback.choose(step === 'up' ? 'THUMBS_UP' : 'THUMBS_DOWN');
    // Lets #request go on after its await. That continuation was queued first, so the next step
    // already finds the new status.
    await Promise.resolve();
  }
  expect([requests, feedback.status, feedback.isStored]).toEqual([expected, status, isStored]);
});
