import { Button } from '../../../../ui/buttons/Button.ts';
import { environment } from '../../../../ui/environment.ts';
import { type AnswerButton, MessageBox } from '../../../../ui/floating/MessageBox.ts';
import { _t_addDedovProperty } from '../values/mapping.ts';
import { _T_BaseComponent } from './BaseComponent.ts';
import { scriptMarkup, showTooltips } from './topLevel.ts';

export interface BoxContent {
  t_title?: string;
  t_msg?: string;
  t_icon?: string;
  /** The buttons of a confirmation; an empty caption means the default text. Missing: OK alone. */
  t_buttons?: Partial<Record<`t_${AnswerButton}`, string>>;
  t_defaultButton?: string;
}

const BUTTONS = ['ok', 'yes', 'no', 'cancel'] as const;
/** Enter gives the most harmless answer that is offered, unless the caller names another. */
const HARMLESS_FIRST = ['no', 'cancel', 'ok', 'yes'] as const;
const ICONS = ['info', 'warning', 'question', 'error'] as const;

/** The page's one box for alerts and confirmations. It shows what it is given; the queue is in `alerts.ts`. */
export class _T_MessageBox extends _T_BaseComponent<MessageBox> {
  t_show(content: BoxContent, onClose: (answer: AnswerButton) => void): void {
    const { t_buttons, t_defaultButton, t_icon, t_msg, t_title } = content;
    if (t_buttons) _t_addDedovProperty(this.t_extWidget, { t_defaultButton });
    const buttons = BUTTONS.filter((id) => (t_buttons ? t_buttons[`t_${id}`] !== undefined : id === 'ok'));
    const wanted = t_defaultButton?.toLowerCase().replace(/^t_/, '');
    this.t_extWidget.show({
      title: t_title,
      msg: scriptMarkup(t_msg),
      icon: ICONS.find((icon) => icon.toUpperCase() === t_icon),
      buttons,
      buttonText: Object.fromEntries(buttons.map((id) => [id, t_buttons?.[`t_${id}`]])),
      defaultButton: buttons.find((id) => id === wanted) ?? HARMLESS_FIRST.find((id) => buttons.includes(id)),
      fn: (answer) => onClose(answer === 'close' ? 'cancel' : answer),
    });
  }

  protected _t_build(): MessageBox {
    const box = new MessageBox();
    const tooltip = environment.texts.close;
    box.el.classList.add('libraryBox');
    box.header.tools.add(
      new Button({ iconCls: 'closeIcon', cls: 'headerCloseIcon', isFlat: true, tooltip, run: () => box.hide() }),
    );
    showTooltips(box);
    return box;
  }
}
