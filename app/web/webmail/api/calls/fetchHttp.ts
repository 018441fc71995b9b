import type { HttpAnswer, HttpClient } from './http.ts';

/** Requests from Node, for tests and tools that call a real server without a page. Reports no progress. */
export const fetchHttp: HttpClient = {
  send({ url, method, headers, body, timeout }, done) {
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
    fetch(url, { method, headers, body, signal: controller.signal })
      .then(async (response) => {
        const { status, statusText } = response;
        const responseText = await response.text();
        end({ status, statusText, responseText, getResponseHeader: (name) => response.headers.get(name) });
      })
      .catch(() => end({}));
    return () => end({ status: -1 });
  },
};
