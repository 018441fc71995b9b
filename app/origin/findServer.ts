import { request } from 'node:http';
import { ServerAgent } from './ServerAgent.ts';
import { parseServer } from './serverAddress.ts';

const TIMEOUT = 10_000;

type Finding = 'found' | 'absent' | 'timedOut';

/**
 * Looks for the groupware server of a mail domain, at the domain itself and at "mail." before it. The user's password
 * will be sent there, so only https with a trusted certificate is accepted.
 */
export async function findServer(domain: string, ask = probe): Promise<{ server?: string; isTimedOut?: boolean }> {
  if (/[:/]/.test(domain)) return {};
  const candidates = [domain, `mail.${domain}`].flatMap((name) => parseServer(name) ?? []);
  const findings = candidates.map((server) => ask(server));
  for (const [n, finding] of findings.entries()) {
    if ((await finding) === 'found') return { server: candidates[n].origin };
  }
  return { isTimedOut: (await Promise.all(findings)).includes('timedOut') };
}

/** Without a session the server refuses the call, but in its own language. */
export function probe(server: URL): Promise<Finding> {
  const agent = new ServerAgent(server, async () => false);
  const signal = AbortSignal.timeout(TIMEOUT);
  const headers = { Host: server.host, 'Content-Type': 'application/json', Accept: 'application/json-rpc' };
  return new Promise<Finding>((done) => {
    signal.addEventListener('abort', () => done('timedOut'));
    request({ agent, method: 'POST', path: '/webmail/api/jsonrpc/', headers }, (answer) =>
      done(answer.headers['content-type']?.startsWith('application/json-rpc') ? 'found' : 'absent'),
    )
      .on('error', () => done('absent'))
      .end(JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'Version.getProductVersion', params: {} }));
  }).finally(() => agent.destroy());
}
