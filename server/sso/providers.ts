/*
 * Lists the identity providers for the login page and plays their pages. The first step shows a
 * form, the second, `check`, compares the password and redirects to the consumer address with a
 * new ticket. Both steps carry that address and the relay state along as fields, as nothing is
 * stored between them.
 */
import type { IncomingMessage } from 'node:http';
import type { IdentityProvider } from '../../app/web/shared/sso_login/settings.ts';
import { t_htmlEncode } from '../../app/web/webmail/locale/translate.ts';
import { type Answer, addressOf, readBody, redirect, textAnswer } from '../http/answer.ts';
import { plainPageOf } from '../http/plainPages.ts';
import type { Services } from '../http/services.ts';

export const PROVIDERS_PATH = '/idp/';
/** Where the server takes a provider's answer. */
export const CONSUMER_PATH = '/webmail/login/assertion';

const PROVIDERS = [
  { id: 'staff', name: 'Staff account', order: 1 },
  { id: 'partners', name: 'Partner login', order: 5, method: 'post' },
  { id: 'guild', name: "Builders' guild", order: 3, method: 'get' },
] as const;

/** @param RelayState is sent back with the answer, and identifies the browser that has asked */
export function identityProviders({ world }: Services, RelayState: string): IdentityProvider[] {
  // `id` goes into the address instead of the record: `guild` gets a `loginURL` that ends in
  // `/idp/guild`.
  return PROVIDERS.map(({ id, ...provider }) => ({
    ...provider,
    loginURL: `${world.pictureOrigin}${PROVIDERS_PATH}${id}`,
    parameters: { RelayState },
  }));
}

/** Stand-ins for identity providers, on the second origin. They have the same users and passwords as the server. */
export async function providerPage(services: Services, request: IncomingMessage): Promise<Answer> {
  const { pathname, searchParams } = addressOf(request);
  // `/idp/staff/check` gives `staff` and `check`; `/idp/staff` leaves `step` undefined.
  const [id, step] = pathname.slice(PROVIDERS_PATH.length).split('/');
  const provider: (Partial<IdentityProvider> & { name: string }) | undefined = PROVIDERS.find((one) => one.id === id);
  if (!provider || !services.site.singleSignOn) return textAnswer(404, 'Not found.');
  // The form is posted whatever the provider's own method is; that method counts for the first
  // step, where `staff` names none and gets `get`.
  const method = step ? 'post' : (provider.method ?? 'get');
  if (request.method?.toLowerCase() !== method) return textAnswer(405, 'Not allowed.');
  const fields = method === 'get' ? searchParams : new URLSearchParams(String(await readBody(request, 100_000)));
  const field = (name: string) => fields.get(name) ?? '';
  const consumer = field('AssertionConsumerURL');
  // Checked on both steps, because the address comes back from the browser with the form. Passing
  // also means that it has no query yet, so `?ticket=` can be appended below.
  if (!isConsumer(services, consumer)) return textAnswer(400, 'This provider signs nobody in at that address.');

  const account = step ? services.world.account(field('username')) : undefined;
  // An unknown user and a wrong password both fall through to the form with the same message.
  if (account && account.data.password === field('password'))
    return redirect(`${consumer}?ticket=${services.sso.issueTicket(account, field('RelayState'))}`);
  const hidden = (name: string) => `<input type="hidden" name="${name}" value="${t_htmlEncode(field(name))}">`;
  return plainPageOf(
    t_htmlEncode(provider.name),
    `${step ? '<p role="alert">The user name or the password is wrong.</p>' : ''}
<form method="post" action="${PROVIDERS_PATH}${id}/check">
  ${hidden('AssertionConsumerURL')}${hidden('RelayState')}
  <p><label>User name <input name="username" autofocus></label></p>
  <p><label>Password <input name="password" type="password"></label></p>
  <button>Continue</button>
</form>`,
  );
}

/** A ticket goes to this server only. */
function isConsumer({ hosts, ports }: Services, address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { hostname, origin, port, protocol } = new URL(address);
  // `URL` leaves `port` empty for a scheme's default, hence 443 or 80. Without an encrypted
  // address `ports.https` is undefined, so no https address passes.
  const isOwnPort =
    Number(port || (protocol === 'https:' ? 443 : 80)) === ports[protocol === 'https:' ? 'https' : 'http'];
  // Comparing the whole text refuses what the parts would let through, such as a query or a user
  // name in the address.
  return hosts.has(hostname) && isOwnPort && address === origin + CONSUMER_PATH;
}
