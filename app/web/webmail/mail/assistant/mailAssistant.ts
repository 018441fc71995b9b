import { LazyPart } from '../../../ui/LazyPart.ts';
import { type Off, Source } from '../../../ui/Source.ts';
import { apiEvents, postMessagePropagator } from '../../api/api.ts';
import { lazyAssistant } from '../../common/assistant/startAssistant.ts';
import { ostrelApi } from '../../frame/application/OstrelApi.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import { composerFeatures } from '../composer/composerFeatures.ts';
import type { EmailEditor } from '../composer/EmailEditor.ts';
import type { MailStore } from '../data/MailStore.ts';
import type { SimpleMailList } from '../list/SimpleMailList.ts';
import { readingSlots } from '../reading/readingSlots.ts';

// This file is part of the start script; all else in this folder loads only for users who need it.

const isActive = () => ostrelApi.isOstrelActiveForUser();

/** Joins the assistant to the reading view and the composer. */
export function registerMailAssistant(): Off {
  const registered = new Source();
  registered.own(
    readingSlots.register({
      slot: 'above',
      fits: isActive,
      make: async (view) => new (await import('./InsightsPanel.ts')).InsightsPanel(view),
    }),
  );
  registered.own(
    mailCommands.register({
      btnViewAiDraft: {
        fits: ([mail]) => mail !== undefined && lazyAssistant.part?.getAiLabel(mail.id)?.type === 'drafted',
        run: async ([mail], by) => (await import('./openAiDraft.ts')).openAiDraft(mail, by),
      },
    }),
  );
  registered.own(composerFeatures.register(addToComposer));
  registered.listen(apiEvents, 'mailsent', reportSentMail);
  return () => registered.destroy();
}

export function addAssistantToList(list: SimpleMailList, store: MailStore): void {
  void loadWhen(list, isActive, async () => new (await import('./ListLabels.ts')).ListLabels(list.getView(), store));
  void loadWhen(
    list,
    () => ostrelApi.mayRequestAccess(),
    async () => list.add(new (await import('./PromoBanner.ts')).PromoBanner(() => list.focus()), 1),
  );
}

function addToComposer(composer: EmailEditor): Promise<unknown> {
  composer.on('mailsent', (mail) => {
    const fullMessageId = mail.getMimeHeader('mhInReplayTo') ?? mail.getMimeHeader('mhMessageID');
    if (!fullMessageId) return;
    // only the main window has the assistant
    if (windowMode.isInWindow) postMessagePropagator.fireWindowMessage('parent', 'MailSent', [mail.id, fullMessageId]);
    else reportSentMail(mail.id, fullMessageId);
  });
  return loadWhen(composer, isActive, async () =>
    composer.form.add(new (await import('./FeedbackPrompt.ts')).FeedbackPrompt(composer)),
  );
}

function reportSentMail(message_id: string, full_message_id: string): void {
  if (isActive()) void lazyAssistant.part?.markEmailSent({ full_message_id, message_id });
}

/** Makes a part once, as soon as it is wanted. Its owner works without it, so a failed download isn't passed on. */
function loadWhen<T>(owner: Source, isWanted: () => boolean, make: () => Promise<T>): Promise<unknown> {
  const part = owner.own(new LazyPart(make));
  const load = () => Promise.allSettled([isWanted() && part.load()]);
  owner.listen(ostrelApi, 'change', load);
  return load();
}
