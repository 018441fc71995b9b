import type * as api from '../../../api/api.ts';
import type { Fields } from '../../../frame/data/fields.ts';
import type { MailAddressModel } from '../../../frame/data/MailAddressModel.ts';
import { Model } from '../../../frame/data/Model.ts';
import { getCurrentDate } from '../../../frame/start/clock.ts';
import { parseDate } from '../../../locale/parseDate.ts';

export interface StatusFields {
  /** The address in small letters. */
  id: string;
  displayName: string;
  /** Empty while it isn't known. */
  status: api.Status | '';
  photoUrl: string;
  unreadCount: number;
  /** Once true, it stays so until the window closes. */
  isRecent: boolean;
  email: string;
  icon?: string;
  muted?: boolean;
  conversation?: api.Conversation;
  /** Typed for this person and not sent yet. */
  notSentMessage: string;
}

const RECENT_DAYS = 7;

/** A user of the server, with presence and conversation. */
export class StatusModel extends Model<StatusFields> {
  static override readonly fields: Fields<StatusFields> = {
    id: {},
    displayName: { defaultValue: '', toDisplay: true },
    status: { defaultValue: '' },
    photoUrl: { defaultValue: '' },
    unreadCount: { defaultValue: 0 },
    isRecent: { defaultValue: false },
    email: { defaultValue: '' },
    icon: {},
    muted: {},
    conversation: {},
    notSentMessage: { defaultValue: '' },
  };

  static fromPrincipal({ displayName, mailAddress = '' }: api.Principal): StatusModel {
    return StatusModel.from({
      id: mailAddress.toLowerCase(),
      displayName: displayName || mailAddress,
      email: mailAddress,
    });
  }

  /** Whether the conversation has unread messages, or was active in the last seven days. */
  isRecent(): boolean {
    if (!this.getConversation()) return false;
    const border = getCurrentDate();
    border.setDate(border.getDate() - RECENT_DAYS);
    border.setMilliseconds(0);
    const lastActivity = this.getLastActivity();
    return (lastActivity !== undefined && lastActivity >= border) || this.get('unreadCount') > 0;
  }

  getLastActivity(): Date | undefined {
    return parseDate(this.getConversation()?.lastActivity, 'isoSeconds');
  }

  /** Always the same object: what the server pushes is merged into it. */
  getConversation(): api.Conversation | undefined {
    return this.get('conversation');
  }

  setAllRead(): void {
    const conversation = this.getConversation();
    if (conversation) conversation.receivedUnreadCount = 0;
    this.set('unreadCount', 0);
  }

  /** Takes name and photo from the address book. Without a contact there, the server's name is used again. */
  updateFromMailAddressRecord(record: MailAddressModel | undefined): void {
    const { displayName } = this.raw as Partial<StatusFields>; // what the record was made of
    this.set({ displayName: record?.get('displayName') || displayName, photoUrl: record?.get('photoUrl') ?? '' });
  }
}
