import type { Message } from '../../../ui/floating/MessageBox.ts';
import { tr } from '../../locale/translate.ts';
import { msg } from '../application/Msg.ts';
import { shortened } from '../utils/texts.ts';

const LONGEST_NAME = 30;

/** The warnings that all forms share. */
export const FormMsg = {
  /** After it the caret is in the first field of the form that is marked as wrong, and the field says why. */
  showInvalidFieldWarning(form: HTMLElement): void {
    const fields = form.querySelectorAll<HTMLElement>('[aria-invalid="true"]');
    fields[0]?.focus(); // the box gives the focus back to it
    const text = tr('The highlighted [field is|fields are] incorrect.', 'common', { t_pluralityBy: fields.length });
    msg().alert(tr('Validation Warning', 'common'), text);
  },

  /** `name` is that of the item whose editor is still open. */
  showFinishChangesMsg(name = ''): void {
    if (!name) {
      msg().alert(tr('Finish your changes to continue.', 'contacts'), '');
      return;
    }
    const short = shortened(name, LONGEST_NAME, '...');
    msg().alert(
      short,
      tr('Finish your changes to "%1" to continue.', 'calendar', {
        t_args: [short],
        t_comment: '%1 is the name of what is being edited',
      }),
    );
  },

  /** Asks before unsaved changes are left; `yes` gives them up. */
  showChangesWillBeLostConfirm(callback: Message['fn'], scope?: unknown): void {
    msg().show({
      title: tr('Discard changes?', 'module'),
      msg: tr('If you leave now, your changes will be lost.', 'module'),
      buttons: 'YESNO',
      buttonText: {
        yes: tr('Close Anyway', 'calendarEditPanel'),
        no: tr('Continue Editing', 'calendarEditPanel'),
      },
      defaultButton: 'no',
      icon: 'question',
      fn: callback,
      scope,
    });
  },
};
