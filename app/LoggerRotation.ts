/*
 * Looks at the log's size once a minute and, once the limit is reached, renames the log and its
 * numbered copies. The settings are read a single time in enable, and a second call changes
 * nothing.
 */
import { existsSync, renameSync, statSync } from 'node:fs';
import type { Config } from './Config.ts';
import type { Logger } from './Logger.ts';

const DEFAULTS = { size: '2m', count: 5 };
const UNITS: Record<string, number> = { k: 1024, m: 1024 ** 2, g: 1024 ** 3 };
const CHECK_PERIOD = 60_000;

/** Keeps the log small: a full file becomes `log.txt.1`, and the older copies move up. */
export class LoggerRotation {
  #timer: NodeJS.Timeout | undefined;

  enable(logger: Logger, config: Config): void {
    if (this.#timer) {
      logger.log('Configuring log rotation skipped, rotation already configured');
      return;
    }
    const own = Object(config.get('log'));
    let { size, count } = { size: own.size || DEFAULTS.size, count: own.count || DEFAULTS.count };
    // '2m' gives 2 * 1048576 = 2097152 bytes. '2M', '0k' and a count given as text are refused,
    // and then both values fall back together.
    if (!bytesOf(size) || !Number.isInteger(count) || count < 1) {
      logger.log(
        'Configuring log rotation failed, size must be in form of 1k, 1m, 1g and count must be positive integer. Falling back to default values.',
      );
      ({ size, count } = DEFAULTS);
    }
    logger.log(`Configuring log rotation successful, size: ${size}, count: ${count}`);
    this.#timer = setInterval(() => rotate(logger, bytesOf(size), count), CHECK_PERIOD);
    // The timer alone must not keep the process running.
    this.#timer.unref();
  }
}

function bytesOf(size: unknown): number {
  const [, number, unit] = /^(\d+)([kmg])$/.exec(String(size)) ?? [];
  return number ? Number(number) * UNITS[unit] : 0;
}

function rotate(logger: Logger, limit: number, count: number): void {
  const { path } = logger;
  try {
    if ((statSync(path, { throwIfNoEntry: false })?.size ?? 0) < limit) return;
    let last = 1;
    // Finds the first free number, at most count. With copies 1 and 2, last is 3: 2 becomes 3, 1
    // becomes 2, the log becomes 1. Going from the top down keeps copies from overwriting each
    // other; when all numbers are taken, the oldest copy is replaced.
    while (last < count && existsSync(`${path}.${last}`)) last++;
    for (let n = last; n > 1; n--) renameSync(`${path}.${n - 1}`, `${path}.${n}`);
    renameSync(path, `${path}.1`);
    logger.log(`Rotation log file ${path} finished`);
  } catch (error) {
    logger.log(`Rotation log error, ${error}`);
  }
}
