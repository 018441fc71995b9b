import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import { isAnna } from '../data/people.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { Folder } from '../world/folder.ts';
import type { Call, Methods } from './call.ts';
import { ServerError } from './errors.ts';
import { subscriptionsOf } from './subscriptions.ts';

/** Whom people let act for them at the start, and whether in the Inbox too. */
const SEED: Record<string, [login: string, isInboxRW: boolean][]> = {
  'anna.berg': [
    ['tove.holm', true],
    ['luca.ferri', false],
  ],
  'ben.ortiz': [['anna.berg', false]],
  'clara.novak': [['anna.berg', false]],
};

const delegatesOf = perAccount(({ login }) => new Map(SEED[login]));

/**
 * People who offer to let a user act for them, by login; true once the user has accepted. At the start there is only
 * Ben's offer.
 */
export const delegatorsOf = perAccount(({ login }) => {
  const delegate = isAnna(login) ? 'anna.berg' : login;
  const owners = Object.keys(SEED).filter((owner) => SEED[owner].some(([name]) => name === delegate));
  return new Map(owners.map((owner) => [owner, owner === 'ben.ortiz']));
});

/**
 * Delegates and their rights. A delegate gets rights on the default calendar, and sees it once the delegation is
 * accepted.
 */
export const delegation: Methods = {
  'Delegation.get': ({ account, world }) => ({
    list: [...delegatesOf(account)].flatMap(([login, isInboxRW]) => {
      const delegate = world.accounts.get(login);
      return delegate ? [{ principal: delegate.principal, isInboxRW }] : [];
    }),
  }),

  'Delegation.set'(call, { list }) {
    const { account, world } = call;
    const wanted = new Map(
      list.map(({ principal, isInboxRW }) => {
        const delegate = world.account(principal?.id || principal?.mailAddress || '');
        if (!delegate || delegate === account) throw new ServerError(ErrorCodeNoSuchEntity, 'User not found.');
        return [delegate.login, isInboxRW === true];
      }),
    );
    const delegates = delegatesOf(account);
    for (const login of new Set([...delegates.keys(), ...wanted.keys()])) {
      const [before, isInboxRW, delegate] = [delegates.get(login), wanted.get(login), world.accounts.get(login)];
      if (!delegate || before === isInboxRW) continue;
      const delegators = delegatorsOf(delegate);
      if (isInboxRW === undefined) {
        delegates.delete(login);
        delegators.delete(account.login);
      } else {
        delegates.set(login, isInboxRW);
        delegators.set(account.login, delegators.get(account.login) ?? false);
      }
      share(call, account, delegate, before);
      notify(call, delegate, isInboxRW === undefined ? 'chtDeleted' : 'chtCreated');
    }
    return {};
  },

  'Delegation.getInbound': ({ account, world }) => ({
    list: [...delegatorsOf(account)].flatMap(([login, accepted]) => {
      const delegator = world.accounts.get(login);
      return delegator ? [{ principal: delegator.principal, mailboxId: delegator.mailbox.id, accepted }] : [];
    }),
  }),

  'Delegation.setInbound'(call, { list }) {
    const { account, world } = call;
    const delegators = delegatorsOf(account);
    for (const { principal, accepted = false } of list) {
      const delegator = world.accounts.get(principal?.id ?? '');
      // only an existing offer can be accepted
      if (!delegator || delegators.get(delegator.login) !== !accepted) continue;
      delegators.set(delegator.login, accepted);
      share(call, delegator, account);
      notify(call, account, accepted ? 'chtCreated' : 'chtDeleted');
    }
    return {};
  },
};

/** Brings rights and subscriptions in line with the delegation. Rights on the Inbox that it didn't give stay. */
function share(call: Call, owner: Account, delegate: Account, hadInbox = false): void {
  const accepted = delegatorsOf(delegate).get(owner.login);
  const hasInbox = delegatesOf(owner).get(delegate.login) ?? false;
  const give = (folder: Folder | undefined, isGiven: boolean) => {
    if (!folder) return;
    const isOthers = ({ principal }: Folder['grants'][number]) =>
      principal.type !== 'ptUser' || principal.id !== delegate.login;
    const isAdmin = folder.grants.some((grant) => !isOthers(grant) && grant.access === 'FAccessAdmin');
    if (!isGiven || !isAdmin) folder.grants = folder.grants.filter(isOthers);
    if (isGiven && !isAdmin) folder.grants.push({ principal: delegate.principal, access: 'FAccessReadWrite' });
    if (isGiven && accepted) subscriptionsOf(delegate).subscribed.add(folder.id);
    else subscriptionsOf(delegate).subscribed.delete(folder.id);
    call.write.folder('chtModified', folder);
    // only a folder notice makes a client read its folders anew, and a former delegate no longer gets the folder's own
    if (!isGiven) call.write.folder('chtModified', folder, delegate);
  };
  give(owner.mailbox.find('FSubDefault', 'FCalendar'), accepted !== undefined);
  if (hasInbox || hadInbox) give(owner.mailbox.find('FSubInbox'), hasInbox);
}

function notify({ write }: Call, delegate: Account, type: 'chtCreated' | 'chtDeleted'): void {
  delegate.feed?.add([{ isFolder: false, type, itemType: 'itDelegation', watermark: write.watermark }]);
}
