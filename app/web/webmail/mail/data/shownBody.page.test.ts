/*
 * Follows the body of a received mail: raw parts come from a fake server, become sanitized HTML at
 * first access, and go on into sent mails, replies, drafts and other windows. Models, stores and
 * writes are the real ones; only the HTTP connection is replaced. The sanitizer and that
 * connection have to be set before a body is loaded and read. The tests share both, so a changed
 * setting or clock is put back within its test.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { getDraftData, getReplyData } from './composeData.ts';
import { MailModel } from './MailModel.ts';
import { MailStore } from './MailStore.ts';
import { mailHooks } from './mailHooks.ts';
import { outgoingMail } from './outgoing.ts';
import { startSanitizer } from './sanitizer.ts';
import { startMails } from './startMailData.ts';

startSanitizer();
Object.assign(api.hooks, mailHooks);

const HTML = '<p>Hi</p><img src="https://far.example/a.png"><img src="cid:pic">';
/**
 * The first is an inline picture, as `<pic>` matches `cid:pic` in the HTML; the second has no
 * content id and stays a file. The "&" in the picture's address matters on sending, because markup
 * writes it as an entity.
 */
const files = () => [
  { id: 'p', name: 'pic.png', contentId: '<pic>', contentType: 'image/png', url: '/pic?a=1&b=2' },
  { id: 'f', name: 'plan.pdf', contentType: 'application/pdf', url: '/plan' },
];
const whole = (more: api.Mail = {}): api.Mail => ({
  id: 'm1',
  isSeen: true,
  displayableParts: [{ contentType: 'ctTextHtml', content: HTML }],
  attachments: files(),
  ...more,
});

const server = new FakeServer();
beforeAll(() => {
  api.connection.http = server;
  startMails();
});

async function load(mail: MailModel, answer: api.Mail): Promise<void> {
  server.on('Mails.getById', () => ({ result: [structuredClone(answer)] }));
  await mail.load();
}

/**
 * Reads the attribute, not the property: a picture that is held back gives null, and a relative
 * address stays as written.
 */
const pictures = (mail: MailModel) => {
  const box = document.createElement('div');
  box.innerHTML = mail.get('displayBody')?.html ?? '';
  return Array.from(box.querySelectorAll('img'), (img) => img.getAttribute('src'));
};

describe('the text of a mail', () => {
  test('is made when somebody looks, and its own pictures are no files', async () => {
    const mail = MailModel.byId('m1');
    expect([mail.get('body'), mail.get('attachments')]).toEqual(['', []]);
    await load(mail, whole());
    expect(mail.get('attachments').map(({ name }) => name)).toEqual(['plan.pdf']);
    expect(mail.get('inlineAttachments').map(({ contentId }) => contentId)).toEqual(['pic']);
    expect([pictures(mail), mail.areImagesSuppressed()]).toEqual([[null, '/pic?a=1&b=2'], true]);
  });

  test('shows pictures from elsewhere when the user wants them; only that is sent', async () => {
    vi.useFakeTimers();
    const mail = MailModel.byId('m1');
    await load(mail, whole());
    const accepted = mail.enableExternalImages();
    expect([pictures(mail)[0], mail.areImagesSuppressed()]).toEqual(['https://far.example/a.png', false]);
    // The new body is already there without an answer; 500 ms of fake time are enough for the
    // write to go out.
    await vi.advanceTimersByTimeAsync(500);
    vi.useRealTimers();
    expect(server.last.call.params).toEqual({ mails: [{ id: 'm1', showExternal: true }] });
    server.last.answer({ result: [] });
    expect(await accepted).toBe(true);
  });

  // Either reason is enough to hold pictures back: in the second row the junk mark overrules a
  // setting that allows them.
  test.each([
    [true, false, false],
    [true, true, true],
    [false, false, true],
  ])('with the setting %j and the junk mark %j holds back: %j', async (setting, isJunk, isHeld) => {
    settings.set('webmail.mailImgAllowRemote', setting);
    const mail = MailModel.byId('m1');
    await load(mail, whole({ isJunk }));
    // `wholeMail` noted the setting during the load, so putting it back doesn't alter a body that
    // is made later.
    settings.set('webmail.mailImgAllowRemote', false);
    expect(mail.areImagesSuppressed()).toBe(isHeld);
  });

  test('stays whole while lists bring short previews, and is made once', async () => {
    const mails = new MailStore();
    const mail = MailModel.byId('m1');
    mails.add(mail);
    await load(mail, whole());
    const shown = mail.get('displayBody');
    const told = vi.fn();
    mails.on('update', told);
    // An equal answer must not count as a change, or stores would be told to update for nothing.
    await load(mail, whole());
    expect(told).not.toHaveBeenCalled();
    // Cut off as in a list answer. The preview loses the style and has its entity decoded, while
    // the full body must survive.
    const content = '<style>p{}</style><p>Hi &amp; by';
    const listed: api.Mail = { id: 'm1', displayableParts: [{ contentType: 'ctTextHtml', content }] };
    server.on('Mails.get', () => ({ list: [listed], totalItems: 1 }));
    await mails.load();
    expect([mails.getAt(0), mail.get('preview'), mail.get('displayBody')]).toEqual([mail, 'Hi & by', shown]);
    // `listedMail` empties the preview of an encrypted mail unless the setting allows decrypted
    // text.
    listed.encryptInfo = { isEncrypted: true, result: 'DecryptSuccesful' };
    await mails.load();
    expect([mail.get('preview'), mail.isEncrypted()]).toEqual(['', false]); // only a whole read says more than the list
    mails.destroy();
  });

  test('goes on to others with all its pictures', async () => {
    const mail = MailModel.byId('m1');
    await load(mail, whole());
    const { attachments, displayableParts } = outgoingMail(mail) as api.Mail;
    // Sending reverses what was done for display: the far picture gets its address back, and the
    // inline one its content id.
    expect(displayableParts?.[0]?.content).toMatch(/src="https:\/\/far\.example\/a\.png".*src="cid:pic"/);
    // Files come first, then the inline pictures still found in the body.
    expect(attachments?.map(({ id }) => id)).toEqual(['f', 'p']);
  });

  test('reaches other windows as it came', async () => {
    const mail = MailModel.byId('m1');
    await load(mail, whole({ subject: 'Plan', sendDate: '20260304T100000+0000' }));
    // `rawMail` hands over the parts as received, so `readMail` leads to a freshly sanitized body,
    // with the far picture held back again.
    const raw = structuredClone(api.hooks.rawMail(mail));
    const other = api.hooks.readMail(raw) as MailModel;
    expect([other.get('subject'), other.get('sendDate')?.getHours(), pictures(other)]).toEqual([
      'Plan',
      10,
      [null, '/pic?a=1&b=2'],
    ]);
  });

  test('keeps the styles of a quoted mail, and is as it was however often the draft is opened', async () => {
    const quoted = MailModel.byId('m1');
    const content = `<style>.note, del {color:red} body {margin:0}</style><table class="note" id="a"><tr><td><del>Old</del>
      <a href="#a">Up</a> <a href="mailto:b@x.org">Bob</a></table>`;
    await load(quoted, { id: 'm1', displayableParts: [{ contentType: 'ctTextHtml', content }] });
    const { body } = getReplyData(quoted);
    const written: { body?: string; css?: string }[] = [{ body, css: quoted.get('css') }];
    const draft = MailModel.byId('m2');
    // Each round sends the last text as a new mail and opens the result as a draft, so `written`
    // ends with four entries: the reply and three drafts.
    for (let opened = 0; opened < 3; opened++) {
      const { displayableParts } = outgoingMail(new MailModel(written.at(-1))) as api.Mail;
      await load(draft, { id: 'm2', displayableParts });
      const data = getDraftData(draft);
      written.push({ body: data.body, css: data.css });
    }
    expect(written[0].css).toContain('.email-body .mcntnote');
    expect(written[1].css).toBe(written[0].css);
    // The first round may still change the reply's body, but the second and third must reproduce
    // it exactly, or a draft would alter with each opening.
    expect(written.slice(2)).toEqual([written[1], written[1]]);
    expect(written[1].body).toMatch(/<blockquote class="mcnt mori"[^>]*><div class="email-body quirks/);
  });

  test('binds the rules of a stranger who passes them off as those of a draft', async () => {
    const mail = MailModel.byId('m1');
    // Wrapped just as `formatForSend` does it, with selectors that already begin with
    // `.email-body`. Only the first rule stays inside the body; "+" and "~" would reach its
    // siblings, and bare `p` or `*` the whole page.
    const style = '.email-body p {top:0} .email-body + p, p, .email-body ~ * {left:0} * {right:0}';
    const content = `<html><head><style type=text/css><!--\n${style}\n--></style></head><body><p>a</p></body></html>`;
    await load(mail, { id: 'm1', displayableParts: [{ contentType: 'ctTextHtml', content }] });
    expect(getDraftData(mail).css).toBe('.email-body p {top:0;}');
  });
});
