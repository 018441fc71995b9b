import { environment } from '../environment.ts';
import type { Timer } from '../timers.ts';

type Key = Pick<KeyboardEvent, 'altKey' | 'ctrlKey' | 'key' | 'metaKey' | 'view'>;

const PAUSE = 700; // milliseconds

/**
 * Finds the entry whose name the user types. After a pause a letter begins another word, and Backspace mends the last one.
 *
 *     if (typeAhead.takes(event, chosen)) mark(typeAhead.find(entries));
 */
export class TypeAhead<T> {
  /** What was chosen before the word. */
  before: T | undefined;
  readonly #pause: Timer;
  readonly #textOf: (entry: T) => string;
  #word = '';

  constructor(pause: Timer, textOf: (entry: T) => string) {
    this.#pause = pause;
    this.#textOf = textOf;
  }

  /** Whether a key belongs to the word. A blank and Backspace begin none. */
  takes({ altKey, ctrlKey, key, metaKey, view }: Key, chosen: T | undefined): boolean {
    if (/^(?:Alt|Caps|Control|Dead|Shift)/.test(key)) return false; // the letter is still to come
    if (!this.#pause.isPending && key !== 'Backspace') this.end();
    // the third sign of a key is typed with both keys together, on a Mac with Option alone
    const isCommand = metaKey || (environment.isMac ? ctrlKey : ctrlKey !== altKey);
    if (isCommand || !(this.#word ? /^(?:.|Backspace)$/ : /^\S$/).test(key)) {
      this.end();
      return false;
    }
    if (!this.#word) {
      this.before = chosen;
      view?.addEventListener('pointerdown', this.end, { capture: true, once: true });
    }
    this.#word = key === 'Backspace' ? this.#word.slice(0, -1) : this.#word + key;
    this.#pause.restart(PAUSE);
    return true;
  }

  /** Also at each press: a later Backspace mustn't change what was chosen by other means. */
  readonly end = (): void => {
    this.#word = '';
  };

  /** The entry that the word means; what was chosen before it when all its letters were taken back. */
  find(entries: readonly T[]): T | undefined {
    const word = plain(this.#word);
    const letters = word.trim();
    if (!letters) return this.before;
    // one letter, alone or repeated, steps on; a longer word may mean what was chosen
    const steps = new Set(letters).size === 1 ? letters.length : 0;
    const start = steps > 1 ? word.slice(0, 1 - steps) : word;
    const place = this.before ? entries.indexOf(this.before) : -1;
    const from = Math.max(place + (steps && 1), 0);
    const following = [...entries.slice(from), ...entries.slice(0, from)];
    const texts = following.map((entry) => `\n\n${plain(this.#textOf(entry))}\n`);
    // one's own Inbox goes before a colleague's, and a whole name before a longer one
    const ranks = [`\n\n${word}\n`, `\n${word}\n`, `\n${start}`, start, letters];
    if (!steps) ranks.splice(2, 0, `\n\n${word}`);
    for (const part of steps === 1 ? ranks.slice(2, 4) : ranks) {
      const hits = following.filter((_, place) => texts[place].includes(part));
      if (hits.length > 0) return hits[steps && (steps - 1) % hits.length];
    }
    return undefined;
  }
}

/**
 * Without case and accents, with a blank before each word, and with the name at the end of a path on a line of its own.
 * Only in upper case all forms of a letter are the same.
 */
function plain(text: string): string {
  // other scripts have marks that make another letter, and so has the Russian Й
  const letters = text
    .toUpperCase()
    .normalize('NFD')
    .replace(/(?<!И)[\u0300-\u036f]/g, '');
  const words = letters.replace(/[\s_]*([\p{L}\p{M}\p{N}]+)/gu, ' $1');
  return words.replace(/.*\//, '$&\n').trimEnd();
}
