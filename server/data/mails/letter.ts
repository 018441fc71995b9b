import type { ApiRecord } from '../../../app/web/webmail/api/catalogue/shape.ts';
import type { BodyPart, MailContent, MailMarks, StoredFile } from '../../world/mail.ts';
import { toWall } from '../../world/zone.ts';

export type Email = ApiRecord<'Email'>;

/** What a letter is written with: its recipients, its time, and the addresses of pictures. */
export interface Desk {
  me: Email;
  /** The second of the user's own addresses. */
  alsoMe: Email;
  sentAt: number;
  zone: string;
  /** When a letter of the plan was written, for answers that quote it. */
  timeOf: (daysAgo: number, minute: number) => number;
  /** Address of the pictures that mails call from elsewhere, without a slash at its end. */
  pictures: string;
}

export interface Letter extends Partial<Omit<MailContent, 'from' | 'files' | 'sentAt'>>, Partial<MailMarks> {
  from: Email;
  subject: string;
  /** Paragraphs as a colleague types them; they become HTML. */
  text?: string;
  /** The finished parts of the body, for letters about its form; `text` is then ignored. */
  parts?: BodyPart[];
  files?: Omit<StoredFile, 'part'>[];
}

export type Writer = (desk: Desk) => Letter;

export const html = (content: string): BodyPart => ({ contentType: 'ctTextHtml', content });
export const plain = (content: string): BodyPart => ({ contentType: 'ctTextPlain', content });

export function escapeText(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;').replaceAll('"', '&quot;');
}

/** An empty line separates paragraphs; a line that begins with "> " is part of a quote. */
export function typed(text: string): string {
  const paragraphs = text
    .trim()
    .split(/\n\s*\n/)
    .map((paragraph) => `<p>${escapeText(paragraph.trim()).replace(/\s*\n\s*/g, '<br>')}</p>`);
  return `<!DOCTYPE html><html><head><meta charset="utf-8"></head><body>${paragraphs.join('\n')}</body></html>`;
}

export function file(name: string, contentType: string, content: Uint8Array | string, contentId = '') {
  return { name, contentType, contentId, content: typeof content === 'string' ? Buffer.from(content) : content };
}

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const MONTHS = [
  ...['January', 'February', 'March', 'April', 'May', 'June'],
  ...['July', 'August', 'September', 'October', 'November', 'December'],
];

/** The day so many days after the letter, in words that are true whenever the server starts. */
export function day(desk: Desk, after: number) {
  const date = new Date(toWall(desk.sentAt, desk.zone) + after * 86_400_000);
  return {
    weekday: WEEKDAYS[date.getUTCDay()],
    /** 1 is Monday. */
    ofWeek: date.getUTCDay(),
    date: `${date.getUTCDate()} ${MONTHS[date.getUTCMonth()]}`,
    month: MONTHS[date.getUTCMonth()],
    year: date.getUTCFullYear(),
    /** `20260304` */
    digits: date.toISOString().slice(0, 10).replaceAll('-', ''),
  };
}
