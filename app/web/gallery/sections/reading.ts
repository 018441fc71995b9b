/*
 * Shows four mails in the real reading view, and an attachment editor below them. The records hold
 * only what is special about each mail; show adds the common fields, passes the result through the
 * same conversion as incoming mail, makes a model of it and hands that to a view of its own. The
 * import of the English texts stands first, so that it is evaluated before the modules of the
 * views.
 */
import '../../webmail/locale/english.ts';
import type { Component } from '../../ui/Component.ts';
import { child, html } from '../../ui/render.ts';
import type * as api from '../../webmail/api/api.ts';
import { AttachmentsEditor } from '../../webmail/mail/composer/AttachmentsEditor.ts';
import { wholeMail } from '../../webmail/mail/data/incoming.ts';
import { MailModel } from '../../webmail/mail/data/MailModel.ts';
import { EmailPreview } from '../../webmail/mail/reading/EmailPreview.ts';

export const title = 'Reading a mail';
export const order = 15;

const nadia = { name: 'Nadia Ferrand', address: 'nadia.ferrand@example.org' };
/**
 * Every name is used twice among the recipients of the second mail, plain and with an office
 * address, so these six make twelve.
 */
const people = [
  'Per Lindqvist',
  'Ines Oyelaran-Castellanos',
  '佐藤 美咲',
  'Tomasz Wilk',
  'مريم الحسن',
  'Žaneta Nováková',
];
/**
 * The name doubles as the id, so two files in one list must not have the same name.
 */
const file = (name: string, contentType: string, size: number) => ({ id: name, name, contentType, size, url: '#' });
const FILES = [
  file('Minutes of the meeting with the board of the northern offices.docx', 'application/msword', 84_000),
  file('figures.xlsx', 'application/vnd.ms-excel', 1_240_000),
  file('offer.pdf', 'application/pdf', 96_400),
  file('harbour.tif', 'image/tiff', 5_000_000),
  file('everything.zip', 'application/zip', 12_000_000),
];
/**
 * Wraps HTML as the single displayable part of a mail. Without as const the content type would
 * widen to string and no longer fit the type of the API.
 */
const written = (content: string) => [{ contentType: 'ctTextHtml' as const, content }];

/**
 * The cases differ on purpose: attachments with a priority and a flag, a long list of recipients
 * with a separate sender and a signature, an encrypted mail without any part to show, and plain
 * text that asks for a receipt.
 */
const MAILS: api.Mail[] = [
  {
    subject: 'Offer for the new hall',
    displayableParts: written(
      '<p>Good morning,</p><p>the figures you asked for are attached. The floor is the same as in the old hall, only the doors are wider, so that the lorries can turn inside.</p><p>Nadia</p>',
    ),
    attachments: FILES,
    hasAttachment: true,
    priority: 'High',
    isFlagged: true,
    flagColor: 'Red',
  },
  {
    from: {
      name: 'Ines Oyelaran-Castellanos von der Weidenstrasse',
      address: 'ines@a-very-long-domain-name.example.org',
    },
    sender: nadia,
    to: people.flatMap((name) => [
      { name, address: 'a@example.org' },
      { name: `${name} (Office)`, address: 'b@example.org' },
    ]),
    subject: 'Vývoj a údržba společných prostor severních poboček: pozvánka na jednání a program na celý týden',
    displayableParts: written(
      '<p><img src="https://example.org/a.png" width="420" height="120" alt="Plán"></p><p>Dobrý den.</p>',
    ),
    signInfo: { isSigned: true, isValid: true },
    isReadOnly: true,
  },
  { subject: 'Salaries', encryptInfo: { isEncrypted: true }, displayableParts: [] },
  {
    subject: 'Please confirm',
    displayableParts: [{ contentType: 'ctTextPlain', content: 'Have you read this?\n\nhttps://example.org/plan' }],
    notificationTo: nadia,
    isMDNSent: false,
  },
];

export const show = () => {
  const views = MAILS.map((mail, at) => {
    const view = new EmailPreview();
    const date = '20260304T091200+0000';
    const to = [{ name: 'Mirela Okonkwo', address: 'mirela@example.org' }];
    // The record is spread last, so its fields win over the common ones. The second mail thus
    // keeps its own from and to, while the others come from nadia and go to one recipient. The
    // index in the id, read0 to read3, keeps the mails apart.
    const raw = { id: `read${at}`, from: nadia, to, receiveDate: date, isDraft: false, ...mail };
    view.setData(MailModel.from(wholeMail(raw)));
    return view;
  });
  // Gets the same file records as the first mail, so both ways of showing attachments can be
  // compared.
  const editor = new AttachmentsEditor();
  editor.addAttachments(FILES);
  // The fixed height gives each preview a frame to fill, however short or long its mail is.
  const sheet = (view: Component) =>
    html`<div style="display: grid; height: 500px; border: 1px solid var(--line)">${child(view)}</div>`;
  return html`
    <div class="gallery-panel" style="display: grid; grid-template-columns: repeat(auto-fit, minmax(min(100%, 480px), 1fr)); gap: 16px">
      ${views.map(sheet)}
    </div>
    <div class="gallery-panel"><div style="flex: 1">${child(editor)}</div></div>`;
};
