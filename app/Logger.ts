/*
 * Puts messages on the console and, stamped with time and level, into a file, each behind its own
 * switch. The file is appended to synchronously and by path, so lines keep the order of the calls,
 * and a file that has been renamed is simply begun again by the next message.
 */
import { appendFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';

const PREFIXES = { log: '', warn: 'WARN: ', error: 'ERROR: ' };
export type Level = keyof typeof PREFIXES;

/** Writes `log.txt`. Users send this file to support: it names channels and kinds, never passwords, tokens or mail. */
export class Logger {
  readonly path: string;
  #writesFile = true;
  #writesConsole = true;

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    this.path = join(folder, 'log.txt');
  }

  /** Only the message reaches the file; the console also gets the further values. */
  log(message: string, ...values: unknown[]): void {
    this.#write('log', message, values);
  }

  warn(message: string, ...values: unknown[]): void {
    this.#write('warn', message, values);
  }

  error(message: string, ...values: unknown[]): void {
    this.#write('error', message, values);
  }

  enableLog(isOn: boolean): void {
    if (isOn === this.#writesFile) return;
    // Forced on for one line, so that the file itself records that logging stops, then set to the
    // wanted state.
    this.#writesFile = true;
    this.log(`Logger: ${isOn ? 'enabling' : 'disabling'} log`);
    this.#writesFile = isOn;
  }

  enableConsoleOutput(isOn: boolean): void {
    if (isOn === this.#writesConsole) return;
    this.#writesConsole = isOn;
    const writesFile = this.#writesFile;
    // Also recorded when the file is switched off; the former state comes back afterwards.
    this.#writesFile = true;
    this.log(`Logger: console output ${isOn ? 'enabled' : 'disabled'}`);
    this.#writesFile = writesFile;
  }

  /** Appends a text as it is, without a time stamp. */
  appendToLogFile(text: string): void {
    if (!this.#writesFile) return;
    try {
      // The mode counts only when this call creates the file.
      appendFileSync(this.path, `${text}\n`, { mode: 0o600 });
    } catch (error) {
      // Goes straight to the console, since error() would lead back here.
      console.error(`Logger.appendToLogFile: failed: ${error}`);
    }
  }

  #write(level: Level, message: string, values: unknown[]): void {
    if (this.#writesConsole) console[level](message, ...values);
    this.appendToLogFile(`${timeStamp(new Date())}: ${PREFIXES[level]}${message}`);
  }
}

function timeStamp(now: Date): string {
  const two = (numbers: number[]) => numbers.map((number) => String(number).padStart(2, '0'));
  // Months count from zero, hence the 1. Local time: 5 March 2024, 7:08:09 gives "2024-03-05
  // 07:08:09".
  const day = two([now.getFullYear(), now.getMonth() + 1, now.getDate()]).join('-');
  return `${day} ${two([now.getHours(), now.getMinutes(), now.getSeconds()]).join(':')}`;
}
