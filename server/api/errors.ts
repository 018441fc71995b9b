import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { ServerMessage } from '../messages.ts';

/** A call, or one item of a call, that can't be carried out. The texts fill the placeholders of the message. */
export class ServerError extends Error {
  readonly parameters: string[];

  constructor(
    readonly code: number,
    override readonly message: ServerMessage,
    ...parameters: string[]
  ) {
    super(message);
    this.parameters = parameters;
  }

  /** More for the client, beside the message's parameters. */
  data: Record<string, unknown> = {};

  get messageParameters(): ApiRecord<'LocalizableMessageParameters'> {
    return { positionalParameters: this.parameters, plurality: 1 };
  }
}

/** The results of a method that continues with the other items when one fails. */
export interface Partial<T> {
  result: T[];
  errors?: ApiRecord<'Error'>[];
}

/** Carries out each input of a list. The failed ones are named by their place, the others succeed. */
export function each<I, T>(inputs: readonly I[], run: (input: I, inputIndex: number) => T): Partial<T> {
  const result: T[] = [];
  const errors: ApiRecord<'Error'>[] = [];
  inputs.forEach((input, inputIndex) => {
    try {
      result.push(run(input, inputIndex));
    } catch (error) {
      if (!(error instanceof ServerError)) throw error;
      const { code, message, messageParameters } = error;
      errors.push({ inputIndex, code, message, messageParameters });
    }
  });
  return errors.length > 0 ? { result, errors } : { result };
}

/** As `each`, for methods that answer nothing but the failures. */
export function eachOnly<I>(inputs: readonly I[], run: (input: I) => void): { errors?: ApiRecord<'Error'>[] } {
  const { errors } = each(inputs, run);
  return errors ? { errors } : {};
}
