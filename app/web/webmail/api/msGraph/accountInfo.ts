import * as api from '../api.ts';

export interface AccountInfo {
  linked: boolean;
  /** The link exists, but has expired. */
  needsRelink: boolean;
  userName: string;
  /** The request failed; no message has been shown. */
  requestFailed: boolean;
}

/** Whether a Microsoft account is linked. The folder list asks this, so the call can't wait for it. */
export async function getAccountInfo(): Promise<AccountInfo> {
  const { ok, result } = await api.attempt(
    api.Integration.getMicrosoftAccountInfo({ precedesFolderList: true, quiet: true }),
  );
  return { linked: false, needsRelink: false, userName: '', ...result?.info, requestFailed: !ok };
}
