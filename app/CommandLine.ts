/*
 * Collects mail requests and passes them to the main window once its client has reported both that
 * it is initialized and that it can compose. `processCommandLine` and `processMailtoUrl` fill two
 * queues, and `#processQueues` runs after each request and each readiness signal. Logout or the
 * end of the page takes the readiness back, but the queues stay. MAPI files are read when their
 * queue is emptied, and the attachments they name become the paths that a page may open or remove.
 */
import { readFileSync, rmSync } from 'node:fs';
import type { AppWindow } from './AppWindow.ts';
import type { ComposeRecord } from './channels.ts';
import { MapiTempFiles, removeAttachmentCopy } from './MapiTempFiles.ts';
import type { Services } from './Services.ts';
import { parseMailto, parseMapiMail } from './utils/composeRecords.ts';

/**
 * Holds paths, not contents, so the files must still exist when the client becomes ready.
 */
interface MapiRecord {
  textFile?: string;
  headersFile?: string;
}

/** The mail links among a start's arguments. */
export const mailLinksIn = (argv: readonly string[]): string[] => argv.filter((one) => /^mailto:/i.test(one));

/** The arguments for the log: options by their names, the rest by their kind. */
export const describeArguments = (argv: readonly string[]): string[] =>
  argv
    .slice(1)
    .map((one) => /^--?[\w-]{1,40}(?==|$)/.exec(one)?.[0] ?? (/mailto:/i.test(one) ? '<mail link>' : '<text>'));

/** Turns mail links and MAPI hand-overs into compose requests, and keeps them until the client can take them. */
export class CommandLine {
  readonly #services: Services;
  readonly #appWindow: AppWindow;
  readonly #addresses: string[] = [];
  readonly #mapiMails: MapiRecord[] = [];
  /** The only files that a page may ask for. */
  readonly #announcedCopies = new Set<string>();
  #isInitialized = false;
  #isComposeReady = false;
  /**
   * Set when a request arrives before the client is initialized. The first mail composed
   * afterwards uses it up.
   */
  #isColdStart = false;

  /** `handOver` gives the address from which a page can fetch a local file. */
  constructor(services: Services, appWindow: AppWindow, handOver: (file: string) => string) {
    const { ipc, logger } = services;
    this.#services = services;
    this.#appWindow = appWindow;
    ipc.receiveInMain('webInitialized', () => {
      logger.log('processCommandLine initialized');
      this.#isInitialized = true;
      this.#processQueues();
    });
    ipc.receiveInMain('messageSendingReady', () => {
      this.#isComposeReady = true;
      this.#processQueues();
    });
    ipc.receiveInMain('webLogout', () => {
      logger.log('processCommandLine uninitialized');
      // Logout also forgets the cold start. The end of a page doesn't, so a request waiting
      // through a reload keeps its mark.
      this.#isInitialized = this.#isComposeReady = this.#isColdStart = false;
    });
    // a request that went to a page in the middle of a reload would be lost
    appWindow.on('pageEnded', () => (this.#isInitialized = this.#isComposeReady = false));

    // Both conditions are checked at the time of asking: a mail must have named the path, and it
    // must pass as an attachment copy. Otherwise the page gets undefined.
    ipc.answerInMain('openAttachmentCopy', (_sender, path) =>
      this.#announcedCopies.has(path) && MapiTempFiles.isAttachmentCopy(path) ? handOver(path) : undefined,
    );
    ipc.receiveInMain('removeAttachmentCopy', (_sender, path) => {
      // `delete` is true just for a path still in the set, so a repeated request or an unannounced
      // path removes nothing.
      if (this.#announcedCopies.delete(path)) removeAttachmentCopy(path);
    });
  }

  isInitialized(): boolean {
    return this.#isInitialized;
  }

  /** Whether the first argument was a command. */
  processCommandLine(argv: readonly string[] = this.#services.platform.argv): boolean {
    const { logger } = this.#services;
    const [, command, ...rest] = argv;
    // The described form is logged because the raw arguments may hold recipients and subjects.
    const described = describeArguments(argv);
    logger.log(`processCommandLine.process with commandline "${described.join(' ')}"`);
    if (command === '-mailto') this.#takeAddresses([rest.find((one) => /mailto:/i.test(one)) ?? '']);
    else if (command === '--mapi') this.#takeMapiMail(rest);
    else {
      // A start without arguments, or the first start after a Squirrel installation, is normal and
      // isn't logged as unknown, but it still returns false.
      if (command !== undefined && command !== '--squirrel-firstrun') {
        logger.log(`CommandLine.processCommandLine: called with unknown command "${described[0]}"`);
      }
      return false;
    }
    return true;
  }

  processMailtoUrl(addresses: string | readonly string[]): void {
    this.#services.logger.log('CommandLine.processMailtoUrl');
    this.#takeAddresses([addresses].flat());
  }

  /** Removes the attachment copies that no composer has taken. */
  clearTmpFiles(): void {
    for (const path of this.#announcedCopies) removeAttachmentCopy(path);
    this.#announcedCopies.clear();
  }

  #takeAddresses(addresses: readonly string[]): void {
    this.#isColdStart ||= !this.#isInitialized;
    // Duplicates are dropped only while the first is waiting. Once it has been sent, the same link
    // is accepted again.
    for (const address of addresses) if (!this.#addresses.includes(address)) this.#addresses.push(address);
    this.#processQueues();
  }

  #takeMapiMail(args: readonly string[]): void {
    // The last of several equal options wins. For `--text=C:\a.txt` the slice leaves `C:\a.txt`.
    const find = (option: string) => args.findLast((one) => one.startsWith(option))?.slice(option.length);
    const [textFile, headersFile] = [find('--text='), find('--attach=')];
    if (textFile || headersFile) this.#mapiMails.push({ textFile, headersFile });
    // The record is pushed first because this call works off the queues at once. With files, the
    // empty list adds no address but still marks a cold start; without files, the one entry leads
    // to a new empty mail.
    this.#takeAddresses(textFile || headersFile ? [] : ['']);
  }

  #processQueues(): void {
    const { logger } = this.#services;
    if (!this.#isInitialized || !this.#isComposeReady) {
      logger.log(
        `CommandLine._processQueueDeferred: waiting, initialized=${this.#isInitialized} messageSendingReady=${this.#isComposeReady}`,
      );
      return;
    }
    // `splice(0)` empties the queue before anything is sent, so no request goes out twice. Waiting
    // addresses go ahead of waiting MAPI mails, whichever came first.
    for (const address of this.#addresses.splice(0)) this.#compose('parseMailto', parseMailto(address));
    for (const { headersFile, textFile } of this.#mapiMails.splice(0)) {
      const mail = parseMapiMail(
        this.#takeFile(textFile, 'text'),
        this.#takeFile(headersFile, 'subject and attachments'),
      );
      // The mail carries encoded paths, but pages ask with plain ones, so the set holds the
      // decoded form. It is filled before the mail is sent, so the page can ask for the copies as
      // soon as it has the mail.
      for (const path of mail?.attachments ?? []) this.#announcedCopies.add(decodeURIComponent(path));
      this.#compose('parseMapiMail', mail);
    }
  }

  #compose(source: string, mail: ComposeRecord | undefined): void {
    const { logger } = this.#services;
    // An empty mail leaves the cold-start mark in place for the next mail that has content.
    if (!mail) {
      logger.log(`CommandLine.${source} found no valid parameters, creating empty mail`);
      this.#appWindow.sendEvent('newItem', 'mail');
      return;
    }
    if (this.#isColdStart) this.#appWindow.sendEvent('cmdLineCompose', true);
    this.#isColdStart = false;
    logger.log(`CommandLine.${source} calls composeMail`);
    this.#appWindow.sendEvent('composeMail', mail);
  }

  /** Reads a file of the MAPI component and deletes it; any other file is left alone. */
  #takeFile(path: string | undefined, content: string): string {
    const { logger } = this.#services;
    if (!path) return '';
    const named = JSON.stringify(path);
    // The path comes from the program's arguments, so this check has to precede both reading and
    // deleting.
    if (!MapiTempFiles.isMailFile(path)) {
      logger.log(`CommandLine.isMapiFile: file ${named} ignored, it is not a temp file of MapiDll`);
      return '';
    }
    let text: string;
    try {
      text = readFileSync(path, 'utf8');
    } catch (error) {
      logger.log(`CommandLine.parseMapiMail: file with ${content} not found at ${named} with error:${error}`);
      return '';
    }
    // The text is already read, so a failed deletion is just logged and the mail still gets its
    // content.
    try {
      rmSync(path);
    } catch (error) {
      logger.log(`CommandLine.removeMapiFile: file ${named} not deleted with error:${error}`);
    }
    return text;
  }
}
