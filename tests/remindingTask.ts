import { folderId } from './mailbox.ts';

/** A task for `Tasks.create`, in Anna's folder "Home", whose reminder has been due for a minute. */
export function remindingTask(summary: string) {
  const date = new Date(Date.now() - 60_000).toISOString().replace(/[-:]|\.\d+Z/g, '');
  const reminder = { isSet: true, type: 'ReminderAbsolute', date: `${date}+0000` };
  return { folderId: folderId('home-tasks'), summary, reminder };
}
