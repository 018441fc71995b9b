import { msg } from '../../frame/application/Msg.ts';
import { shortened } from '../../frame/utils/texts.ts';
import { tr } from '../../locale/translate.ts';
import type { EditQuestions } from './EditConflicts.ts';

const LONGEST_SHOWN = 400;

export const editQuestions: EditQuestions = {
  askAboutConflict({ canKeepBoth, texts }) {
    const shown = texts.map((text) => shortened(text.trim(), LONGEST_SHOWN)).filter(Boolean);
    const changed = tr('Somebody else has changed this, too, since you opened it.', 'common');
    return new Promise((resolve) => {
      msg().show({
        title: tr('Changed by somebody else', 'common'),
        msg: [changed, ...shown].join('\n\n'),
        icon: 'question',
        buttons: canKeepBoth ? 'YESNOCANCEL' : ['no', 'cancel'],
        defaultButton: canKeepBoth ? 'yes' : 'cancel',
        buttonText: {
          yes: tr('Keep Both', 'common', { t_comment: 'both versions of a text' }),
          no: tr('Keep Only Mine', 'common', { t_comment: 'only my version of a text' }),
          cancel: tr('Continue Editing', 'contacts'),
        },
        fn: (answer) => resolve(answer === 'yes' ? 'both' : answer === 'no' ? 'own' : 'edit'),
      });
    });
  },

  askToSaveAsNew() {
    return new Promise((resolve) => {
      msg().show({
        title: tr('Deleted by somebody else', 'common'),
        msg: tr('It was deleted or moved after you opened it. You can save what you have written as new.', 'common'),
        icon: 'question',
        buttons: ['yes', 'cancel'],
        defaultButton: 'yes',
        buttonText: {
          yes: tr('Save as New', 'common', { t_comment: 'as a new note, task or contact' }),
          cancel: tr('Continue Editing', 'contacts'),
        },
        fn: (answer) => resolve(answer === 'yes'),
      });
    });
  },
};
