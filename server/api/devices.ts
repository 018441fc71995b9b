/*
 * Lists the mobile devices of an account, removes them, and starts or cancels a wipe of their
 * account data. The records are built from a fixed table, and the methods then change the
 * account's list in place, so the next listing shows what an earlier call did. Calls that name a
 * device look it up by id first and fail if it isn't there. A state setter can put another list in
 * place of the built one.
 */
import { ErrorCodeNoSuchEntity } from '../../app/web/webmail/api/catalogue/consts.ts';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { isAnna } from '../data/people.ts';
import type { StateSetters } from '../side/command.ts';
import { type Account, perAccount } from '../world/account.ts';
import { writeStamp } from '../world/zone.ts';
import type { Methods } from './call.ts';
import { ServerError } from './errors.ts';
import { checkLoginPassword } from './passwords.ts';

type Device = ApiRecord<'MobileDevice'>;

const HOUR = 3_600_000;

// biome-ignore format: a row for each device
const ANNAS: readonly [os: string, icon: string, id: string, protocol: string, Device['status'], hoursAgo?: number][] = [
  ['Phone OS 18.2', 'phone', 'A7F3C91E52D04B68', '16.1', 'OK', 0.25],
  ['Tablet OS 17.6', 'tablet', '5D20E8B4C7A1F936', '16.1', 'AccountOnlyWipeInitiated', 220],
  ['Mail for laptops 11', 'laptop', 'C94B06D1E3785FA2', '14.1', 'DeviceConnected', 19],
  ['Site radio <b>2</b>', 'radio', '0E61A5F8B2C3947D', '12.1', 'DeviceNotProvisioned'],
];

/**
 * New records are made from the rows, so a later change of status doesn't reach the table. The
 * last column counts back from the start: 0.25 hours are 900,000 ms, a quarter of an hour earlier.
 * A row without it gets an empty date text.
 */
const devicesOf = perAccount((account, { startedAt }) => ({
  list: (isAnna(account.login) ? ANNAS : []).map(
    ([os, deviceIcon, deviceId, protocolVersion, status, hoursAgo]): Device => ({
      ...{ os, deviceIcon, deviceId, protocolVersion, status },
      lastSyncDateIso: hoursAgo === undefined ? '' : writeStamp(startedAt - hoursAgo * HOUR, account.timeZone),
    }),
  ),
}));

/** The phones that synchronise with a mailbox. None of them exists, so a reset stays "initiated". */
export const devices: Methods = {
  'Session.getMobileDeviceList'({ account }) {
    const { list } = devicesOf(account);
    return { list, totalItems: list.length };
  },

  'Session.removeMobileDevice'({ account }, { deviceId }) {
    const { list } = devicesOf(account);
    // An unknown id must throw before the splice: indexOf would give -1, and splice would then
    // take out the last device.
    list.splice(list.indexOf(deviceOf(account, deviceId)), 1);
    return {};
  },

  'Session.wipeMobileAccount'({ account }, { deviceId, password }) {
    // Comes before the change, so that a throw here leaves the status as it was.
    checkLoginPassword(account, password);
    deviceOf(account, deviceId).status = 'AccountOnlyWipeInitiated';
    return {};
  },

  'Session.cancelWipeMobileDevice'({ account }, { deviceId }) {
    // The status before the wipe isn't kept, so a device that was "DeviceConnected" comes back as
    // "OK".
    deviceOf(account, deviceId).status = 'OK';
    return {};
  },
};

export const deviceState: StateSetters = {
  devices(list: Device[], { account }) {
    devicesOf(account).list = list;
  },
};

/**
 * Hands out the record in the list, not a copy, because callers write its status.
 */
function deviceOf(account: Account, deviceId: string): Device {
  const device = devicesOf(account).list.find((one) => one.deviceId === deviceId);
  if (!device) throw new ServerError(ErrorCodeNoSuchEntity, "The item doesn't exist.");
  return device;
}
