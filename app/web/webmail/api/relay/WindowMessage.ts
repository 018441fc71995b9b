/** What windows may run in each other; nothing else is accepted. The names are those that travel. */
export const RELAYED_METHODS = [
  'ReloginStateChanged',
  'ChangeCertStoreStatusChanged',
  'LocalMailChacheChanged',
  'SendMessageToParent',
  'MailSent',
] as const;

export type RelayedMethod = (typeof RELAYED_METHODS)[number];

/** A message between windows of the client. */
export interface WindowMessage {
  /** The main window always sends "parent". */
  sourceWinName: string;
  /** "parent", "any" (every window but the sender) or the name of one window. */
  targetWinName?: string;
  method: string;
  params: Arguments;
}

export interface Arguments extends Array<unknown> {
  /** The number of arguments. */
  _length?: number;
}

export function isWindowMessage(data: unknown): data is WindowMessage {
  if (typeof data !== 'object' || data === null) return false;
  const { sourceWinName, method } = data as Partial<WindowMessage>; // anything may come; both are tested
  return isText(sourceWinName) && isText(method);
}

function isText(value: unknown): boolean {
  return typeof value === 'string' && value !== '';
}
