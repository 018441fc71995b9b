/*
 * Puts a real list and store into the page, with a fake server behind them, so that tests can open
 * a folder, click in rows and read them. The constructor replaces the page's timers and the shared
 * connection, and `end` puts both back, so each instance needs its `end` before the next is made.
 * Timeouts run only when `pass` advances the clock.
 */
import { vi } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import '../../styles/client.css';
import { Folder, type FolderValues } from '../../common/folders/data/Folder.ts';
import { MailStore } from '../data/MailStore.ts';
import { mailWrites } from '../data/MailWrites.ts';
import { SimpleMailList } from './SimpleMailList.ts';

/** The mail list in the page, over a server that holds these mails. */
export class TestList {
  /**
   * The handlers read `mails` and `total` at each request, so a test can change them between two
   * loads.
   */
  readonly server = new FakeServer()
    .on('Mails.get', () => ({ list: this.mails, totalItems: this.total ?? this.mails.length }))
    .on('Mails.set', () => ({ errors: [], result: [] }))
    .on('Session.setSettings', () => ({}));
  /**
   * Set it above the number of mails to let the server report more than it sends.
   */
  total: number | undefined;
  readonly store: MailStore;
  readonly list: SimpleMailList;
  /**
   * Read before the constructor's body replaces the connection, for `end` to restore.
   */
  readonly #http = api.connection.http;

  constructor(
    look: 'newer' | 'older',
    public mails: api.Mail[] = [],
  ) {
    // Comes before store and list are made, so that their timeouts are fake from the start.
    // Promises and animation frames stay real.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    setEnvironment({ look });
    document.documentElement.dataset.look = look;
    api.connection.http = this.server;
    this.store = new MailStore();
    this.list = new SimpleMailList(this.store);
    this.list.el.style.height = '600px';
    this.list.mount(document.body);
  }

  async open(values: FolderValues = {}): Promise<void> {
    // Listens before the folder is set, so a load that ends quickly isn't missed.
    const loaded = new Promise((done) => this.store.on('load', done, { once: true }));
    this.list.setFolder(new Folder({ id: 'inbox', name: 'Inbox', ...values }));
    await loaded;
    await this.pass(1);
  }

  /** Advances the clock, and runs what is due. */
  async pass(milliseconds: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(milliseconds);
  }

  row(place = 0): HTMLElement {
    return found(this.list.getView().getNodes()[place]);
  }

  text(cls: string, place = 0): string | undefined {
    return this.row(place).querySelector(`.${cls}`)?.textContent?.trim();
  }

  /** Presses one element of a row and releases another, or the same. */
  click(selector: string, { button = 0, place = 0, released = selector, times = 1 } = {}): void {
    for (let detail = 1; detail <= times; detail++) {
      // Looks the element up anew for each event, since a handler may have rendered the row again.
      const raise = (type: string, at: string) =>
        found(this.row(place).querySelector(at)).dispatchEvent(
          new MouseEvent(type, { bubbles: true, button, cancelable: true, detail }),
        );
      raise('mousedown', selector);
      raise('mouseup', released);
      // As in a browser, a click needs the main button, pressed and released on the same element.
      if (selector === released && button === 0) raise('click', selector);
      if (detail === 2) raise('dblclick', selector);
    }
  }

  end(): void {
    // Comes first, while the fake server still answers, so that waiting changes don't reach the
    // connection restored below.
    mailWrites.enforceSend();
    this.list.destroy();
    this.store.destroy();
    api.connection.http = this.#http;
    vi.useRealTimers();
  }
}

export function found<T>(thing: T | undefined | null): T {
  if (!thing) throw new Error('That is not there.');
  return thing;
}
