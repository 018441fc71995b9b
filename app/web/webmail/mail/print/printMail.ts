import { appInterface } from '../../frame/start/AppInterface.ts';
import { MailModel } from '../data/MailModel.ts';
import { startSanitizer } from '../data/sanitizer.ts';
import { type PrintData, printDataOf, writePrintDocument } from './printDocument.ts';

/** Loads a mail and prints it in the window; false after a failure, which the user has been shown. */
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
  await writePrintDocument(target.document, data);
  if (!target.closed) target.print();
}
