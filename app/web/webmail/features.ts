import type { Off } from '../ui/Source.ts';
import { startAssistant } from './common/assistant/startAssistant.ts';
import { attachmentCommands } from './common/attachments/attachmentCommands.ts';
import { slideshowCommands } from './common/attachments/slideshow/slideshowCommands.ts';
import { folderCommandTable } from './common/folders/panel/folderCommandTable.ts';
import { sharingCommands } from './common/folders/sharing/sharingCommands.ts';
import { attachedCardCommands } from './contacts/card/attachedCardCommands.ts';
import { contactHooks } from './contacts/public.ts';
import { registerMailAssistant } from './mail/assistant/mailAssistant.ts';
import { basicCommands } from './mail/commands/basicCommands.ts';
import { chatCommands } from './mail/commands/chatCommands.ts';
import { contactCommands } from './mail/commands/contactCommands.ts';
import { mailCommands } from './mail/commands/mailCommands.ts';
import { composerFeatures } from './mail/composer/composerFeatures.ts';
import { composeCommands } from './mail/controller/composeCommands.ts';
import { moveCommands } from './mail/move/moveCommands.ts';
import { printCommands } from './mail/print/printCommands.ts';
import { readingSlots } from './mail/reading/readingSlots.ts';
import {
  encryptedMailPart,
  signAndEncrypt,
  signatureCommands,
  toggleCertificatePanel,
} from './mail/secure/secureMail.ts';
import { windowCommands } from './mail/window/windowCommands.ts';

/**
 * Joins the features to the views of others, in every kind of window: a line each, into `mailCommands`,
 * `folderCommandTable`, `attachmentCommands`, `readingSlots` or `composerFeatures`. What is imported here belongs to
 * the start of the client, so the code behind a command comes by `import()`. The returned function undoes it all, for
 * tests.
 */
export function registerFeatures(): Off {
  contactHooks.addSpamRules = async (address) =>
    (await import('./common/rules/SpamWhitelistHelper.ts')).SpamWhitelistHelper.addSpamRules([address]);
  contactHooks.openCertificatePanel = toggleCertificatePanel;
  const registered = [
    // one line for each feature
    mailCommands.register(basicCommands),
    mailCommands.register(moveCommands),
    mailCommands.register(composeCommands),
    mailCommands.register(chatCommands),
    mailCommands.register(printCommands),
    mailCommands.register(windowCommands),
    mailCommands.register(contactCommands),
    mailCommands.register(signatureCommands),
    readingSlots.register(encryptedMailPart),
    composerFeatures.register(signAndEncrypt),
    attachmentCommands.register(slideshowCommands),
    attachmentCommands.register(attachedCardCommands),
    folderCommandTable.register(sharingCommands),
    startAssistant(),
    registerMailAssistant(),
    composerFeatures.register(async (composer) =>
      (await import('./mail/composer/whitelistReplies.ts')).whitelistReplies(composer),
    ),
  ];
  return () => {
    for (const undo of registered) undo();
    contactHooks.addSpamRules = undefined;
    contactHooks.openCertificatePanel = undefined;
  };
}
