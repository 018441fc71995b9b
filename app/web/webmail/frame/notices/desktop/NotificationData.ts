export type NotificationCategory = 'mails' | 'im' | 'reminders' | 'test';

/** A notice as its maker describes it. All texts are plain. */
export interface NotificationData {
  category: NotificationCategory;
  title?: string;
  body?: string;
  /** What it is about; comes back in the callbacks. A later notice about the same takes its place. */
  id?: string | { readonly id: string };
  icon?: string;
  onClick?(id: NotificationData['id']): void;
  /** It has closed, by itself or by the user. */
  onClose?(id: NotificationData['id']): void;
  /** The browser has refused it at once. */
  onRefused?(): void;
  scope?: unknown;
  /** True by default. */
  hideAfterClick?: boolean;
  /** Given by `showNotification`: names this notice in the page. */
  _nid?: string;
}

/** Notices with the same tag replace each other. */
export function tagOf({ id, _nid = '' }: NotificationData): string {
  return typeof id === 'object' ? id.id : (id ?? _nid);
}
