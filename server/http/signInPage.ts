/**
 * Builds a sign-in page as one string of HTML without any script, which posts the name, the
 * password and the CSRF token to the login address. A reason code can add one of the fixed
 * messages above the fields.
 */
const REASONS = new Map([
  ['failure', 'The user name or the password is wrong.'],
  ['denied', 'Your administrator has closed this account.'],
  ['expired', 'Your session has ended. Please sign in again.'],
]);

/** A plain form for the time before the client has been built. */
export function bareSignInPage(token: string, reason: string | null): string {
  // A missing or unknown reason finds no message, and the page then has no alert. The reason
  // itself never gets into the markup.
  const message = REASONS.get(reason ?? '');
  // The token is put between the quotes of an attribute as it is, so callers must pass one without
  // characters that HTML treats specially.
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Sign in</title>
<style>
  body { font: 15px/1.5 system-ui, sans-serif; background: #f6f7f9; color: #1c2330; display: grid; min-height: 90vh }
  form { margin: auto; width: 300px; padding: 32px; background: #fff; border: 1px solid #e5e8ec; border-radius: 12px }
  h1 { margin: 0 0 16px; font-size: 20px }
  label { display: block; margin: 12px 0 }
  input { box-sizing: border-box; width: 100%; padding: 8px 10px; font: inherit; border: 1px solid #c5cbd5; border-radius: 6px }
  button { width: 100%; margin-top: 12px; padding: 9px; font: inherit; color: #fff; background: #133d69; border: 0; border-radius: 6px }
  p { color: #a3261d }
</style>
<form method="post" action="/webmail/login/">
  <h1>Sign in</h1>
  ${message ? `<p role="alert">${message}</p>` : ''}
  <label>User name <input name="dedov_username" autocomplete="username" required autofocus></label>
  <label>Password <input name="dedov_password" type="password" autocomplete="current-password" required></label>
  <input name="csrf_token" type="hidden" value="${token}">
  <button>Sign in</button>
</form>
</html>
`;
}
