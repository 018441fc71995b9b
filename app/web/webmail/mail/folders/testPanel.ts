/*
 * Puts a working folder panel into the page for tests, with a fake server behind it and a clock
 * that stands still until the test moves it. A test begins with start, acts as a user would
 * through DOM events (menu, type, press, answer), lets time go by with pass, and then reads names,
 * selected, sent or message. The constructor changes things that outlive the object, namely the
 * timers, the connection and the page, so each start needs an end.
 */
import { vi } from 'vitest';
import { setEnvironment } from '../../../ui/environment.ts';
import type { ListRecord } from '../../../ui/lists/ListData.ts';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { msg } from '../../frame/application/Msg.ts';
import '../../styles/client.css';
import { FolderStore } from '../../common/folders/data/FolderStore.ts';
import { folder } from '../../common/folders/data/fakeFolders.ts';
import { GlobalFolderStore } from '../../common/folders/data/GlobalFolderStore.ts';
import { FolderPanel } from './FolderPanel.ts';

/** What the server holds in these tests; the names are also the ids. */
export const OWN = () => [
  folder('root', 0),
  folder('Inbox', 1, { subType: 'FSubInbox', messageUnread: 3, checked: true }),
  folder('In Inbox', 2),
  folder('Trash', 1, { subType: 'FSubDeletedItems' }),
  folder('Gone', 2),
  folder('Long gone', 3),
  folder('Apples', 1),
  folder('Pears', 1),
];

/** The panel in the page, with a server whose answers the test sets. */
export class TestPanel {
  /**
   * The answer reads `own` at the time of the call, so a test can replace the list and load again.
   */
  readonly server = new FakeServer()
    .on('Folders.get', () => ({ list: this.own }))
    .on('Folders.getPublic', () => ({ list: [] }))
    .on('Folders.getSubscribed', () => ({ list: [] }))
    .on('Folders.set', () => ({}));
  own = OWN();
  readonly folders;
  readonly panel: FolderPanel;
  /**
   * Field initialisers run before the constructor's body, so this still gets the connection that
   * was there before the fake one; end puts it back.
   */
  readonly #http = api.connection.http;
  readonly #page = document.body.appendChild(document.createElement('main'));

  constructor(look: 'newer' | 'older' = 'older') {
    // Only these two are faked: promises, dates and animation frames go on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    setEnvironment({ look });
    document.documentElement.dataset.look = look;
    api.connection.http = this.server;
    this.folders = new GlobalFolderStore(api, { quietTime: 10 });
    this.panel = new FolderPanel(new FolderStore(this.folders));
    this.panel.el.style.height = '500px';
    this.panel.mount(this.#page);
  }

  static async start(look?: 'newer' | 'older'): Promise<TestPanel> {
    const test = new TestPanel(look);
    // The clock stands still here, so a load that waited for a timeout would never finish.
    await test.folders.load();
    await Promise.all([test.panel.naming.load(), test.panel.menuCode.load()]);
    // Runs the timeouts that are due at once, so that the test begins with a settled panel.
    await test.pass(0);
    return test;
  }

  /** Advances the clock, and runs what is due. */
  async pass(milliseconds: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(milliseconds);
  }

  /** From now on the server refuses these calls. */
  refuse(method: 'Folders.create' | 'Folders.set' | 'Folders.moveByType' | 'Mails.get', code = 1234): void {
    this.server.on(method, () => {
      throw Object.assign(new Error('Taken.'), { code });
    });
  }

  end(): void {
    while (msg().isVisible()) msg().hide();
    this.panel.destroy();
    this.#page.remove();
    this.folders.destroy();
    api.connection.http = this.#http;
    vi.useRealTimers();
  }

  /** The shown names from top to bottom. */
  get names(): string[] {
    return this.panel
      .getView()
      .getNodes()
      .map((row) => row.querySelector('.folderName')?.textContent ?? '');
  }

  get selected(): string[] {
    return this.panel.getSelection().map(({ name }) => name);
  }

  /** The calls that change something, with their parameters. */
  get sent(): [method: string, params: unknown][] {
    // The pattern matches beginnings: it drops Folders.get, Folders.getPublic and
    // Folders.getSubscribed as well as whatever starts with "Changes".
    return this.server.requests
      .filter(({ method }) => !/^(Folders.get|Changes)/.test(method))
      .map(({ call, method }) => [method, call.params]);
  }

  row(name: string): HTMLElement {
    // An unknown name has the index -1, which gives no row, and so found throws. Of rows with the
    // same name the topmost is taken.
    return found(this.panel.getView().getNodes()[this.names.indexOf(name)], name);
  }

  node(name: string) {
    return found(
      this.panel.store.find((node) => node.name === name),
      name,
    );
  }

  menu(name: string, item?: string): string[] {
    this.row(name).dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true, button: 2 }));
    const items = [...document.querySelectorAll<HTMLElement>('.wmmenu:not([hidden]) .menuItem:not([hidden])')];
    // The texts are read before the click, so the result is the menu as it was offered, even if
    // the click closes it.
    const texts = items.map((one) => one.textContent?.trim() ?? '');
    if (item) found(items[texts.indexOf(item)], item).click();
    return texts;
  }

  /** The text fields in sight: that of a name in its row, or those of a dialog. */
  get input(): HTMLInputElement {
    const inputs = document.querySelectorAll<HTMLInputElement>('.floating:not([hidden]) input');
    return found(inputs[0], 'a field');
  }

  get isNaming(): boolean {
    return document.querySelector('.editor:not([hidden])') !== null;
  }

  type(text: string, key?: string): void {
    // Setting the value from code raises no event, hence the one that is sent after it.
    this.input.value = text;
    this.input.dispatchEvent(new InputEvent('input', { bubbles: true }));
    if (key) this.press(key);
  }

  /**
   * The default is looked up at each call, and throws when no field is in sight.
   */
  press(key: string, on: Element = this.input): void {
    on.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  }

  /** The text of the open message box. */
  get message(): string {
    return document.querySelector('.messageBox:not([hidden]) .msgText')?.textContent?.trim() ?? '';
  }

  answer(button: string): void {
    const buttons = [...document.querySelectorAll<HTMLElement>('.floating:not([hidden]) .webmailButton:not([hidden])')];
    const wanted = buttons.find((one) => one.textContent?.trim() === button);
    found(wanted, button).querySelector<HTMLElement>('button')?.click();
  }
}

/**
 * The ids follow the position: mails('Inbox', 'Trash') gives m0 in Inbox and m1 in Trash.
 */
export const mails = (...folderIds: string[]): ListRecord[] =>
  folderIds.map((folderId, place) => ({ id: `m${place}`, folderId }));

/**
 * Turns a missing element into an error with its name, where a test would otherwise fail later on
 * something undefined.
 */
function found<T>(thing: T | undefined | null, name: string): T {
  if (!thing) throw new Error(`There is no "${name}".`);
  return thing;
}
