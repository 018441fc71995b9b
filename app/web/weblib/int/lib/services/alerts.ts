import type { AnswerButton } from '../../../../ui/floating/MessageBox.ts';
import { lib } from '../namespace.ts';
import { _t_createFinallySequence } from '../start/helpers.ts';
import { _t_addEllipsisToLongWords } from '../values/texts.ts';
import { _T_MessageBox, type BoxContent } from '../wrapper/MessageBox.ts';

/** A box that is closed without a button answers `cancel`. */
type Callback = (answer: AnswerButton) => unknown;

export interface AlertConfig {
  t_title?: string;
  /** Markup: the caller encodes what comes from outside. */
  t_msg?: string;
  t_callback?: Callback;
  t_scope?: object;
  /** `info`, `warning`, `question` or `error`, in any letter case. */
  t_icon?: string;
}

export interface ConfirmConfig extends AlertConfig {
  /** False by default. */
  t_defaultButton?: string;
  /** Adds Cancel to Yes and No. */
  t_isCancelable?: boolean;
  /** Exactly these buttons, with these captions. */
  t_buttons?: BoxContent['t_buttons'];
}

export type QueuedBox = AlertConfig & BoxContent;

/** Queues a message with an OK button; the page has one box, so each waits for those before it. */
export function t_alert(config: AlertConfig): void;
export function t_alert(title: string, msg?: string, callback?: Callback, scope?: object): void;
export function t_alert(first: AlertConfig | string, t_msg?: string, t_callback?: Callback, t_scope?: object): void {
  const alert = typeof first === 'object' ? first : { t_title: first, t_msg, t_callback, t_scope };
  enqueue(alert, 'INFO');
}

/** Asks a question. It waits among the alerts, so that neither takes the box from the other. */
export function t_confirm(config: ConfirmConfig): void;
export function t_confirm(
  title: string,
  msg: string,
  callback?: Callback,
  scope?: object,
  defaultButton?: string,
  isCancelable?: boolean,
): void;
export function t_confirm(
  first: ConfirmConfig | string,
  msg = '',
  t_callback?: Callback,
  t_scope?: object,
  t_defaultButton?: string,
  t_isCancelable?: boolean,
): void {
  const config: ConfirmConfig =
    typeof first === 'object'
      ? first
      : { t_title: first, t_msg: _t_addEllipsisToLongWords(msg), t_callback, t_scope, t_defaultButton, t_isCancelable };
  const standard = { t_yes: '', t_no: '', ...(config.t_isCancelable && { t_cancel: '' }) };
  enqueue({ ...config, t_buttons: config.t_buttons ?? standard }, 'QUESTION');
}

export function _t_showAlertFromStack(): void {
  const [first] = lib._t_alertStack;
  if (!first) return;
  _t_initMsgBoxManager().t_show(first, (answer) => {
    try {
      first.t_callback?.call(first.t_scope ?? globalThis, answer);
    } finally {
      _t_showAlertFromStack(); // the box reports a callback that fails
    }
  });
}

export function _t_removeAlertFromStack(): void {
  lib._t_alertStack.shift();
}

/** The page's one box, which stays above all dialogs and masks. */
export function _t_initMsgBoxManager(): _T_MessageBox {
  lib._t_windowManager._t_messageBox ??= new _T_MessageBox();
  return lib._t_windowManager._t_messageBox;
}

/** What the records held before they were first queued: a caller may queue the same record again. */
const ownCallbacks = new WeakMap<Callback, Callback>();

function enqueue(box: QueuedBox, icon: string): void {
  const given = box.t_callback && (ownCallbacks.get(box.t_callback) ?? box.t_callback);
  const own: Callback = given ?? (() => undefined);
  box.t_icon = (box.t_icon ?? icon).toUpperCase();
  box.t_callback = _t_createFinallySequence(own, _t_removeAlertFromStack);
  ownCallbacks.set(box.t_callback, own);
  if (lib._t_alertStack.push(box) === 1) _t_showAlertFromStack();
}
