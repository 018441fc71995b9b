import * as api from '../../api/api.ts';
import { locations } from '../../frame/application/Locations.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { constants } from '../../frame/start/constants.ts';
import { b64toBlob } from '../../frame/utils/encodedNames.ts';
import { decodeAttachmentUrl, withMode } from './attachmentAddress.ts';
import { clickLink, Download } from './Download.ts';
import { mediaType } from './mediaType.ts';

/** A file as its owner lists it: a mail, the composer, an event. */
export interface OpenableAttachment {
  id?: string;
  url?: string;
  name?: string;
  /** `source` for a forwarded item, whose `url` is its source; a received file may claim that type, too. */
  contentType?: string;
  /** Base64, for a file that has no address. */
  contentBytes?: string;
}

/**
 * What a browser shows in a window; for anything else the window would stay empty. SVG and XML aren't among them: such a
 * document could run scripts in the client's own origin.
 */
const SHOWN_TYPES =
  /^(?:text\/(?:plain|html)|application\/(?:pdf|json)|image\/(?:png|jpe?g|gif|webp|bmp|avif)|(?:audio|video)\/[\w.-]+)$/;

/** Opens files of mails and events, or saves them. */
export const AttachmentDownload = {
  handleAttachment(attachment: OpenableAttachment, forceSave = false): void {
    const { contentBytes, id = '' } = attachment;
    const address = decodeAttachmentUrl(attachment.url ?? '');
    const type = mediaType(attachment.contentType);
    const isMail = type === 'message/rfc822' && /^tavrostorage:\/\//i.test(id);
    if (!forceSave && isMail) {
      locations.openPreview(id, true);
    } else if (!forceSave && type === 'source' && address.startsWith(constants.SOURCE_PATH)) {
      locations.openInNewWindow(address, 'mail-view-source', id);
    } else if (!address && contentBytes) {
      saveBytes(attachment, contentBytes);
    } else if (forceSave) {
      appInterface.downloadAttachment({ defaultFn: (_file) => save(address), args: [attachment] });
    } else {
      appInterface.previewAttachment({ defaultFn: (_file) => show(address, type), args: [attachment] });
    }
  },

  /** Saves several files of a mail as one archive, which the server makes. */
  async asArchive(ids: readonly string[]): Promise<void> {
    const answer = await api.attempt(api.Mails.exportAttachments({ attachmentIds: [...ids] }));
    if (!answer.ok) return; // the error has been shown
    const { url = '', name, length } = answer.result.fileDownload ?? {};
    appInterface.downloadAttachmentArchive({
      defaultFn: (archive) => Download.download(archive.url),
      args: [{ url, name, length }],
    });
  },
};

function save(address: string): void {
  if (address) Download.download(withMode(address, 'download'));
}

function show(address: string, type: string): void {
  if (!SHOWN_TYPES.test(type)) save(address);
  else if (address) {
    locations.openInNewWindow(withMode(address, 'view'), type === 'text/html' ? 'filterContent' : 'attachment');
  }
}

/** The link names the file, so the browser saves it and shows nothing that would run as a page of the client. */
function saveBytes({ contentType, name = '' }: OpenableAttachment, bytes: string): void {
  const file = b64toBlob(bytes, contentType);
  if (!file) return;
  const address = URL.createObjectURL(file);
  clickLink(address, name || 'file');
  setTimeout(() => URL.revokeObjectURL(address), 60_000); // the browser reads it some time after the click
}
