/*
 * Keeps the chat status of each account and tells open sockets about changes. The client's call
 * and the test state both go through `setPresence`, which stores the status and then pushes it to
 * each reader. Pushed and returned records of accounts are made by `presenceOf` for one particular
 * reader, so what is hidden from others is decided in a single place.
 */
import type { ApiEnum, ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { Methods } from '../api/call.ts';
import { crowdOf } from '../api/people.ts';
import { type Commands, type StateSetters, userOf } from '../side/command.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { World } from '../world/world.ts';
import { socketsOf } from './ChatSocket.ts';

type Status = ApiEnum<'im.Status'>;

/** Colleagues who seem to be at work, until they sign in. */
const SEED: Record<string, Status> = {
  'ben.ortiz': 'available',
  'aisha.rahman': 'available',
  'samuel.okafor': 'available',
  'freya.lindqvist': 'available',
  'clara.novak': 'away',
  'jonas.weber': 'away',
  'luca.ferri': 'dnd',
  'tove.holm': 'invisible',
};

/** `isRefused`: a test lets the user open no socket. */
export const chatStateOf = perAccount(({ login }) => ({ status: SEED[login] ?? 'offline', isRefused: false }));

export function setPresence(world: World, account: Account, status: Status): void {
  // Stored before the loop, because `presenceOf` reads the status back from this state.
  chatStateOf(account).status = status;
  // The readers include the account itself, so its other windows learn of the change as well.
  for (const reader of world.accounts.values()) {
    for (const socket of socketsOf(reader))
      socket.push('im.subscribePresence', { list: [presenceOf(account, reader)] });
  }
}

export const presence: Methods = {
  'im.setPresence'({ world, account }, { status }) {
    setPresence(world, account, status);
    return {};
  },

  'im.getPresence'({ world, account }, { contacts }) {
    // Unknown addresses are dropped, so the list can be shorter than `contacts` and its positions
    // needn't match.
    const known = contacts.map((address) => world.account(address)).filter((one) => one !== undefined);
    return { list: known.map((one) => presenceOf(one, account)) };
  },

  'im.subscribePresence'({ world, account, line }) {
    line?.socket.subscribe('im.subscribePresence', line.id);
    // The status follows from the position alone: entries 0, 3 and 6 are offline, 1, 2, 4 and 5
    // available.
    const crowd = crowdOf(account).map(({ mailAddress }, n): ApiRecord<'Presence'> => {
      return { contactId: mailAddress, status: n % 3 === 0 ? 'offline' : 'available' };
    });
    return { list: [...world.accounts.values()].map((one) => presenceOf(one, account)).concat(crowd) };
  },
};

export const presenceCommands: Commands = {
  /** `close` cuts the user's chat sockets; `refuse` also lets no new one open, until `accept` or a reset. */
  socket(services, { user, do: action }) {
    const account = userOf(services, user);
    // Checked before anything changes, so a misspelt action has no effect.
    if (action !== 'close' && action !== 'refuse' && action !== 'accept') {
      throw new Error('A socket can "close", "refuse" or "accept".');
    }
    // "close" leaves the flag as it was, so a refused user stays refused. The flag is set before
    // the sockets are cut: a client that reconnects at once already finds it.
    if (action !== 'close') chatStateOf(account).isRefused = action === 'refuse';
    if (action !== 'accept') for (const socket of socketsOf(account)) socket.cut();
  },
};

export const presenceState: StateSetters = {
  presence(status: Status, { services, account }) {
    setPresence(services.world, account, status);
  },
};

/** Only the user's own windows get the status "invisible"; for others it is "offline". */
function presenceOf(account: Account, reader: Account): ApiRecord<'Presence'> {
  const { status } = chatStateOf(account);
  // Compares account objects. With Ben "invisible", Ben as the reader gets "invisible" and Anna
  // gets "offline".
  const isHidden = status === 'invisible' && account !== reader;
  return { contactId: account.address.toLowerCase(), status: isHidden ? 'offline' : status };
}
