import { randomUUID } from 'node:crypto';
import { ErrorCodeNoSuchEntity, ErrorCodeOperationFailed } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { Methods } from '../api/call.ts';
import { ServerError } from '../api/errors.ts';
import type { StateSetters } from '../side/command.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { World } from '../world/world.ts';

/** `noToken`: linked, but the service issues no token just now. */
type LinkState = 'unlinked' | 'linked' | 'needsRelink' | 'noToken';

interface Link {
  state: LinkState;
  signInFails: boolean;
  accessToken: string;
  /** The sign-in that is under way. */
  pending?: { linkId: string; pollsLeft: number };
}

/** There is no place to enter the code, so a sign-in succeeds by itself with this poll. */
const COMPLETING_POLL = 2;

const linkOf = perAccount((): Link => ({ state: 'unlinked', signInFails: false, accessToken: randomUUID() }));

export const microsoftUserName = ({ login }: Account): string => `${login}@partner.example`;

/** The account for which a token was issued, while its link holds. */
export function accountWithToken({ accounts }: World, token: string | undefined): Account | undefined {
  // A request without a token finds nobody, since undefined never equals a stored token.
  return [...accounts.values()].find((account) => {
    const { state, accessToken } = linkOf(account);
    return state === 'linked' && accessToken === token;
  });
}

/** The link between a mailbox and a Microsoft account. */
export const microsoftLink: Methods = {
  'Integration.getMicrosoftAccountInfo': ({ account }) => ({ info: infoOf(account) }),

  'Integration.getMicrosoftAccessToken': ({ account }) => {
    const { state, accessToken } = linkOf(account);
    return { token: { ...infoOf(account), accessToken: state === 'linked' ? accessToken : '' } };
  },

  'Integration.beginMicrosoftDeviceLink': ({ account }) => {
    const linkId = randomUUID();
    // A new sign-in replaces one that is under way, so polls with the earlier `linkId` fail from
    // now on.
    linkOf(account).pending = { linkId, pollsLeft: COMPLETING_POLL };
    const verificationUri = 'https://login.partner.example/device';
    return { link: { linkId, userCode: 'HK7M-Q2XD', verificationUri, pollInterval: 5 } };
  },

  'Integration.finishMicrosoftDeviceLink': ({ account }, { linkId }) => {
    const link = linkOf(account);
    const { pending } = link;
    if (!pending || pending.linkId !== linkId) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
    if (link.signInFails) throw new ServerError(ErrorCodeOperationFailed, 'The Microsoft sign-in failed.');
    // With two polls to go, the first leaves 1 and reports that nothing is linked yet. The second
    // leaves 0 and goes on to complete the link.
    if (--pending.pollsLeft > 0) return { result: { linked: false, needsRelink: false, userName: '' } };
    Object.assign(link, { state: 'linked', accessToken: randomUUID(), pending: undefined });
    return { result: infoOf(account) };
  },

  'Integration.removeMicrosoftAccount': ({ account }) => {
    // The token stays in the record but is worthless, as it is neither handed out nor accepted
    // unless the state is `linked`.
    linkOf(account).state = 'unlinked';
    return { info: infoOf(account) };
  },
};

export const microsoftState: StateSetters = {
  microsoft(value: LinkState | 'signInFails', { account }) {
    // `signInFails` is no state of its own. It unlinks the account and makes later polls throw,
    // and setting any other value clears it again.
    const signInFails = value === 'signInFails';
    Object.assign(linkOf(account), { signInFails, state: signInFails ? 'unlinked' : value });
  },
};

function infoOf(account: Account) {
  const { state } = linkOf(account);
  // `noToken` still counts as linked, so a client sees a linked account whose access token is
  // empty.
  return {
    linked: state === 'linked' || state === 'noToken',
    needsRelink: state === 'needsRelink',
    userName: state === 'unlinked' ? '' : microsoftUserName(account),
  };
}
