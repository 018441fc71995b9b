/*
 * Builds the columns of the mail grid for its two layouts, together with the markup of their
 * cells. A column ties a field of the mail to a function that turns the whole mail into markup,
 * and both layouts draw on the same small functions and on the marks of `mailRow.ts`. Header texts
 * are translated when the columns are built, whereas cells read the mail, and the look of the
 * page, each time they are rendered.
 */
import { environment } from '../../../../ui/environment.ts';
import type { ColumnConfig } from '../../../../ui/lists/Column.ts';
import { html, type Markup } from '../../../../ui/render.ts';
import { formatSize } from '../../../frame/utils/sizes.ts';
import { formatDate } from '../../../locale/formatDate.ts';
import { tr } from '../../../locale/translate.ts';
import type { MailModel } from '../../data/MailModel.ts';
import type { ListField } from '../../data/MailProxy.ts';
import type { MailDateField } from '../../data/mailOrder.ts';
import { formatColorClass, formatSubject, subjectDirection } from '../../data/mailTexts.ts';
import {
  answerOf,
  attachment,
  bead,
  correspondent,
  flag,
  priority,
  type RowFields,
  removeItem,
  spokenMarks,
} from '../mailRow.ts';

/**
 * Narrows the field to a `ListField`, so the compiler refuses a column on anything else.
 */
interface MailColumn extends ColumnConfig<MailModel> {
  dataIndex: ListField;
}
export type AddressField = RowFields['correspondent'];

/** One line for each mail, under headers. */
export function inlineColumns(): MailColumn[] {
  // `MailList` relies on two things here. It finds the date column by the id `dateColumn` and
  // switches its field with the folder, for which `dataIndexMap` holds a header each. And it never
  // hides columns with `hideable: false`: status, subject and flag.
  return [
    iconColumn('priority', priorityMark, {
      menuText: tr('Priority', 'mail'),
      headerCls: 'priorityHeader',
      headerTooltip: tr('Sort by priority', 'mail'),
    }),
    iconColumn('isSeen', state, {
      hideable: false,
      headerCls: 'stateHeader',
      headerTooltip: tr('Sort by status', 'mail'),
    }),
    addressColumn('from', tr('From', 'mail')),
    addressColumn('to', tr('To', 'mail')),
    textColumn('subject', (mail) => subject(mail.get('subject')), {
      itemId: 'subjectColumn',
      text: tr('Subject', 'mail'),
      flex: 3,
      minWidth: 150,
      hideable: false,
      headerTooltip: tr('Sort by subject', 'mail'),
    }),
    textColumn('receiveDate', (mail) => date(mail, 'niceDateTime'), {
      itemId: 'dateColumn',
      dataIndexMap: {
        receiveDate: {
          headerText: tr('Received', 'mail', { t_comment: 'heading of a column: when the mail has come' }),
        },
        sendDate: { headerText: tr('Sent', 'common', { t_comment: 'heading of a column: when the mail was sent' }) },
        modifiedDate: {
          headerText: tr('Modified', 'mail', { t_comment: 'heading of a column: when the draft was changed' }),
        },
      },
      flex: 2,
      minWidth: 164, // holds "12/25/2026 12:48 PM" in the bold type of an unread mail
      align: 'end',
      isDefaultDesc: true,
      headerTooltip: tr('Sort by date', 'mail'),
    }),
    iconColumn('hasAttachment', attachment, {
      menuText: tr('Attachment', 'mail'),
      headerCls: 'attachmentHeader',
      headerTooltip: tr('Sort by attachment', 'mail'),
    }),
    textColumn('size', size, {
      text: tr('Size', 'mail'),
      flex: 1,
      minWidth: 70,
      align: 'end',
      isDefaultDesc: true,
      headerTooltip: tr('Sort by size', 'mail'),
    }),
    iconColumn('isFlagged', flagMark, {
      menuText: tr('Flag', 'common', { t_comment: 'a noun: the coloured mark of a mail' }),
      hideable: false,
      headerCls: 'flagHeader',
      headerTooltip: tr('Sort by flag', 'mail'),
    }),
  ];
}

/** Two lines for each mail, without headers. */
export function compactColumns(shownAddress: () => AddressField): MailColumn[] {
  // Only two columns: the narrow one for status and removal, and one that holds everything else in
  // two rows.
  return [
    {
      dataIndex: 'isSeen',
      width: 24,
      minWidth: 24,
      align: 'center',
      cls: 'options',
      renderer: (_, mail) => html`${state(mail)}<div class="second"></div>${removeItem()}`,
    },
    {
      itemId: 'templateColumnRight',
      dataIndex: 'subject',
      flex: 1,
      // `shownAddress` is called at every rendering, so the list can change from senders to
      // recipients with a mere refresh and without new columns.
      renderer: (_, mail) => html`<div class="row">
          <div class="from" dir="auto">${correspondent(mail, { correspondent: shownAddress() })}</div>
          ${flagMark(mail)}${date(mail, 'niceDate')}
        </div>
        <div class="row">
          ${subject(formatSubject(mail.get('subject')))}${priorityMark(mail)}${attachment(mail)}${size(mail)}
        </div>`,
    },
  ];
}

type Cell = (mail: MailModel) => Markup;

/**
 * `config` is spread last and can replace any default, which `iconColumn` needs to put its own
 * `cls` in place of 'onlyText'.
 */
function textColumn(dataIndex: ListField, cell: Cell, config: Partial<MailColumn>): MailColumn {
  return { dataIndex, cls: 'onlyText', renderer: (_, mail) => cell(mail), ...config };
}

function iconColumn(dataIndex: ListField, cell: Cell, config: Partial<MailColumn>): MailColumn {
  // Defaults for all icon columns; a column's own `config` still wins over them.
  const icon = { cls: 'onlyIconColumn', align: 'center', resizable: false, isDefaultDesc: true } as const;
  return textColumn(dataIndex, cell, { ...icon, ...config });
}

/**
 * The field name serves three times: as the data field, as the class of the cell, and in the item
 * id, where 'from' gives `fromColumn`.
 */
function addressColumn(field: AddressField, text: string): MailColumn {
  const cell: Cell = (mail) =>
    html`<div class=${field} dir="auto">${correspondent(mail, { correspondent: field })}</div>`;
  const headerTooltip = tr('Sort by name', 'mail');
  return textColumn(field, cell, { itemId: `${field}Column`, text, flex: 3, minWidth: 125, headerTooltip });
}

/** The status column is never hidden, so it carries what is read aloud of all icons. */
function state(mail: MailModel): Markup {
  return html`${spokenMarks(mail)}${bead(mail, answerOf(mail))}`;
}

function subject(text: string): Markup {
  // The direction follows the text itself, not the language of the page. The title holds the full
  // subject for when the column is too narrow.
  return html`<div class="subject" dir=${subjectDirection(text)} title=${text}>${text}</div>`;
}

/** By the mail, not by the folder: a search finds sent mails and drafts among received ones. */
function dateFieldOf(mail: MailModel): MailDateField {
  // Being sent is tested first, so a mail that counted as both sent and a draft would show
  // `sendDate`.
  if (mail.isSentItems()) return 'sendDate';
  return mail.isDraft() ? 'modifiedDate' : 'receiveDate';
}

function date(mail: MailModel, format: 'niceDate' | 'niceDateTime'): Markup {
  // The field is chosen for each mail, so a draft in a list of received mails shows when it was
  // changed, whatever the header says. The title has date and time even where the cell shows the
  // short form.
  const value = mail.get(dateFieldOf(mail));
  return html`<div class="date" title=${formatDate(value, 'dateAndTime')}>${formatDate(value, format)}</div>`;
}

function size(mail: MailModel): Markup {
  return html`<div class="mailSize">${formatSize(mail.get('size'))}</div>`;
}

function flagMark(mail: MailModel): Markup {
  return flag(mail, colorCls(mail, 'flagColor'));
}

function priorityMark(mail: MailModel): Markup {
  return priority(mail, colorCls(mail, 'exclamationColor'));
}

/** Only the newer look has marks in several colours. */
function colorCls(mail: MailModel, field: 'flagColor' | 'exclamationColor'): string {
  // In the older look the class is empty even when the mail has a colour stored, so a flag kept as
  // 'Blue' gets no colour class there.
  return environment.look === 'newer' ? formatColorClass(mail.get(field)) : '';
}
