const RELOGIN_PORT = 2443;
const RECONNECT_DELAY = 5000;

/** Only `http` and `https` lead anywhere: a script address would run in the page that holds the password. */
export function isWebAddress(address: unknown): address is string {
  if (typeof address !== 'string' || !address || !URL.canParse(address, location.href)) return false;
  return /^https?:$/.test(new URL(address, location.href).protocol);
}

/** Sends the browser to an address with the fields of a form. */
export function postToUrl(address: string, fields: Readonly<Record<string, string>>, method = 'get'): void {
  if (!isWebAddress(address)) return;
  const form = Object.assign(document.createElement('form'), { method, action: address, hidden: true });
  const submit = form.submit.bind(form); // a field named "submit" would hide it
  const input = ([name, value]: [string, string]) =>
    Object.assign(document.createElement('input'), { type: 'hidden', name, value });
  form.append(...Object.entries(fields).map(input));
  document.body.append(form);
  submit();
}

export function getCookie(name: string): string {
  const found = document.cookie.split(/;\s*/).find((entry) => entry.startsWith(`${name}=`));
  return found?.slice(name.length + 1) ?? '';
}

/** The channel by which the server sends a waiting page on, once its user has signed in elsewhere. It never gives up. */
export function websocketConnect(port = RELOGIN_PORT, go = (url: string) => location.assign(url)): void {
  const socket = new WebSocket(`wss://${location.hostname}:${port}`, 'sso-relogin');
  socket.addEventListener('open', () => socket.send(getCookie('relogin_id')));
  socket.addEventListener('close', () => setTimeout(() => websocketConnect(port, go), RECONNECT_DELAY));
  socket.addEventListener('message', ({ data }) => {
    const url = urlIn(data);
    if (isWebAddress(url)) go(url);
  });
}

function urlIn(message: string): unknown {
  try {
    return JSON.parse(message).url;
  } catch {
    return undefined;
  }
}
