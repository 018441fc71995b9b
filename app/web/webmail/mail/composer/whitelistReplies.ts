import { SpamWhitelistHelper } from '../../common/rules/SpamWhitelistHelper.ts';
import { finishBeforeClose } from '../window/closeWindow.ts';
import type { EmailEditor } from './EmailEditor.ts';

/** Puts the recipients of a reply on the spam whitelist, if the user's spam settings ask for that. */
export function whitelistReplies(composer: EmailEditor): void {
  composer.on('sendingreply', ({ to }) => {
    const addresses = to.flatMap(({ address }) => address || []);
    if (addresses.length > 0) finishBeforeClose(SpamWhitelistHelper.addSpamRules(addresses, { autoWhiteList: true }));
  });
}
