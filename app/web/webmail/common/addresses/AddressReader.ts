import { isValidDomain, isValidMailbox } from './validity.ts';

export interface ParsedAddress {
  /** Well formed, with a mailbox and a domain. */
  valid: boolean;
  /** The text as written, to show an invalid entry. */
  source: string;
  name?: string;
  /** The part before the at sign; without a domain, all that was read. */
  mailbox?: string;
  domain?: string;
}

interface Phrase {
  text: string;
  /** The character that ended it, already passed; empty at the end of the text. */
  stop: string;
  /** Whether it holds blanks, comments or quotes, which a mailbox must not. */
  isLoose: boolean;
}

interface Domain {
  text: string;
  stop: string;
  /** What stood in parentheses beside it. */
  comment: string;
}

const SEPARATORS = ',;';
const DOMAIN_CHARACTER = /[^\0-\x20()<>@,;:"\\]/;
const ROUTE_CHARACTER = /[-a-z\d[\],@.]/i;

/** Reads one address list from its beginning to its end; each character is passed once. */
export class AddressReader {
  readonly #entries: ParsedAddress[] = [];
  #at = 0;
  /** Where the source of the entry begins that is being read. */
  #start = 0;
  /** The end of the white space that was looked at last. */
  #gapEnd = 0;
  readonly #text: string;

  constructor(text: string) {
    this.#text = text;
  }

  read(): ParsedAddress[] {
    let isGroup = false;
    while (this.#at < this.#text.length) {
      const phrase = this.#phrase(isGroup ? ',@<;' : ',@<:');
      switch (phrase.stop) {
        case '@':
          this.#bareAddress(phrase);
          break;
        case '<':
          this.#entries.push(this.#angleAddress(phrase.text));
          break;
        default:
          if (phrase.text !== '') this.#entries.push(this.#entry('', phrase.text, '', false));
          this.#start = this.#at;
          if (phrase.stop === ':') isGroup = true;
          if (phrase.stop === ';') isGroup = false;
      }
    }
    return this.#entries;
  }

  /** The at sign is passed. What follows may still turn out to be the name of an address in angle brackets. */
  #bareAddress(mailbox: Phrase): void {
    const isBad = mailbox.isLoose || this.#text[this.#at] === ' ';
    const domain = this.#domain();
    if (domain.stop === '@') {
      while (this.#at < this.#text.length && !SEPARATORS.includes(this.#text[this.#at++]));
      this.#entries.push(this.#entry(domain.comment, mailbox.text, domain.text, false));
    } else {
      const entry = this.#entry(domain.comment, mailbox.text, domain.text, !isBad);
      if (domain.stop === '<') {
        const name = domain.text === '' ? mailbox.text : `${mailbox.text}@${domain.text}`;
        this.#entries.push(this.#angleAddress(name, entry));
        return;
      }
      this.#entries.push(entry);
    }
    this.#start = this.#at;
  }

  /** The opening bracket has been read. An invalid address is replaced by a valid one before it. */
  #angleAddress(name: string, before?: ParsedAddress): ParsedAddress {
    let mailbox = this.#phrase('@>');
    const { isLoose } = mailbox;
    if (mailbox.stop === '@' && mailbox.text === '') {
      // a route of servers comes first: "<@a,@b:ann@c>"
      this.#at--;
      const stop = this.#route();
      if (stop !== ':') {
        const entry = this.#finished(name, '', '', false, before);
        if (stop !== '>') this.#skipPast('>');
        return entry;
      }
      mailbox = this.#phrase('@>');
    }
    if (mailbox.stop !== '@') return this.#finished(name, mailbox.text, '', false, before);

    const domain = this.#domain();
    const isClosed = this.#closingBracket(domain.stop);
    while (this.#at < this.#text.length && SEPARATORS.includes(this.#text[this.#at])) this.#at++;
    return this.#finished(name, mailbox.text, domain.text, isClosed && !isLoose, before);
  }

  #finished(
    name: string,
    mailbox: string,
    domain: string,
    isGood: boolean,
    before: ParsedAddress | undefined,
  ): ParsedAddress {
    // after a list's double separators the name would begin with one
    const entry = this.#entry(name.replace(/^[,; ]+/, ''), mailbox, domain, isGood);
    this.#start = this.#at;
    return !entry.valid && before?.valid ? { ...before, source: entry.source } : entry;
  }

  /** Passes all up to the bracket; answers whether that was nothing but blanks. A missing bracket is forgiven. */
  #closingBracket(stop: string): boolean {
    let isClean = true;
    let current = stop;
    while (current !== '>' && this.#at < this.#text.length) {
      if (current !== ' ') isClean = false;
      if (SEPARATORS.includes(current)) break;
      if (current === '\\') this.#at++;
      current = this.#text[this.#at++] ?? '';
    }
    return isClean;
  }

  #entry(name: string, mailbox: string, domain: string, isGood: boolean): ParsedAddress {
    const entry: ParsedAddress = {
      valid: isGood && mailbox !== '' && domain !== '' && isValidDomain(domain) && isValidMailbox(mailbox),
      source: trimmed(this.#text, this.#start, this.#at),
    };
    if (name !== '') entry.name = name;
    if (mailbox !== '') entry.mailbox = mailbox;
    if (domain !== '') entry.domain = domain;
    return entry;
  }

  #phrase(stops: string): Phrase {
    let text = '';
    let isLoose = false;
    this.#skipBlanks();
    while (this.#at < this.#text.length) {
      const character = this.#text[this.#at];
      if (character === '"') {
        this.#at++;
        text += this.#enclosed('"');
        isLoose = true;
      } else if (character === ' ' || character === '(') {
        this.#skipBlanks();
        text += ' ';
        isLoose = true;
      } else {
        this.#at++;
        if (stops.includes(character)) return { text: withoutLast(text, ' '), stop: character, isLoose };
        text += character;
      }
    }
    return { text: withoutLast(text, ' '), stop: '', isLoose };
  }

  #domain(): Domain {
    let text = '';
    let comment = '';
    this.#skipBlanks();
    while (this.#at < this.#text.length) {
      const character = this.#text[this.#at++];
      if (DOMAIN_CHARACTER.test(character)) text += character;
      else if (character === '(') comment += this.#enclosed(')');
      else if (character !== ' ') return { text: withoutLast(text, '.'), stop: character, comment };
      else if (!/[<(]/.test(this.#afterGap())) return { text, stop: character, comment };
    }
    return { text: withoutLast(text, '.'), stop: '', comment };
  }

  /** The next character that is no white space. */
  #afterGap(): string {
    if (this.#gapEnd < this.#at) {
      this.#gapEnd = this.#at;
      while (this.#gapEnd < this.#text.length && /\s/.test(this.#text[this.#gapEnd])) this.#gapEnd++;
    }
    return this.#text[this.#gapEnd] ?? '';
  }

  /** Returns the character after the route, which is passed. */
  #route(): string {
    for (;;) {
      this.#skipBlanks();
      const character = this.#text[this.#at++] ?? '';
      if (character === '' || !ROUTE_CHARACTER.test(character)) return character;
    }
  }

  #skipBlanks(): void {
    for (;;) {
      if (this.#text[this.#at] === '(') {
        this.#at++;
        this.#enclosed(')');
      } else if (this.#text[this.#at] === ' ') this.#at++;
      else return;
    }
  }

  /** The content of a quoted text or of a comment, whose first sign is passed; comments may hold others. */
  #enclosed(end: '"' | ')'): string {
    let content = '';
    let depth = 1;
    while (this.#at < this.#text.length) {
      let character = this.#text[this.#at++];
      if (character === '\\') character = this.#text[this.#at++] ?? '';
      else if (character === end && --depth === 0) break;
      else if (character === '(' && end === ')') depth++;
      content += character;
    }
    return content;
  }

  #skipPast(character: string): void {
    const found = this.#text.indexOf(character, this.#at);
    this.#at = found < 0 ? this.#text.length : found + 1;
  }
}

function withoutLast(text: string, character: string): string {
  return text.endsWith(character) ? text.slice(0, -1) : text;
}

function trimmed(text: string, from: number, to: number): string {
  let start = from;
  let end = Math.min(to, text.length);
  while (start < end && ',; '.includes(text[start])) start++;
  while (end > start && ',; '.includes(text[end - 1])) end--;
  return text.slice(start, end);
}
