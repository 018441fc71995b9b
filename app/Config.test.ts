/*
 * Exercises the settings file and the log rotation on real files in a temporary folder. `open`
 * prepares folder, logger and `Config`, and the tests then compare what the objects return with
 * what lies on disk.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Config } from './Config.ts';
import { Logger } from './Logger.ts';
import { LoggerRotation } from './LoggerRotation.ts';
import { temporaryFolder } from './testShell.ts';

/**
 * Without `content` no settings file exists at the start.
 */
function open(content?: string) {
  const folder = temporaryFolder();
  const file = join(folder, 'config.json');
  if (content !== undefined) writeFileSync(file, content);
  const logger = new Logger(folder);
  vi.spyOn(console, 'log').mockImplementationOnce(() => undefined);
  logger.enableConsoleOutput(false);
  return { folder, file, logger, config: new Config(file, logger) };
}

test('two objects over one file keep what the other has written, and empty values read alike', () => {
  const { config, file, logger } = open('{"off":false,"zero":0,"nothing":null}');
  new Config(file, logger).set('a.b', 1);
  // Removing an absent key still loads and saves the file. It would wipe out `a.b` if `config`
  // wrote back its own older state.
  config.remove('absent');
  expect(['off', 'zero', 'nothing', 'constructor', 'a.b'].map((key) => config.get(key))).toEqual([
    false,
    '',
    '',
    '',
    1,
  ]);
});

// The first content is JSON cut short, the second is valid JSON but not an object. Both count as
// unreadable and are moved aside before the new file takes the name.
test.each(['{"server":"mail.exa', '[]'])('the unreadable content %s is kept beside the new file', (content) => {
  const { config, file, folder } = open(content);
  config.set('a', 1);
  const others = readdirSync(folder).filter((name) => name.startsWith('config.json.'));
  expect(readFileSync(file, 'utf8')).toBe('{\n    "a": 1\n}');
  expect(others.map((name) => readFileSync(join(folder, name), 'utf8'))).toEqual([content]);
});

// Each entry of 2000 letters exceeds 1k, so each minute brings a rotation. With two copies kept,
// `c` and `b` remain and `a` has dropped out. A size that can't be read gives no copies.
test.each([
  [{ size: '1k', count: 2 }, ['c', 'b', undefined]],
  [{ size: 'big', count: 2 }, [undefined, undefined, undefined]],
])('the log is rotated by %j', (log, copies) => {
  // The fixed clock makes the time stamp predictable; months count from 0, so 2 is March.
  vi.useFakeTimers({ now: new Date(2024, 2, 7, 9, 5, 1) });
  onTestFinished(() => void vi.useRealTimers());
  const { config, logger } = open(JSON.stringify({ log }));
  new LoggerRotation().enable(logger, config);
  expect(readFileSync(logger.path, 'utf8')).toMatch(/^2024-03-07 09:05:01: /);
  for (const letter of 'abc') {
    logger.log(letter.repeat(2000));
    vi.advanceTimersByTime(60_000);
  }
  // The last character is the line break, so the letter is the one before it.
  const lastLetterOf = (file: string) => (existsSync(file) ? readFileSync(file, 'utf8').at(-2) : undefined);
  expect([1, 2, 3].map((n) => lastLetterOf(`${logger.path}.${n}`))).toEqual(copies);
});
