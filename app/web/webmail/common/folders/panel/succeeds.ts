import { CallFailure } from '../../../api/calls/CallFailure.ts';

/** Whether a call has done its work. When not, the user has seen why. */
export async function succeeds(call: Promise<unknown>): Promise<boolean> {
  try {
    await call;
    return true;
  } catch (failure) {
    if (failure instanceof CallFailure) return false;
    throw failure;
  }
}
