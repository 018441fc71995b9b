import { fetchHttp } from './fetchHttp.ts';

/** The one place where requests touch the page. Anything with a `send` can stand in for it. */
export interface HttpClient {
  /** Calls `done` exactly once, also after an abort, and then at once. Returns the function that aborts. */
  send(request: HttpRequest, done: (answer: HttpAnswer) => void): () => void;
}

export interface HttpRequest {
  url: string;
  method: string;
  headers: Record<string, string>;
  body: string | Blob;
  /** Milliseconds. */
  timeout: number;
  /** It outlives the page, if it is small enough. */
  keepalive?: boolean;
  /** Bytes sent so far. */
  onProgress?(progress: UploadProgress): void;
}

export interface UploadProgress {
  loaded: number;
  /** 0 when it isn't known. */
  total: number;
}

export interface HttpAnswer {
  /** 0 when no answer came, -1 when the request was aborted. */
  status: number;
  statusText: string;
  responseText: string;
  getResponseHeader(name: string): string | null;
  /** A line for each: name, colon, value. */
  getAllResponseHeaders?(): string;
  timedout?: boolean;
}

/** Browsers refuse more for all requests together that are under way and may outlive the page. Bytes. */
const MOST_KEPT_ALIVE = 65_536;
let keptAlive = 0;

/** By `XMLHttpRequest`, because `fetch` doesn't report the progress of an upload. */
export const pageHttp: HttpClient = {
  send(request, done) {
    const size = request.keepalive ? new Blob([request.body]).size : Infinity;
    if (keptAlive + size <= MOST_KEPT_ALIVE) {
      keptAlive += size;
      return fetchHttp.send(request, (answer) => {
        keptAlive -= size;
        done(answer);
      });
    }
    const xhr = new XMLHttpRequest();
    const end = (status: number, timedout = false) =>
      done({
        status,
        statusText: xhr.statusText,
        responseText: status > 0 ? xhr.responseText : '',
        getResponseHeader: (name) => xhr.getResponseHeader(name),
        getAllResponseHeaders: () => xhr.getAllResponseHeaders(),
        timedout,
      });
    xhr.onload = () => end(xhr.status);
    xhr.onerror = () => end(0);
    xhr.ontimeout = () => end(0, true);
    xhr.onabort = () => end(-1);
    if (request.onProgress) {
      xhr.upload.onprogress = (event) =>
        request.onProgress?.({ loaded: event.loaded, total: event.lengthComputable ? event.total : 0 });
    }
    xhr.open(request.method, request.url);
    xhr.timeout = request.timeout;
    for (const [name, value] of Object.entries(request.headers)) xhr.setRequestHeader(name, value);
    xhr.send(request.body);
    return () => xhr.abort();
  },
};
