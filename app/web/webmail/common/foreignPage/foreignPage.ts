import type { CallResponse } from '../../api/calls/CallResponse.ts';

let show: ((response: CallResponse) => void) | undefined;

/** Behind a foreign page no code arrives either, so the dialog is fetched while the server can be reached. */
export async function loadForeignPageDialog(): Promise<void> {
  show = (await import('./ForeignHtmlDialog.ts')).showForeignPage;
}

/** Without the dialog's code the user still sees the call's own error. */
export function foreignPage(response: CallResponse): void {
  if (!show) return;
  response.stopErrorProcessing();
  show(response);
}
