import type * as api from '../../api/api.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';

/** Whether a contact is to be saved: one without any name only after a question. */
export async function onBeforeContactSave(values: api.Contact): Promise<boolean> {
  if (values.firstName || values.middleName || values.surName || values.nickName || values.companyName) return true;
  const answer = await msg().askUser({
    title: tr('Contact name is not specified', 'contacts'),
    msg: tr('Are you sure you want to save it?', 'contacts'),
    icon: 'question',
    buttons: 'YESNO',
    buttonText: { yes: tr('Save', 'common'), no: tr('Continue Editing', 'contacts') },
  });
  return answer === 'yes';
}
