/*
 * Sends a request by `fetch` and turns an answer, a failure, the timeout or an abort into a single
 * call of `done`. Whichever comes first passes `end`; `isOver` drops the others.
 */
import { reportFault } from '../../../ui/faults.ts';
import type { HttpAnswer, HttpClient } from './http.ts';

/** For requests that outlive the page, and from Node, where there is no page. Reports no progress. */
export const fetchHttp: HttpClient = {
  send({ url, method, headers, body, timeout, keepalive }, done) {
    const controller = new AbortController();
    let isOver = false;
    const end = (answer: Partial<HttpAnswer>) => {
      if (isOver) return;
      isOver = true;
      clearTimeout(timer);
      // Stops the `fetch` after a timeout or an abort. Its rejection then becomes an empty answer,
      // which `isOver` drops.
      controller.abort();
      done({ status: 0, statusText: '', responseText: '', getResponseHeader: () => null, ...answer });
    };
    const timer = setTimeout(() => end({ timedout: true }), timeout);
    fetch(url, { method, headers, body, keepalive, signal: controller.signal })
      .then(async (response) => {
        const { status, statusText } = response;
        // Read inside the chain, so the timeout covers the body too, and a connection that breaks
        // halfway gives status 0 instead of half a text.
        const responseText = await response.text();
        return { status, statusText, responseText, getResponseHeader: (name: string) => response.headers.get(name) };
      })
      .catch(() => ({}))
      .then(end)
      .catch(reportFault);
    return () => end({ status: -1 });
  },
};
