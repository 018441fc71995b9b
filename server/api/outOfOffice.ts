import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { type Account, perAccount } from '../world/account.ts';
import type { World } from '../world/world.ts';
import { fromWall, readStamp, toWall, writeStamp } from '../world/zone.ts';
import type { Methods } from './call.ts';

type Reply = ApiRecord<'OutOfOfficeSettings'>;

const DAY = 86_400_000;

const storeOf = perAccount((_, world): { reply: Reply } => ({ reply: seed(world) }));

export const outOfOffice: Methods = {
  'Session.getOutOfOffice': (call) => ({ settings: automaticReplyOf(call.account) }),

  'Session.setOutOfOffice': (call, { settings }) => {
    // times without an offset are in the user's present zone
    storeOf(call.account).reply = inZone(settings, call.account.timeZone);
    return {};
  },
};

/** The automatic reply, with its bounds as the user's clock shows them. */
export function automaticReplyOf(account: Account): Reply {
  return inZone(storeOf(account).reply, account.timeZone);
}

function inZone(reply: Reply, zone: string): Reply {
  const moved = { ...reply };
  for (const bound of ['timeRangeStart', 'timeRangeEnd'] as const) {
    const time = readStamp(reply[bound] ?? '', zone);
    if (time !== undefined) moved[bound] = writeStamp(time, zone);
  }
  return moved;
}

/** Off, with a text and a week that begins next Monday, so that the page has something valid to save. */
function seed({ startedAt, timeZone }: World) {
  const today = Math.floor(toWall(startedAt, timeZone) / DAY);
  const monday = today + 7 - ((today + 3) % 7); // day 0 was a Thursday
  const stamp = (day: number) => writeStamp(fromWall(day * DAY, timeZone), timeZone);
  return {
    isEnabled: false,
    text: 'I am currently out of office.',
    isTimeRangeEnabled: false,
    timeRangeStart: stamp(monday),
    timeRangeEnd: stamp(monday + 7),
  };
}
