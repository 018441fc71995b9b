import { type HttpAnswer, pageHttp } from '../../../../webmail/api/calls/http.ts';
import { tr } from '../../../../webmail/locale/translate.ts';
import { tokenFromCookie } from '../../../../webmail/login/address.ts';
import { lib } from '../namespace.ts';
import { t_htmlEncode } from '../start/helpers.ts';
import { t_jsonDecode } from '../values/texts.ts';
import { isRecord, type Tree, walk } from '../values/tree.ts';

export interface AjaxResponse {
  /** Its status is -1 for an aborted request, and 0 when no answer came. */
  t_xhrResponse: HttpAnswer;
  /** Of a call: its result, or the server's error. */
  t_result?: Tree;
  t_error?: Tree;
}

export interface RequestOwner {
  /** The functions that abort its pending requests. */
  _t_ajaxRequestStack?: (() => void)[];
}

export interface AjaxRequest<P = undefined> {
  /** Makes it a call of the server's interface; without it the text at `t_url` is fetched. */
  t_jsonRpc?: { method: string; params?: object };
  t_url?: string;
  t_method?: string;
  /** Called exactly once, also after a failure or an abort. */
  t_callback?(response: AjaxResponse, success: boolean, params: P): void;
  t_callbackParams?: P;
  t_scope?: object;
  /** Answering true says that the failure is dealt with, and no alert is shown. */
  t_onError?(response: AjaxResponse): boolean;
  t_requestOwner?: RequestOwner;
  /** An empty text shows no alert. */
  t_errorMessages?: { t_invalidResponse?: string };
}

const TIMEOUT = 120_000;
const ABORTED = -1;

/** The library's request layer. A failed request shows one alert, unless its caller deals with it. */
class Ajax {
  /** Where calls go, relative to the page. */
  t_url = 'api/jsonrpc/';

  #calls = 0;
  /** The messages that are shown or waiting: a page that polls must not pile up the same one. */
  readonly #alerts = new Set<string>();

  t_request<P = undefined>(request: AjaxRequest<P>): void {
    const { t_jsonRpc: call, t_requestOwner: owner } = request;
    const token = tokenFromCookie(document.cookie, lib.t_engineConstants?.t_TOKEN_NAME);
    const headers = { Accept: 'application/json-rpc', 'Content-Type': 'application/json', 'X-Token': token ?? '' };
    const abort = pageHttp.send(
      {
        url: request.t_url ?? this.t_url,
        method: (request.t_method ?? 'post').toUpperCase(),
        headers: call ? headers : {},
        body: call ? JSON.stringify({ jsonrpc: '2.0', id: ++this.#calls, params: {}, ...call }) : '',
        timeout: TIMEOUT,
      },
      (answer) => {
        if (owner) owner._t_ajaxRequestStack = owner._t_ajaxRequestStack?.filter((other) => other !== abort);
        this.#complete(request, answer);
      },
    );
    if (owner) (owner._t_ajaxRequestStack ??= []).push(abort);
  }

  t_abortAllPendingRequests(owner: RequestOwner): void {
    for (const abort of owner._t_ajaxRequestStack ?? []) abort();
  }

  #complete<P>(request: AjaxRequest<P>, answer: HttpAnswer): void {
    const response: AjaxResponse = { t_xhrResponse: answer };
    const body = request.t_jsonRpc && t_jsonDecode(answer.responseText);
    if (isRecord(body) && isRecord(body.error)) response.t_error = body.error;
    else if (isRecord(body) && isRecord(body.result)) response.t_result = body.result;
    const success = answer.status === 200 && (!request.t_jsonRpc || response.t_result !== undefined);
    const isQuiet = success || answer.status === ABORTED || request.t_onError?.call(request.t_scope, response) === true;
    try {
      // a caller that wants parameters back has given them
      request.t_callback?.call(request.t_scope, response, success, request.t_callbackParams as P);
    } finally {
      // after the callback has lifted its mask, so that the box finds the focus where the user had it
      if (!isQuiet) this.#alert(messageOf(response, request.t_errorMessages?.t_invalidResponse));
    }
  }

  #alert(message: string): void {
    if (!message || this.#alerts.has(message)) return;
    this.#alerts.add(message);
    lib.t_alert({
      t_icon: 'error',
      t_title: tr('Error', 'wlibAlerts'),
      t_msg: t_htmlEncode(message),
      t_callback: () => this.#alerts.delete(message),
    });
  }
}

export const t_ajax: Ajax = new Ajax();

/** As plain text. */
function messageOf({ t_error, t_xhrResponse }: AjaxResponse, invalid?: string): string {
  if (t_xhrResponse.status === 0) return tr('Server is not responding', 'common');
  if (typeof t_error?.message !== 'string' || !t_error.message) {
    return invalid ?? tr('The server has sent an invalid response.', 'wlibAjax');
  }
  const values = walk(t_error, ['data', 'messageParameters', 'positionalParameters']);
  return tr(t_error.message, 'serverMessage', {
    t_args: Array.isArray(values) ? values : [],
    t_pluralityBy: Number(walk(t_error, ['data', 'messageParameters', 'plurality']) ?? 1),
  });
}
