import { type Message, MessageBox } from '../../../ui/floating/MessageBox.ts';
import type { Markup } from '../../../ui/render.ts';
import { UNREACHABLE_CODES } from '../../api/calls/attempt.ts';
import type { CallErrors } from '../../api/calls/types.ts';
import { tr } from '../../locale/translate.ts';
import { appInterface } from '../start/AppInterface.ts';
import { normalizeServerErrors, type ServerError, translateNormalizeServerErrors } from '../utils/errors.ts';

/** More errors than these are counted, not listed. */
const MOST_LISTED = 4;
const LISTED_OF_MORE = 2;
const SECONDS_SHOWN = 5;

type Callback = Message['fn'];

/** The message boxes of the client, with the display of what the server refuses. */
export class MsgImpl extends MessageBox {
  showServerError(message: Markup | Message, fn?: Callback, scope?: unknown): void {
    const title = tr('Server error', 'mail');
    if (isMessage(message)) this.showError({ ...message, title });
    else this.showError(title, message, fn, scope);
  }

  /** Errors of a failed call, or of the items that failed; a host may show them in its own way. */
  serverErrors(errors: CallErrors | ServerError, fn?: Callback, scope?: unknown, title?: string): void {
    appInterface.serverErrors({
      defaultFn: (...args: Parameters<MsgImpl['showServerErrors']>) => this.showServerErrors(...args),
      scope: this,
      args: [errors, fn, scope, title],
    });
  }

  showServerErrors(errors: CallErrors | ServerError, fn?: Callback, scope?: unknown, title?: string): void {
    const [first] = normalizeServerErrors(errors);
    if (!first) return;
    if (first.code !== undefined && UNREACHABLE_CODES.includes(first.code)) {
      // made by the client itself, in the user's language
      this.showError(tr('Server is not responding', 'common'), first.message, fn, scope, SECONDS_SHOWN);
      return;
    }
    const text = textOf(translateNormalizeServerErrors(errors));
    if (title) this.showError(title, text, fn, scope);
    else this.showServerError(text, fn, scope);
  }
}

function textOf(errors: readonly string[]): string {
  if (errors.length <= MOST_LISTED) return errors.join('\n');
  const rest = errors.length - LISTED_OF_MORE;
  const summary = tr('There [is|are] another %1 error [message|messages]!', 'common', {
    t_args: [rest],
    t_pluralityBy: rest,
  });
  return [...errors.slice(0, LISTED_OF_MORE), summary].join('\n');
}

function isMessage(value: Markup | Message): value is Message {
  return typeof value === 'object' && value !== null && 'msg' in value; // a template has no such member
}

let shared: MsgImpl | undefined;

/** The one message box of the window: further messages are queued. */
export function msg(): MsgImpl {
  return (shared ??= new MsgImpl());
}
