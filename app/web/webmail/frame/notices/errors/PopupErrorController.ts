import { Button } from '../../../../ui/buttons/Button.ts';
import { Component } from '../../../../ui/Component.ts';
import { environment } from '../../../../ui/environment.ts';
import { child, html } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import { withColon } from '../../../locale/withColon.ts';
import { BelowTopBar } from '../status/BelowTopBar.ts';
import './PopupErrorController.css';

class ErrorBar extends Component {
  static override readonly cls: string = 'popup_error-container';

  readonly close = this.own(
    new Button({ iconCls: 'closeIcon', cls: 'popup-error-close', isFlat: true, tooltip: environment.texts.close }),
  );
  text = '';

  constructor() {
    super();
    this.el.setAttribute('role', 'alert');
    this.el.dataset.notices = ''; // stays in reach beside a dialog
    const place = new BelowTopBar(this.el);
    place.start();
    this.own(() => place.stop());
  }

  protected override template() {
    return html`<div class="popup-error-inner">
      <span class="popup-error-lbl"><span class="icon error" aria-hidden="true"></span>${withColon(tr('error', 'common', { t_comment: 'begins a red bar; a colon and the message follow' }))}</span>
      <span class="popup-error selectable">${this.text}</span>${child(this.close)}
    </div>`;
  }
}

let bar: ErrorBar | undefined;

/** A red bar across the window with an error, until the user or the code closes it. */
export const PopupErrorController = {
  /** The text takes the place of one that is shown. */
  open(text: string): void {
    if (!bar) {
      bar = new ErrorBar();
      bar.close.on('click', () => PopupErrorController.close());
      bar.mount(document.body);
    }
    bar.text = text;
    bar.update();
  },

  close(): void {
    bar?.destroy();
    bar = undefined;
  },
};
