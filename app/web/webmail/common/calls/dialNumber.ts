// Phone calls. Others call `dialNumber`. `Click2Call` then asks for the line and the telephony login where necessary,
// and `CallProgressDialog` shows the running call.

import type { DialRecord } from './DialRecord.ts';

/** Calls a number from one of the user's telephone lines. Offer it only where `constants.IS_FONVEL_INTEGRATED` is set. */
export function dialNumber(record: DialRecord): void {
  void import('./Click2Call.ts').then(({ click2Call }) => click2Call.dialNumber(record));
}
