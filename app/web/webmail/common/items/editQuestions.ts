import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';
import type { EditQuestions } from './EditedRecord.ts';

export const editQuestions: EditQuestions = {
  async askAboutConflict({ canKeepBoth, differences }) {
    const texts = differences.map(({ label, theirs, deleted }) => `${label}:\n${theirs || deleted}`);
    const answer = await msg().askUser({
      title: tr('Changed elsewhere', 'common'),
      msg: [tr('This was changed elsewhere, too, since you opened it.', 'common'), ...texts].join('\n\n'),
      icon: 'question',
      buttons: canKeepBoth ? 'YESNOCANCEL' : ['no', 'cancel'],
      defaultButton: canKeepBoth ? 'yes' : 'cancel',
      buttonText: {
        yes: tr('Keep Both', 'common', { t_comment: 'both versions of a text' }),
        no: tr('Keep Only Mine', 'common', { t_comment: 'only my version of a text' }),
        cancel: tr('Continue Editing', 'contacts'),
      },
    });
    return answer === 'yes' ? 'both' : answer === 'no' ? 'own' : 'edit';
  },

  async askToSaveAsNew() {
    const answer = await msg().askUser({
      title: tr('Deleted elsewhere', 'common'),
      msg: tr('It was deleted or moved after you opened it. You can save what you have written as new.', 'common'),
      icon: 'question',
      buttons: ['yes', 'cancel'],
      defaultButton: 'yes',
      buttonText: {
        yes: tr('Save as New', 'common', { t_comment: 'as a new note, task or contact' }),
        cancel: tr('Continue Editing', 'contacts'),
      },
    });
    return answer === 'yes';
  },
};
