/*
 * Shows one call from dialling until it is destroyed. The call's events drive the window: each
 * state asks for a new rendering, and the first connected one switches to the small layout with a
 * clock. The buttons only ask the call to hang up; its destruction is what closes the window.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Window } from '../../../ui/floating/Window.ts';
import { child, html } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import './calls.css';
import { calleeOf, type DialRecord } from './DialRecord.ts';
import { elapsedText } from './elapsedText.ts';
import type { RunningCall } from './RunningCall.ts';

/** Shows a call's state while it lasts. Once connected it moves into the corner. */
export class CallProgressDialog extends Window {
  readonly #call: RunningCall;
  readonly #callee: string;
  readonly #smallHangUp: Button;
  /**
   * Undefined until the first connected state, so it also tells whether the switch has been made.
   */
  #connectedAt: number | undefined;

  constructor(call: RunningCall, record: DialRecord) {
    const callee = calleeOf(record);
    super({ cls: 'callProgressDlg', modal: false, title: tr('Calling to %1', 'click2call', { t_args: [callee] }) });
    this.#call = call;
    this.#callee = callee;
    const text = tr('Hang up', 'click2call');
    const hangUp = { cls: 'hangUp', iconCls: 'hangUpIcon', run: () => call.hangUp() };
    this.#smallHangUp = this.own(new Button({ ...hangUp, tooltip: text, hidden: true }));
    this.footer.add(new Button({ ...hangUp, text, isCancel: true }));
    this.listen(call, 'statechange', (state) => {
      // Without the second condition, a repeated connected state would restart the clock and add
      // another ticking timer.
      if (state === 'OcsConnected' && this.#connectedAt === undefined) this.#showConnected();
      this.requestUpdate();
    });
    this.listen(call, 'destroy', () => this.close());
  }

  protected override template() {
    // a timer isn't read out every second
    const role = this.#call.state === 'OcsConnected' ? 'timer' : 'status';
    return html`<span class="icon call" aria-hidden="true"></span>
      <p class="callState" role=${role}>${this.#stateText()}</p>${child(this.#smallHangUp)}`;
  }

  #stateText(): string {
    const { state } = this.#call;
    if (state === 'OcsPickUp') return tr('Pick up the handset…', 'click2call');
    if (state === 'OcsRinging') return tr('Ringing…', 'click2call');
    // With a connection made 65 seconds ago this reads "1:05"; without a start time it reads
    // "0:00".
    return `${tr('Elapsed time:', 'click2call')} ${elapsedText(Date.now() - (this.#connectedAt ?? Date.now()))}`;
  }

  #showConnected(): void {
    // Asked before the footer is hidden, because a focused button loses the focus when it
    // disappears.
    const hadFocus = this.footer.el.contains(document.activeElement);
    this.#connectedAt = Date.now();
    this.every(1000, () => this.requestUpdate());
    this.#smallHangUp.show();
    if (hadFocus) this.#smallHangUp.focus();
    this.footer.hide();
    this.el.classList.add('small');
    this.header.el.classList.add('smallHeader');
    this.setTitle(this.#callee);
    this.center(); // forgets where the user has dragged it, so that the style sheet can place it
  }
}
