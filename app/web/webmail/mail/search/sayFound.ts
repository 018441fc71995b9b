import { statusNotifier } from '../../frame/notices/status/StatusNotifier.ts';
import { tr } from '../../locale/translate.ts';
import { countText } from '../list/MailListDrag.ts';

/** Who doesn't see the list hears how many mails it has now. */
export function sayFound(count: number): void {
  statusNotifier.say(count === 0 ? tr('No messages', 'mail') : countText(count));
}
