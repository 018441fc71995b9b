import type * as api from '../catalogue/types.ts';
import type { HttpAnswer } from './http.ts';
import type { RequestInFlight } from './RequestInFlight.ts';
import type { Answer, CallError, CallErrors } from './types.ts';

/** An answer as the handlers get it: what was received, and how it is understood. */
export class CallResponse {
  readonly status: number;
  readonly statusText: string;
  readonly responseText: string;
  readonly timedout: boolean;
  decoded?: Answer;
  isErrorProcessingStopped = false;

  #codes?: (number | undefined)[];
  readonly #answer: HttpAnswer;

  constructor(
    answer: HttpAnswer,
    /** The request as it was sent: `request.options`. */
    readonly request: RequestInFlight,
  ) {
    this.#answer = answer;
    this.status = answer.status;
    this.statusText = answer.statusText;
    this.responseText = answer.responseText;
    this.timedout = answer.timedout ?? false;
  }

  getResponseHeader(name: string): string {
    return this.#answer.getResponseHeader(name) ?? '';
  }

  getAllResponseHeaders(): string {
    return this.#answer.getAllResponseHeaders?.() ?? '';
  }

  /**
   * Whether the answer has any error, or one with one of these codes. The result stays that of the first call, even if
   * `decoded` is changed later.
   */
  hasErrors(...codes: number[]): boolean {
    this.#codes ??= listErrors(errorsOf(this.decoded)).map((error) => error.code);
    const present = this.#codes;
    return codes.length === 0 ? present.length > 0 : codes.some((code) => present.includes(code));
  }

  /** The caller deals with the errors itself: no message box for them. */
  stopErrorProcessing(): void {
    this.isErrorProcessingStopped = true;
  }

  /** For a caller that uses the good items of a partial success: from now on the answer has no errors. */
  forgetErrors(): void {
    const result = this.decoded?.result;
    if (isRecord(result) && Array.isArray(result.errors)) result.errors.length = 0;
    this.#codes = [];
  }
}

/** The errors of an answer as they go to `failure`: the one of the whole call, or the list of failed items. */
export function errorsOf(answer: Answer | undefined): CallErrors | undefined {
  if (answer?.error) return answer.error;
  const errors = isRecord(answer?.result) ? answer.result.errors : undefined;
  if (Array.isArray(errors)) return errors.length > 0 ? (errors as api.Error[]) : undefined; // the server's own list
  return isRecord(errors) ? (errors as CallError) : undefined;
}

export function listErrors(errors: CallErrors | undefined): (CallError | api.Error)[] {
  if (!errors) return [];
  return Array.isArray(errors) ? errors : [errors];
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
