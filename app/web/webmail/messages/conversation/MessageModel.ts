import type * as api from '../../api/api.ts';
import { getCurrentDate } from '../../frame/start/clock.ts';
import { parseDate } from '../../locale/parseDate.ts';

export type MessageStatus = 'sent' | 'sending' | 'failed';

/** One message of a conversation. */
export interface MessageModel {
  /** Infinite until the server has given one, so that unsent messages are last. */
  messageId: number;
  readonly text: string;
  /** The sender's id in the roster. */
  readonly from: string;
  time: Date;
  status: MessageStatus;
  /** It failed without an answer: the server may have it. */
  isUncertain?: boolean;
  /** The message shown above this one; kept by the store. */
  previous?: MessageModel;
}

export function readMessage({ from = '', messageId, text = '', time }: api.Message): MessageModel {
  return { messageId: Number(messageId), text, from: from.toLowerCase(), time: readTime(time), status: 'sent' };
}

export function readTime(time: string | undefined): Date {
  return parseDate(time, 'isoSeconds') ?? getCurrentDate();
}
