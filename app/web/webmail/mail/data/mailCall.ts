import { callMethod, changeDistributor, hooks } from '../../api/api.ts';
import { isRecord, listErrors } from '../../api/calls/CallResponse.ts';
import type { CallErrors } from '../../api/calls/types.ts';
import { ErrorCodeNoSuchEntity, ErrorCodeQuotaReached } from '../../api/catalogue/consts.ts';
import type { Params } from '../../api/catalogue/shape.ts';

type Write = 'Mails.set' | 'Mails.remove' | Transfer;
type Transfer = 'Mails.move' | 'Mails.copy' | 'Mails.delegateMove';

/** How a write of several mails ended; places are those in what was sent. */
export interface WriteOutcome {
  /** Refused, and still where they were. */
  refused: ReadonlySet<number>;
  /** Some were no longer there. */
  hadGone: boolean;
  /** What the server tells of each written mail. */
  results: readonly { inputIndex?: number; id?: string }[];
  hasErrors(code: number): boolean;
}

/** Sends a write of `count` mails and never fails. That a mail is gone is nothing to be shown; other errors are. */
export function sendWrite<M extends Write>(method: M, params: Params<M>, count: number): Promise<WriteOutcome> {
  return new Promise((resolve) => {
    const finish = (answer: unknown, refused: Iterable<number> = [], codes: readonly unknown[] = []) => {
      const results = isRecord(answer) && Array.isArray(answer.result) ? answer.result : [];
      const hasErrors = (code: number) => codes.includes(code);
      resolve({ refused: new Set(refused), hadGone: hasErrors(ErrorCodeNoSuchEntity), results, hasErrors });
    };
    // the method's own parameters, which the compiler can't tell apart here
    callMethod<Write>(method, params as Params<Write>, {
      success: (result) => finish(result),
      failure: (errors, { response }) => {
        const all = listErrors(errors);
        const others = all.filter(({ code }) => code !== ErrorCodeNoSuchEntity || method === 'Mails.copy');
        response.stopErrorProcessing();
        if (others.length > 0) hooks.serverErrors(Array.isArray(errors) ? (others as CallErrors) : errors);
        const places = others.flatMap(({ inputIndex }) => inputIndex ?? []);
        // an error that names no mail concerns them all
        const isWhole = others.length > places.length;
        finish(
          response.decoded?.result,
          isWhole ? Array(count).keys() : places,
          all.map(({ code }) => code),
        );
      },
      // the user has logged out, or somebody else has signed in: nobody waits for it any more
      abort: () => finish(undefined),
    });
  });
}

/** Moves or copies mails. When there is no room for them, who shows the folder that they come from hears of it. */
export async function sendTransfer<M extends Transfer>(
  method: M,
  params: Params<M> & { ids: readonly string[] },
  sourceId: string | undefined,
): Promise<WriteOutcome> {
  const outcome = await sendWrite(method, params, params.ids.length);
  if (sourceId && outcome.hasErrors(ErrorCodeQuotaReached)) changeDistributor.fireChangeFolderStatusChanged(sourceId);
  return outcome;
}
