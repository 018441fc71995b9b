import { randomUUID } from 'node:crypto';
import { mailKind } from '../api/mailKind.ts';
import { ANALYSES, type Analysis } from '../data/analyses.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { World } from '../world/world.ts';

export interface AssistantUser {
  provisioning: 'enabled' | 'known' | 'unknown';
  /** The campaign calls report this user as failed. */
  failsCampaign: boolean;
  /** The service answers feedback without storing it. */
  refusesFeedback: boolean;
}

const PROVISIONING: Record<string, AssistantUser['provisioning']> = { 'anna.berg': 'enabled', promo: 'known' };

export const assistantUserOf = perAccount(
  ({ login }): AssistantUser => ({
    provisioning: PROVISIONING[login] ?? 'unknown',
    failsCampaign: false,
    refusesFeedback: false,
  }),
);

/** By Message-ID: the service doesn't know the ids in a mailbox. */
export const analysesOf = perAccount((account) => {
  const mails = [...(account.mailbox.find('FSubInbox')?.itemsOf(mailKind).values() ?? [])];
  const analyses = new Map<string, Analysis>();
  for (const { of, ...analysis } of ANALYSES) {
    const mail = mails.findLast(({ messageId, subject }) => subject === of || messageId === of);
    if (mail) analyses.set(mail.messageId, { ...analysis, subject: mail.subject });
  }
  return analyses;
});

/** When each token expires. */
const tokensOf = perAccount(() => new Map<string, number>());

export function issueToken(world: World, account: Account): string {
  const token = `${account.login}:${randomUUID()}`;
  tokensOf(account).set(token, world.clock.now() + world.assistant.tokenLife * 1000);
  return token;
}

/** The user whose valid token an `Authorization` header carries. */
export function bearerOf(world: World, authorization: unknown): Account | undefined {
  const [, token = '', login = ''] = /^Bearer (([^:]+):.+)$/.exec(String(authorization)) ?? [];
  const account = world.accounts.get(login);
  return account && world.clock.now() < (tokensOf(account).get(token) ?? 0) ? account : undefined;
}

/** After it was sent, a draft of the assistant is its reply. */
export function markSent(account: Account, fullMessageId: string): void {
  const analysis = analysesOf(account).get(fullMessageId);
  if (analysis?.labels) analysis.labels = analysis.labels.map((name) => (name === 'Drafted' ? 'Responded' : name));
}
