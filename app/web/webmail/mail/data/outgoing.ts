import type * as api from '../../api/api.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import type { Plain } from '../../frame/data/mapping.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import type { MailModel } from './MailModel.ts';
import { type MailFields, mailFields } from './mailFields.ts';
import { restorePictures } from './shownBody.ts';

/** A mail as the server takes it: its text is one HTML document, which names the pictures in it by their content ids. */
export function outgoingMail(mail: MailModel): api.Mail {
  const names = Object.keys(mailFields) as (keyof MailFields)[]; // the table has exactly these
  const { id, body, inlineAttachments, ...item }: Plain = Object.fromEntries(
    names.filter((name) => mailFields[name].persist !== false).map((name) => [name, mail.get(name)]),
  );
  const { content, pictures } = documentOf(mail);
  const files = [...mail.get('attachments'), ...pictures];
  const folderId = mail.get('folderId');
  return {
    ...item,
    folderId: folderId && (getFolders().folderIdByName(folderId) ?? folderId),
    displayableParts: [{ contentType: 'ctTextHtml', content }],
    attachments: files.map(({ id, name, contentId }) => ({ id, name, contentId })),
  };
}

function documentOf(mail: MailModel): { content: string; pictures: api.Attachment[] } {
  let body = restorePictures(mail.get('body'));
  let css = mail.get('css');
  // inline pictures that the user has removed from the body are not sent
  const pictures = mail.get('inlineAttachments').filter(({ contentId = '', url }) => {
    if (!url) return false;
    const counter = { count: 0 };
    body = replaceUrl(body, url, contentId, counter, true);
    css = css && replaceUrl(css, url, contentId, counter, false);
    return counter.count > 0;
  });
  return { content: formatForSend(body, css), pictures };
}

function formatForSend(body: string, css: string): string {
  const style = css && `<style type=text/css><!--\n${css}\n--></style>`;
  return `<html><head>${style}</head><body>${body}</body></html>`;
}

/** The characters around an address: the quotes of attributes and of style rules, also of rules inside attributes. */
const BRACKETS = [
  ['"', '"'],
  ["'", "'"],
  ['(', ')'],
  ['&quot;', '&quot;'],
];

/** Puts the content id in the place of a picture's address. In markup an address has its "&" written as an entity. */
function replaceUrl(
  value: string,
  url: string,
  contentId: string,
  replaceCounter: { count: number },
  useAmpEntity: boolean,
): string {
  const replace = (text: string, address: string, id: string, counter: { count: number }, isMarkup: boolean) => {
    const written = isMarkup ? address.replaceAll('&', '&amp;') : address;
    return BRACKETS.reduce((result, [open, close]) => {
      const pieces = result.split(open + written + close);
      counter.count += pieces.length - 1;
      return pieces.join(`${open}cid:${id}${close}`);
    }, text);
  };
  // the desktop shell shows inline pictures under addresses of its own
  return appInterface.replaceInlineImagesUrl({
    defaultFn: replace,
    args: [value, url, contentId, replaceCounter, useAmpEntity],
  });
}
