/*
 * Mounts a `Mail` screen with a `FakeServer` behind the connection, and checks which panels take
 * up room and how the mailbox figures read. Each test gets a new screen and a new server; the
 * connection's own `http` is taken once at load and put back afterwards.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setEnvironment } from '../../ui/environment.ts';
import * as api from '../api/api.ts';
import { FakeServer } from '../api/calls/FakeServer.ts';
import '../styles/client.css';
import { MailModel } from './data/MailModel.ts';
import { getMailStore } from './data/startMailData.ts';
import { Mail } from './Mail.ts';

const { http } = api.connection;
let mail: Mail;
beforeEach(() => {
  setEnvironment({ look: 'newer' });
  document.documentElement.dataset.look = 'newer';
  api.connection.http = new FakeServer();
  mail = new Mail();
  mail.el.style.height = '600px';
  mail.mount(document.body);
});
afterEach(() => {
  mail.destroy();
  api.connection.http = http;
});

test('a narrow window shows the list or the mail that was clicked there, a wide one both', () => {
  const letter = MailModel.from({ id: 'narrow', subject: 'Soup', isSeen: false });
  getMailStore().loadRecords([letter]);
  // `offsetWidth` is 0 for what isn't laid out, so the style sheet's effect is tested here and not
  // just a flag.
  const shown = () =>
    [mail.listPanel, mail.previewCt].filter(({ el }) => el.offsetWidth > 0).map((part) => part.itemId);
  const click = (selector: string) => {
    const target = mail.el.querySelector(`.listRow ${selector}`);
    for (const type of ['mousedown', 'mouseup', 'click'])
      target?.dispatchEvent(new MouseEvent(type, { bubbles: true }));
  };
  click('.subject');
  expect(shown()).toEqual(['mailList', 'mailPreviewCt']);

  mail.setNarrow(true);
  expect(shown()).toEqual(['mailPreviewCt']);
  mail.showList();
  // A click on the flag changes the flag alone: the list stays, and the mail isn't marked as read.
  click('.mailFlag');
  expect([shown(), letter.isFlagged(), letter.isSeen()]).toEqual([['mailList'], true, false]);
  click('.subject');
  expect([shown(), letter.isSeen()]).toEqual([['mailPreviewCt'], true]);
  mail.showList();
  expect(shown()).toEqual(['mailList']);
  mail.setNarrow(false);
  expect(shown()).toEqual(['mailList', 'mailPreviewCt']);
});

test('the quota shows when it is known', () => {
  const box = mail.mailboxStats;
  expect(box?.el.textContent?.trim()).toBe('');
  // 1536 is 1.5 times 1024 and reads as 2kB; a limit of 0 reads as Unlimited.
  box?.setData({ spaceLimit: 0, spaceUsed: 1536, messagesLimit: 1000, messagesUsed: 250 });
  box?.update();
  const texts = [...(box?.el.querySelectorAll('span:not(.icon)') ?? [])].map((one) => one.textContent);
  expect(texts).toEqual(['Storage', '2kB of Unlimited', 'Item count', '250 out of 1000']);
});
