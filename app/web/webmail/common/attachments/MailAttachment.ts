import type * as api from '../../api/api.ts';

/** A file of a mail. One that has just been attached may carry its content itself. */
export interface MailAttachment extends api.Attachment {
  fileName?: string;
  contentBytes?: string;
  /** In a mail that is being written: the server no longer has the file. */
  isLost?: boolean;
  /** The record of an attached mail. Its headers may load later. */
  mail?: { value(name: string): unknown };
}
