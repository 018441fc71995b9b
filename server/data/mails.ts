import type { Account } from '../world/account.ts';
import type { Folder } from '../world/folder.ts';
import type { MailContent } from '../world/mail.ts';
import { Random } from '../world/random.ts';
import type { World } from '../world/world.ts';
import { colleague, PEOPLE } from './people.ts';

const SUBJECTS = [
  'Harbour Library: minutes of the site meeting',
  'Lunch on Thursday?',
  'Plans for the reading terrace',
  'Timber samples have arrived',
];
const TEXTS = [
  'The samples lie on the long table. The darker one will turn silver within a year, which may suit the quay.',
  'Shall we meet at noon by the stairs? Karin has found a place with good soup.',
];

export function fillFolder(folder: Folder, account: Account | undefined, world: World): void {
  if (folder.type !== 'FMail') return;
  const random = new Random(folder.id);
  const count = folder.subType === 'FSubInbox' ? 412 : folder.segment === 'log' ? 6000 : 12;
  const me = colleague(account?.login ?? 'anna.berg');
  for (let index = count; index > 0; index--) {
    const sentAt = world.clock.now() - index * 3_600_000 * 40;
    const from = colleague(random.pick(PEOPLE).login);
    folder.addMail(
      {
        from,
        to: [me],
        subject: random.pick(SUBJECTS),
        sentAt,
        messageId: `<${folder.segment}.${index}@north.example>`,
        parts: [{ contentType: 'ctTextHtml', content: `<p>${random.pick(TEXTS)}</p>` }],
        isSeen: index > 31,
      },
      1,
    );
  }
}

export function kindNamed(_kind: string, _account: Account, _world: World): MailContent | undefined {
  return undefined;
}
