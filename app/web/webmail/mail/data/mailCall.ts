import { attempt, callMethod, changeDistributor } from '../../api/api.ts';
import type { CallError } from '../../api/calls/types.ts';
import { ErrorCodeNoSuchEntity, ErrorCodeQuotaReached } from '../../api/catalogue/consts.ts';
import type { Params } from '../../api/catalogue/shape.ts';
import { windowMode } from '../../frame/start/windowMode.ts';
import { tellMoved } from './movedMails.ts';

type Write = 'Mails.set' | 'Mails.remove' | Transfer;
type Transfer = 'Mails.move' | 'Mails.copy' | 'Mails.delegateMove';

/** The outcome of a write of several mails; indexes refer to the request's list. */
export interface WriteOutcome {
  /** Indexes of the mails that the server refused to change. */
  refused: ReadonlySet<number>;
  /** Indexes of the mails that no longer existed. */
  gone: ReadonlySet<number>;
  /** The server's result for each written mail. */
  results: readonly { inputIndex?: number; id?: string }[];
  hasErrors(code: number): boolean;
}

/**
 * Sends a write of several mails. A mail that no longer exists is no error, unless it was to be copied: in a list it goes
 * by itself. But a message window doesn't know whether it was deleted or moved.
 */
export async function sendWrite<M extends Write>(method: M, params: Params<M>): Promise<WriteOutcome> {
  const isTransfer = method !== 'Mails.set' && method !== 'Mails.remove';
  // the server names each mail that is gone; otherwise it means the folder
  const isGone = ({ code, inputIndex }: CallError) =>
    code === ErrorCodeNoSuchEntity && (inputIndex !== undefined || !isTransfer);
  const quiet = method !== 'Mails.copy' && !(isTransfer && windowMode.isInWindow) && isGone;
  // the compiler can't see that these are the method's own parameters
  const { result, errors, refused, aborted } = await attempt(
    callMethod<Write>(method, params as Params<Write>, { quiet }),
  );
  const hasErrors = (code: number) => errors.some((error) => error.code === code);
  // after a logout there is no list left to put right
  const staying = aborted ? [] : [...refused].filter(([, error]) => !quiet || !isGone(error));
  const gone = [...refused].filter(([, error]) => isGone(error));
  return {
    refused: new Set(staying.map(([index]) => index)),
    gone: new Set(gone.map(([index]) => index)),
    results: (result && 'result' in result && result.result) || [],
    hasErrors,
  };
}

/**
 * Moves or copies mails. A quota error also raises a local status notice for each source folder, and other windows hear
 * of the new ids of moved mails.
 */
export async function sendTransfer<M extends Transfer>(
  method: M,
  params: Params<M> & { ids: readonly string[] },
  sourceIds: Iterable<string | undefined>,
): Promise<WriteOutcome> {
  const outcome = await sendWrite(method, params);
  if (method !== 'Mails.copy') {
    tellMoved(new Map(outcome.results.map(({ id = '', inputIndex = -1 }) => [params.ids[inputIndex] ?? '', id])));
  }
  if (outcome.hasErrors(ErrorCodeQuotaReached)) {
    for (const id of new Set(sourceIds)) if (id) changeDistributor.fireChangeFolderStatusChanged(id);
  }
  return outcome;
}
