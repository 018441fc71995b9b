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
      done({ status: 0, statusText: '', responseText: '', getResponseHeader: () => null, ...answer });
      controller.abort();
    };
    const timer = setTimeout(() => end({ timedout: true }), timeout);
    fetch(url, { method, headers, body, keepalive, signal: controller.signal })
      .then(async (response) => {
        const { status, statusText } = response;
        const responseText = await response.text();
        end({ status, statusText, responseText, getResponseHeader: (name) => response.headers.get(name) });
      })
      .catch(() => end({}));
    return () => end({ status: -1 });
  },
};
