/*
 * Asks the user what to do when an item that is open in an editor has been changed or removed
 * elsewhere. Both methods build a message box, wait for the button and translate it into an answer
 * for the caller; they save and merge nothing themselves. The first one lets `difference` write
 * out each difference, the second names the files in `lostFiles`.
 */
import { html, nothing } from '../../../ui/render.ts';
import { msg } from '../../frame/application/Msg.ts';
import { tr } from '../../locale/translate.ts';
import type { Difference, EditQuestions } from './EditedRecord.ts';

export const editQuestions: EditQuestions = {
  async askAboutConflict({ canKeepBoth, differences }) {
    // Without `canKeepBoth` the box has no yes button and the default moves to cancel, so Enter
    // can't discard the others' version.
    const answer = await msg().askUser({
      title: tr('Changed elsewhere', 'common'),
      msg: html`${tr('This was changed elsewhere, too, since you opened it.', 'common')}<dl>${differences.map(difference)}</dl>`,
      icon: 'question',
      buttons: canKeepBoth ? 'YESNOCANCEL' : ['no', 'cancel'],
      defaultButton: canKeepBoth ? 'yes' : 'cancel',
      buttonText: {
        yes: tr('Keep Both', 'common', { t_comment: 'both versions of a text' }),
        no: tr('Keep Only Mine', 'common', { t_comment: 'only my version of a text' }),
        cancel: tr('Continue Editing', 'contacts'),
      },
    });
    // An answer that is neither yes nor no leads back to the editor, so nothing gets decided by
    // accident.
    return answer === 'yes' ? 'both' : answer === 'no' ? 'own' : 'edit';
  },

  async askToSaveAsNew({ isDeleted, invitesGuests, lostFiles }) {
    const text = isDeleted
      ? tr('It was deleted or moved after you opened it. You can save what you have written as new.', 'common')
      : tr(
          "It was changed elsewhere, and your changes can't be added to it. You can open it again, or save what you have written as new.",
          'common',
        );
    const files = html`<dl><dt>${tr('Missing files', 'mail')}</dt>${lostFiles.map((name) => html`<dd>${name}</dd>`)}</dl>`;
    // Saving as new is the default only for a deleted item that invites no guests. In the other
    // cases the user has to choose it on purpose.
    const answer = await msg().askUser({
      title: isDeleted ? tr('Deleted elsewhere', 'common') : tr('Changed elsewhere', 'common'),
      msg: html`${text}${lostFiles.length > 0 ? files : nothing}`,
      icon: 'question',
      buttons: ['yes', 'cancel'],
      defaultButton: isDeleted && !invitesGuests ? 'yes' : 'cancel',
      buttonText: {
        yes: tr('Save as New', 'common', { t_comment: 'as a new note, task or contact' }),
        cancel: tr('Continue Editing', 'contacts'),
      },
    });
    return answer === 'yes';
  },
};

function difference({ label, theirs, deleted }: Difference) {
  const gone = html`<dd>${tr('Deleted:', 'common', { t_comment: 'before words that somebody has deleted' })} <del>${deleted}</del></dd>`;
  // An empty part is left out: with `theirs` empty and `deleted` "egg", only the label and the
  // struck-out "egg" appear.
  return html`<dt>${label}</dt>${theirs ? html`<dd>${theirs}</dd>` : nothing}${deleted ? gone : nothing}`;
}
