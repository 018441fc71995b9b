/*
 * Puts mails into a user's mailbox on command and answers their ids. Each round takes its content
 * from a named kind or, through `toContent`, from a mail in the API's form; `deliver` then stores
 * it and the world is woken, so mails arrive one by one rather than as a batch.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { deliver } from '../api/mailWrite.ts';
import { kindNamed } from '../data/mails.ts';
import type { Services } from '../http/services.ts';
import { idOf } from '../world/item.ts';
import type { MailContent } from '../world/mail.ts';
import { type Commands, userOf } from './command.ts';

export const mailCommands: Commands = {
  /**
   * Mails that arrive: `kind` names one of the mailbox's kinds of mails, `mail` gives one in the API's form, and `files`
   * what is attached to it, with plain text as `content`.
   */
  deliver: async (services, { to, kind, mail, files, count = 1, interval = 0, folder, seen = false }) => {
    const { world } = services;
    const account = userOf(services, to);
    const target = folder === undefined ? undefined : world.folder(String(folder));
    const sent: string[] = [];
    for (let number = 0; number < Number(count); number++) {
      // The pause is real time in milliseconds, not the server's clock, and the first mail has
      // none: a `count` of 3 with an `interval` of 200 waits twice, about 400 ms, before the
      // command answers.
      if (number > 0 && Number(interval) > 0) await new Promise((resolve) => setTimeout(resolve, Number(interval)));
      const content = kind
        ? kindNamed(String(kind), account, world)
        : toContent(mail as ApiRecord<'Mail'>, files as GivenFile[] | undefined, services);
      const mailbox = target ?? account.mailbox.find('FSubInbox');
      if (!content || !mailbox) throw new Error(`There is no mail "${kind}", or no folder for it.`);
      // The time of delivery replaces the content's own `sentAt`, so mails of one command differ
      // when the clock moves between rounds.
      const [arrived] = deliver(world, { ...content, sentAt: world.clock.now() }, { folder: mailbox, isSeen: !!seen });
      sent.push(idOf(arrived));
      world.wake();
    }
    return { ids: sent };
  },
};

interface GivenFile {
  name: string;
  contentType?: string;
  contentId?: string;
  content?: string;
}

function toContent(mail: ApiRecord<'Mail'>, given: readonly GivenFile[] = [], { world }: Services): MailContent {
  const { from = {}, to = [], cc = [], subject = '', priority = 'Normal', displayableParts = [] } = mail;
  const parts = displayableParts.map(({ contentType = 'ctTextPlain', content = '' }) => ({ contentType, content }));
  const files = given.map(({ name, contentType = 'text/plain', contentId = '', content = '' }, index) => {
    // Parts count from 1, so the second file is part 2. The text becomes UTF-8 bytes.
    return { part: index + 1, name, contentType, contentId, content: Buffer.from(content) };
  });
  const { sender, notificationTo, replyTo = [] } = mail;
  const messageId = `<${world.newWatermark()}@${world.domain}>`;
  const rest = { bcc: [], replyTo, sender, notificationTo, files, requestDSN: false };
  return { from, to, cc, subject, priority, parts, messageId, sentAt: world.clock.now(), ...rest };
}
