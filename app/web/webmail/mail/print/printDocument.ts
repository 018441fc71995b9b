import { shownFileName } from '../../common/attachments/fileEntry.ts';
import { removeCostlyParts } from '../../common/html/removeCostlyParts.ts';
import { shownText } from '../../frame/utils/texts.ts';
import { shrinkLetters } from '../../frame/utils/zoomedLetters.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { t_htmlEncode, tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import type { Email, MailFields } from '../data/mailFields.ts';
import { formatSubject, subjectDirection } from '../data/mailTexts.ts';
import { isDecrypted } from '../secure/decryption.ts';
import { encryptionNotice } from '../secure/EncryptedEmailBody.ts';
import rules from './print.css?inline';

/** What is printed of a mail; a host that prints by itself gets it too. `body` has passed the sanitizer. */
export interface PrintData extends Pick<MailFields, 'subject' | 'from' | 'to' | 'cc' | 'bcc' | 'body' | 'attachments'> {
  /** The mail's own style rules. */
  styleTag: string;
  printDate: Date | undefined;
}

const SKELETON =
  '<!DOCTYPE html PUBLIC "-//W3C//DTD XHTML 1.0 Transitional//EN" "http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd">' +
  '<html><head><meta http-equiv="x-dns-prefetch-control" content="off"><meta name="referrer" content="same-origin">' +
  '</head><body class="printPreview"></body></html>';

/** Letters of 10 points are hard to read when they are smaller. */
const SMALLEST_ZOOM = 0.7;
/** Pixels. Higher ones may not fit a landscape sheet. */
const HIGH_PICTURE = 500;

export function printDataOf(mail: MailModel): PrintData {
  const isSent = mail.isSentItems() || mail.isAttachment();
  return {
    subject: mail.get('subject'),
    from: mail.get('from'),
    to: mail.get('to'),
    cc: mail.get('cc'),
    bcc: mail.get('bcc'),
    body: mail.isEncrypted() && !isDecrypted(mail) ? reasonFor(mail) : mail.get('body'),
    attachments: mail.get('attachments'),
    styleTag: mail.get('css'),
    printDate: mail.get(isSent ? 'sendDate' : 'receiveDate') ?? undefined,
  };
}

/** Stands in place of an encrypted text that can't be read. */
function reasonFor(mail: MailModel): string {
  const { text, title } = encryptionNotice(mail);
  return `<p><b>${t_htmlEncode(title)}</b></p><p>${t_htmlEncode(text)}</p>`;
}

/**
 * Fills an empty document, and ends when it is ready to be printed. Only the mail's body is set as markup; names, subject
 * and style rules are text.
 */
export async function writePrintDocument(page: Document, data: PrintData): Promise<void> {
  page.open();
  page.write(SKELETON); // nothing else gives an empty window a document type
  page.close();
  const make = (tag: string, cls: string, ...content: (Node | string)[]) => {
    const element = page.createElement(tag);
    if (cls) element.className = cls;
    element.append(...content);
    return element;
  };
  const subject = formatSubject(data.subject);
  page.documentElement.lang = document.documentElement.lang;
  page.title = subject; // browsers propose it as the name of a PDF file
  const mailRules = make('style', '', data.styleTag);
  page.head.append(mailRules, make('style', '', rules));

  const lines = [
    [tr('From:', 'mail'), person(data.from)],
    [tr('To:', 'mail'), data.to.map(person).join(', ')],
    [tr('Cc:', 'mail'), data.cc.map(person).join(', ')],
    [tr('Bcc:', 'mail'), data.bcc.map(person).join(', ')],
  ].filter(([, value]) => value);
  lines.push([tr('Date:', 'mail'), formatDate(data.printDate, 'dateAndTime')]);
  const rows = lines.map(([label, value]) => make('tr', '', make('td', '', label), make('td', 'value', value)));

  const text = make('div', 'mcnt'); // the scope of the string sanitizer's rules
  text.innerHTML = data.body.replaceAll(' src="cid:', ' data-cid="'); // these pictures didn't come with the mail
  writeOutMissingPictures(text);
  const mailText = make('div', 'mailText', text);
  const mailBody = make('div', 'mailBody unchecked', mailText);
  const names = data.attachments.map((file) => make('li', '', make('bdi', '', shownFileName(file))));
  const heading = Object.assign(make('h1', 'mailSubject', subject), { dir: subjectDirection(subject) });
  page.body.append(heading, make('table', 'mailDetailed', ...rows), mailBody);
  if (names.length > 0) {
    page.body.append(
      make('div', 'mailAttachments', make('b', '', tr('Attachments:', 'mail')), make('ul', '', ...names)),
    );
  }
  await removeCostlyParts(mailText, [mailRules]);
  writeOutMissingPictures(text);
  fitToPage(mailText);
  mailBody.classList.remove('unchecked');
}

function writeOutMissingPictures(text: Element): void {
  for (const missing of text.querySelectorAll<HTMLImageElement>('img:not([src]), img[extsrc]'))
    missing.replaceWith(missing.alt);
}

/**
 * Shrinks a mail that was laid out wider than the paper. Where that would make its letters too small, the lines in its
 * tables wrap. The style sheet takes the values for the paper's orientation.
 */
function fitToPage(text: HTMLElement): void {
  for (const picture of text.querySelectorAll('img')) {
    // not all: the lines of newsletters are single pixels, drawn out
    picture.classList.toggle('highPicture', picture.offsetHeight > HIGH_PICTURE);
  }
  if (zoomFor(text).zoom < SMALLEST_ZOOM) text.classList.add('wrapsTables');
  const { body } = text.ownerDocument;
  for (const orientation of ['landscape', 'portrait']) {
    body.classList.toggle('landscape', orientation === 'landscape');
    const { letters, width, zoom } = zoomFor(text);
    text.style.setProperty(`--${orientation}-letters`, letters);
    text.style.setProperty(`--${orientation}-zoom`, String(zoom));
    text.style.setProperty(`--${orientation}-width`, width);
  }
}

function zoomFor(text: HTMLElement): { letters: string; zoom: number; width: string } {
  const room = text.clientWidth;
  const wanted = text.scrollWidth;
  let zoom = 1;
  let width = 'auto';
  let letters = 'none';
  // thin borders stay a pixel wide, so a table with many columns needs more than one turn
  for (let turn = 0; turn < 10 && text.scrollWidth * zoom > room; turn++) {
    zoom = (room - 1) / text.scrollWidth;
    // lines that grew as the letters shrink would never fit where a part is as wide as they are, and has a padding
    width = `${(100 * zoom * wanted) / room}%`;
    Object.assign(text.style, { zoom, width });
    letters = shrinkLetters(text);
  }
  Object.assign(text.style, { fontSizeAdjust: '', zoom: '', width: '' });
  return { letters, zoom, width };
}

function person({ address, name }: Email): string {
  const [shownName, shownAddress] = [shownText(name, 150), shownText(address, Number.POSITIVE_INFINITY)];
  return shownName && shownAddress
    ? `${shownName} \u200e<${shownAddress}>` // else digits at its beginning would go with a Hebrew name
    : shownName || shownAddress || tr('Unknown', 'mail');
}
