import { appInterface } from '../../frame/start/AppInterface.ts';
import { MailModel } from '../data/MailModel.ts';
import { startSanitizer } from '../data/sanitizer.ts';
import { fitToPage, type PrintData, printDataOf, writePrintDocument } from './printDocument.ts';

/** The printout doesn't wait longer for pictures. */
const PICTURES_TIMEOUT = 5000;

/** Loads a mail and hands it to the window; false when it can't be loaded, of which the user has been told. */
export async function printMail(itemId: string, opened: Window): Promise<boolean> {
  startSanitizer();
  const mail = MailModel.byId(itemId);
  if (!(await mail.load()).successful) return false;
  appInterface.openMailPrintWindow({
    defaultFn: (target: Window, data: PrintData) => void print(target, data),
    args: [opened, printDataOf(mail)],
  });
  return true;
}

/** The user may close the window at any time. */
export async function print(target: Window, data: PrintData): Promise<void> {
  if (target.closed) return;
  const page = target.document;
  writePrintDocument(page, data);
  await Promise.race([
    Promise.all(Array.from(page.images, whenLoaded)),
    new Promise((late) => setTimeout(late, PICTURES_TIMEOUT)),
  ]);
  if (target.closed) return;
  fitToPage(page);
  target.print();
}

function whenLoaded(picture: HTMLImageElement): Promise<unknown> | undefined {
  if (picture.complete) return undefined;
  picture.loading = 'eager';
  return new Promise((done) => {
    picture.addEventListener('load', done);
    picture.addEventListener('error', done);
  });
}
