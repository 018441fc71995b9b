import { Timer } from '../../../ui/timers.ts';
import type { Ajax } from '../calls/Ajax.ts';
import { CallResponse } from '../calls/CallResponse.ts';
import { isExpectedLoss } from '../calls/OwnWrites.ts';
import type { RequestInFlight } from '../calls/RequestInFlight.ts';
import type { CallError, JsonRpcRequest } from '../calls/types.ts';
import { ErrorCodeSessionExpired } from '../catalogue/consts.ts';
import type { Division, Params } from './divide.ts';
import { failureOf, joinByInputs, joinLists, type PartAnswer } from './join.ts';
import { MailPage } from './mailPages.ts';

/** What a split request needs of the layer that has made it. */
export interface PartSender {
  readonly ajax: Ajax;
  /** Sends a request to this owner's server as it is. */
  sendTo(owner: string, request: RequestInFlight): void;
  isOwn(owner: string): boolean;
  /** A read answers without this owner's rows. */
  reportMissing(owner: string, error: CallError): void;
  /** This owner's server has answered. */
  reportPresent(owner: string): void;
  /** The caller has got a part of the answer and goes on; a server that hangs must not take up ever more connections. */
  answeredEarly(original: RequestInFlight): void;
}

/** Milliseconds for which a caller who takes an early answer waits for others after the user's own server. */
const PATIENCE = 1000;

interface Part extends Division {
  request?: RequestInFlight;
  end?: PartEnd;
}

interface PartEnd extends PartAnswer {
  owner: string;
  response: CallResponse;
  isTransferred: boolean;
  /** The user has seen the error already, or isn't to see it. */
  isSilent: boolean;
}

/**
 * One call that concerns several owners: a request to each, and one answer for the caller. Each part passes the transport
 * by itself, so that a new login repeats only what was refused, and each part's own writes are known as such.
 */
export class SeparateRequests {
  readonly #original: RequestInFlight;
  readonly #call: JsonRpcRequest;
  readonly #parts: Part[];
  readonly #sender: PartSender;
  readonly #page: MailPage | undefined;
  #isOver = false;
  readonly #patience = new Timer(() => this.#answerEarly());

  constructor(
    original: RequestInFlight,
    call: JsonRpcRequest & { params: Params },
    divisions: Division[],
    sender: PartSender,
  ) {
    this.#original = original;
    this.#call = call;
    this.#parts = divisions;
    this.#sender = sender;
    this.#page = MailPage.fits(call.method) ? new MailPage(call.method, call.params) : undefined;
  }

  send(): void {
    this.#original.cancel = () => this.#abort();
    for (const part of this.#parts) this.#sendPart(part);
  }

  #sendPart(part: Part): void {
    const { headers, timeout, url } = this.#original.options;
    const asked = this.#page
      ? { method: 'Mails.get', params: this.#page.partOf(part.params) }
      : { params: part.params };
    part.end = undefined;
    part.request = {
      aborted: false,
      options: {
        url,
        timeout,
        headers: { ...headers },
        jsonData: { ...this.#call, ...asked },
        callback: (_options, isTransferred, response) => this.#completePart(part, isTransferred, response),
      },
    };
    if (!this.#isOver) this.#sender.sendTo(part.owner, part.request);
  }

  #completePart(part: Part, isTransferred: boolean, response: CallResponse): void {
    if (response.request.aborted) {
      this.#abort();
      return;
    }
    const { owner, positions } = part;
    const isSilent = response.isErrorProcessingStopped;
    response.stopErrorProcessing(); // only the joined answer is shown
    part.end = { answer: response.decoded ?? {}, isSilent, isTransferred, owner, positions, response };
    if (this.#isOver) return;
    const ends = this.#ends;
    if (ends.length < this.#parts.length) {
      const isServed = this.#original.options.early && this.#sender.isOwn(owner) && !failureOf(part.end);
      if (isServed) this.#patience.start(PATIENCE);
      return;
    }
    this.#patience.cancel();

    // the end of the user's session is that on every server: what they have refused meanwhile goes out again too
    const tokenOf = (one: Part) => one.request?.options.headers['X-Token'];
    const outdated = this.#parts.filter(
      (one) => one.end?.answer.error?.code === ErrorCodeSessionExpired && tokenOf(one) !== tokenOf(part),
    );
    for (const one of outdated) one.end = undefined;
    for (const one of outdated) this.#sendPart(one);
    if (outdated.length === 0) this.#answer(ends);
  }

  get #ends(): PartEnd[] {
    return this.#parts.flatMap(({ end }) => end ?? []);
  }

  #answerEarly(): void {
    const ends = this.#ends.filter((end) => !failureOf(end));
    const { options } = this.#original;
    const response = new CallResponse(ends[0].response, this.#original);
    // a copy, because callers change the records that they get
    response.decoded = { ...ends[0].answer, result: structuredClone(this.#join(ends)) };
    this.#sender.answeredEarly(this.#original);
    options.early?.call(options.scope, response);
  }

  #join(ends: readonly PartEnd[]): Params {
    return this.#page ? this.#page.join(ends) : joinLists(ends);
  }

  #answer(ends: readonly PartEnd[]): void {
    const failed = ends.filter((end) => failureOf(end));
    for (const end of ends) if (!failed.includes(end)) this.#sender.reportPresent(end.owner);
    const own = failed.find(({ owner }) => this.#sender.isOwn(owner));
    const isRead = ends[0].positions === undefined;
    if (failed.length === ends.length || (isRead && own)) {
      const told = own ?? failed.find(({ isSilent }) => !isSilent) ?? failed[0];
      this.#deliver(told, undefined, told.isSilent);
      return;
    }
    const base = ends.find((end) => !failureOf(end)) ?? ends[0];
    if (!isRead) {
      const isSilent = ends.every((end) => end.isSilent || !end.response.hasErrors());
      this.#deliver(base, joinByInputs(ends), isSilent && failed.length > 0);
      return;
    }
    this.#deliver(base, this.#join(ends), false);
    const missing = failed.find(({ isSilent }) => !isSilent);
    if (missing) this.#sender.reportMissing(missing.owner, failureOf(missing) ?? {});
  }

  /** Without a result the caller gets the part's answer unchanged. */
  #deliver(base: PartEnd, result: Params | undefined, isSilent: boolean): void {
    const original = this.#original;
    this.#isOver = true;
    original.cancel = undefined;
    const response = new CallResponse(base.response, original);
    response.decoded = result ? { ...base.answer, result } : base.answer;
    const isExpected = original.justChanged && isExpectedLoss(original.justChanged, response.decoded);
    if (isSilent || isExpected) response.stopErrorProcessing();
    this.#sender.ajax.deliver(original, base.isTransferred, response);
  }

  #abort(): void {
    if (this.#isOver) return;
    this.#isOver = true;
    this.#patience.cancel();
    for (const { request } of this.#parts) this.#sender.ajax.abort(request);
    this.#sender.ajax.endAborted(this.#original);
  }
}
