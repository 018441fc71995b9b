// The two homes of the custom-repeat form: a popover in the older look, a window in the newer one.

import { Button } from '../../../../ui/buttons/Button.ts';
import { FloatingPanel } from '../../../../ui/floating/FloatingPanel.ts';
import { Window } from '../../../../ui/floating/Window.ts';
import { tr } from '../../../locale/translate.ts';
import { RecurrenceDetailPanel } from './RecurrenceDetailPanel.ts';
import type { RecurrenceRule } from './RecurrenceRule.ts';

type TakeRule = (rule: RecurrenceRule) => void;

/** Hands over every valid change at once. Only Esc closes it while the form is invalid. */
export class RecurrenceDetailPopover extends FloatingPanel {
  static override readonly cls: string = 'panel floatingPanel recurrenceDetailPopover';
  static override readonly autoFocus: boolean = false;

  readonly detailPanel = this.add(new RecurrenceDetailPanel());

  /**
   * Both `rulechange` and `close` pass the rule on, so `take` may get the same rule twice and has
   * to cope with an equal one.
   */
  constructor(take: TakeRule) {
    super({ alignOrder: ['right', 'bottom', 'top', 'left'], handleKeys: true }, 'hide');
    this.el.setAttribute('aria-label', tr('Edit repeat settings', 'calendar'));
    this.defaultFocus = this.detailPanel;
    this.detailPanel.on('rulechange', take);
    // An invalid form answers false, which keeps the popover open, so the `close` handler below
    // gets only valid rules.
    this.on('beforeclose', () => this.detailPanel.validate());
    this.on('close', () => take(this.detailPanel.getValue()));
  }

  openBy(button: Button): void {
    this.toggleBy(button);
  }

  /**
   * Enter goes through `close` and thus through validation and the final hand-over.
   */
  protected override onEnterKey(event: KeyboardEvent): void {
    if (useKey(event)) this.close();
  }

  /**
   * `hide` goes past the validation, so Esc works with an invalid form too. Changes handed over
   * earlier stay in force.
   */
  protected override onEscKey(event: KeyboardEvent): void {
    if (useKey(event)) this.hide();
  }
}

/** Hands the rule over on Save, which an invalid form refuses. */
export class RecurrenceDetailWindow extends Window {
  static override readonly alias: string = 'recurrenceDetailWindow';
  static override readonly cls: string = 'panel window recurrenceDetailWindow';

  readonly detailPanel = this.add(new RecurrenceDetailPanel());

  constructor(take: TakeRule) {
    super({ title: tr('Custom recurrence', 'calendar'), closable: true, draggable: false, closeAction: 'hide' });
    this.defaultFocus = this.detailPanel;
    // `take` runs before `hide`, and an invalid form stops both, so the window stays open with its
    // errors.
    const save = () => {
      if (!this.detailPanel.validate()) return;
      take(this.detailPanel.getValue());
      this.hide();
    };
    const [saveText, cancelText] = [tr('Save', 'common'), tr('Cancel', 'common')];
    // As the default button it also answers Enter in the form.
    this.footer.add(new Button({ itemId: 'btnSave', cls: 'shownLast', text: saveText, isDefault: true, run: save }));
    // Nothing was handed over before Save, so hiding is enough to drop the input.
    this.footer.add(new Button({ itemId: 'btnCancel', text: cancelText, isCancel: true, run: () => this.hide() }));
  }

  /**
   * Takes the button only to be called like the popover, which is aligned to it; a window isn't.
   */
  openBy(_button: Button): void {
    this.show();
  }
}

/**
 * Combinations with Alt are left to others. A key that is used goes no further, so the editor
 * behind doesn't react to the same Enter or Esc.
 */
function useKey(event: KeyboardEvent): boolean {
  if (event.altKey) return false;
  event.preventDefault();
  event.stopPropagation();
  return true;
}

declare global {
  interface ComponentAliases {
    recurrenceDetailWindow: RecurrenceDetailWindow;
  }
}
