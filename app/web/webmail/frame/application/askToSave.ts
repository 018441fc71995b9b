import { tr } from '../../locale/translate.ts';
import { msg } from './Msg.ts';

export type SaveAnswer = 'save' | 'discard' | 'cancel';

/** Asks what is to become of the changes in an editor that the user is leaving. Closing the box cancels. */
export function askToSave(answered: (answer: SaveAnswer) => void, words?: { title: string; msg: string }): void {
  msg().show({
    title: tr('Save changes?', 'common'),
    msg: tr('Do you want to save changes before leaving?', 'common'),
    ...words,
    buttons: 'YESNOCANCEL',
    defaultButton: 'yes',
    buttonText: { yes: tr('Save', 'common'), no: tr('Discard', 'common'), cancel: tr('Cancel', 'common') },
    fn: (button) => answered(button === 'yes' ? 'save' : button === 'no' ? 'discard' : 'cancel'),
  });
}
