/*
 * Writes a mail as MIME text: its headers, then a body whose own `Content-Type` line continues the
 * same header block. Several texts are wrapped as alternatives of one another, and files put a
 * mixed wrapper around that. The written parts end in a line break, on which the joining relies.
 * Recipients in `bcc` get no header.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { BodyPart, MailContent, StoredFile } from '../world/mail.ts';

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
const DAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
const LINE = 76;

/** A mail in the form in which it travels, which is also what "show source" shows. */
export function writeMessage(mail: MailContent): Uint8Array {
  // Headers without a value come out as false or empty and have to be filtered out: an empty line
  // here would end the header block too early.
  const head = [
    `Date: ${writeDate(mail.sentAt)}`,
    header('From', people([mail.from])),
    mail.sender && header('Sender', people([mail.sender])),
    header('To', people(mail.to)),
    header('Cc', people(mail.cc)),
    header('Reply-To', people(mail.replyTo)),
    mail.notificationTo && header('Disposition-Notification-To', people([mail.notificationTo])),
    header('Subject', word(mail.subject)),
    header('Message-ID', mail.messageId),
    mail.inReplyTo && header('In-Reply-To', mail.inReplyTo),
    mail.priority !== 'Normal' && `X-Priority: ${mail.priority === 'High' ? 1 : 5}`,
    'MIME-Version: 1.0',
  ].filter(Boolean);
  // There is a single line break before the body, since the body starts with headers of its own
  // and brings the blank line that ends them.
  return Buffer.from(`${head.join('\r\n')}\r\n${writeBody(mail)}`);
}

function writeBody({ parts, files, messageId }: MailContent): string {
  const texts = parts.filter((part) => !part.converted).map(writeText);
  // Both boundaries come from the same message ID; the prefixes `t-` and `m-` keep the inner one
  // from ending the outer one.
  const body = texts.length === 1 ? texts[0] : join('alternative', `t-${boundary(messageId)}`, texts);
  return files.length === 0 ? body : join('mixed', `m-${boundary(messageId)}`, [body, ...files.map(writeFile)]);
}

function writeText({ contentType, content }: BodyPart): string {
  const type = contentType === 'ctTextHtml' ? 'text/html' : 'text/plain';
  return `Content-Type: ${type}; charset=utf-8\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\n${quote(content)}\r\n`;
}

function writeFile({ name, contentType, contentId, content, mail }: StoredFile): string {
  const file = `filename*=${encodeParameter(name)}`;
  // The ID may come with or without its angle brackets; they are stripped first so that they
  // aren't doubled.
  const id = contentId ? `Content-ID: <${contentId.replace(/^<|>$/g, '')}>\r\n` : '';
  const head = `Content-Type: ${contentType}\r\nContent-Disposition: ${contentId ? 'inline' : 'attachment'}; ${file}\r\n${id}`;
  if (mail) return `${head}\r\n${Buffer.from(content).toString('utf8')}\r\n`; // a whole message isn't encoded again
  // An empty file has no match, hence the fallback to no lines.
  const lines =
    Buffer.from(content)
      .toString('base64')
      .match(new RegExp(`.{1,${LINE}}`, 'g')) ?? [];
  return `${head}Content-Transfer-Encoding: base64\r\n\r\n${lines.join('\r\n')}\r\n`;
}

function join(kind: string, mark: string, parts: readonly string[]): string {
  // No line break is added after a part, so each must bring its own: a boundary counts only at the
  // start of a line.
  const inner = parts.map((part) => `--${mark}\r\n${part}`).join('');
  return `Content-Type: multipart/${kind}; boundary="${mark}"\r\n\r\n${inner}--${mark}--\r\n`;
}

/** Texts with ASCII letters stay readable; everything else is written by its bytes. */
function quote(text: string): string {
  return text
    .split(/\r?\n/)
    .map((line) => {
      // It works on bytes, not letters: `é` becomes `=C3=A9`.
      const bytes = [...Buffer.from(line)];
      const pieces = bytes.map((byte, index) => {
        // 61 is `=`, which begins an escape and so must be escaped itself.
        const isPlain = byte >= 33 && byte <= 126 && byte !== 61;
        // A blank at the end of a line is written as `=20`, because blanks there may be lost on
        // the way.
        const isBlank = byte === 32 && index < bytes.length - 1;
        return isPlain || isBlank ? String.fromCharCode(byte) : `=${byte.toString(16).toUpperCase().padStart(2, '0')}`;
      });
      let length = 0;
      return pieces
        .map((piece) => {
          length += piece.length;
          // A line takes up to 75 characters, which leaves the 76th for the `=` of a soft break.
          // Pieces move to the next line whole, so an escape such as `=C3` is never cut.
          if (length < LINE) return piece;
          length = piece.length;
          return `=\r\n${piece}`;
        })
        .join('');
    })
    .join('\r\n');
}

/** An encoded word for anything that isn't plain; line breaks can't end a header and begin another one. */
function word(text: string): string {
  // Plain text that holds `=?` is encoded too, or a reader could take it for an encoded word.
  if (/^[\x20-\x7e]*$/.test(text) && !text.includes('=?')) return text;
  const words: string[] = [];
  let piece = '';
  for (const char of text.replace(/[\r\n]+/g, ' ')) {
    // 42 bytes make 56 characters of base64, and with the 12 around them a word has 68, below the
    // limit of 75. Cutting between characters lets each word be decoded by itself.
    if (Buffer.byteLength(piece + char) > 42) {
      words.push(piece);
      piece = '';
    }
    piece += char;
  }
  return [...words, piece].map((part) => `=?UTF-8?B?${Buffer.from(part).toString('base64')}?=`).join('\r\n ');
}

function people(list: readonly ApiRecord<'Email'>[]): string {
  return list
    .map(({ name = '', address = '' }) => {
      // Simple names stay bare. Other ASCII names are quoted, as the comma in `Berg, Anna` would
      // otherwise begin another address; the rest become encoded words.
      const shown = /^[\w .-]*$/.test(name) ? name : /^[\x20-\x7e]*$/.test(name) ? JSON.stringify(name) : word(name);
      return name ? `${shown} <${oneLine(address)}>` : oneLine(address);
    })
    .join(',\r\n ');
}

/** The value of a header's parameter that may hold any letters. An apostrophe would end a part of it. */
export function encodeParameter(text: string): string {
  // `encodeURIComponent` leaves these characters alone, so they are escaped here: `it's.txt` gives
  // `UTF-8''it%27s.txt`.
  return `UTF-8''${encodeURIComponent(text).replace(/['()*]/g, (char) => `%${char.charCodeAt(0).toString(16)}`)}`;
}

const header = (name: string, value: string) => (value ? `${name}: ${value}` : '');
const oneLine = (text: string) => text.replace(/[\r\n]+/g, ' ');
/**
 * With its prefix a boundary has at most 42 characters, within the 70 that MIME allows.
 */
const boundary = (id: string) => id.replace(/\W/g, '').slice(0, 40);

function writeDate(time: number): string {
  const date = new Date(time);
  const day = `${DAYS[date.getUTCDay()]}, ${date.getUTCDate()} ${MONTHS[date.getUTCMonth()]} ${date.getUTCFullYear()}`;
  return `${day} ${date.toISOString().slice(11, 19)} +0000`;
}
