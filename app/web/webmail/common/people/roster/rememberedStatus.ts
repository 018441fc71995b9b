import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import * as api from '../../../api/api.ts';
import { AppActions } from '../../../frame/start/AppActions.ts';
import { appInterface } from '../../../frame/start/AppInterface.ts';
import { viewState } from '../../../frame/utils/LocalStorageProvider.ts';

const STATUS = 'imLastStatus';
const SESSION = 'imLastStatusKey';
const CHOICES: readonly api.Status[] = ['available', 'away', 'dnd', 'invisible'];

/** One of the statuses that a user can choose. */
export function asChoice(status: unknown): api.Status | undefined {
  return CHOICES.find((choice) => choice === status);
}

/** Keeps the user's status for reloads within this login, and reports it to the host. */
export function rememberStatus(status: api.Status): void {
  viewState().set(SESSION, sessionDigest());
  viewState().set(STATUS, status);
  appInterface.dispatch(AppActions.myStatusChanged(status));
}

/** A new login begins as "available". */
export function recallStatus(): api.Status {
  const [stored, present] = [viewState().get(SESSION), sessionDigest()];
  if (!stored || !present) return 'available';
  if (stored === present) return asChoice(viewState().get(STATUS)) ?? 'available';
  viewState().clear(SESSION);
  viewState().clear(STATUS);
  return 'available';
}

/** The token itself must not lie in the storage. The browser's own digest is missing on plain http. */
function sessionDigest(): string | undefined {
  const token = api.ajax.getToken();
  return token ? bytesToHex(sha256(utf8ToBytes(token))) : undefined;
}
