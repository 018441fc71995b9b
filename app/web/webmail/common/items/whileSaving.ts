import type { Container } from '../../../ui/Container.ts';
import { tr } from '../../locale/translate.ts';

/** Masks an editor until its work is done. What was typed during the wait would be lost with the editor, so keys are refused too. */
export async function whileSaving<T>(editor: Container, work: Promise<T>): Promise<T> {
  const refuse = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  const offs = ['beforeinput', 'click'].map((name) => editor.listen(editor.el, name, refuse, { capture: true }));
  editor.mask(tr('Saving…', 'common'));
  try {
    return await work;
  } finally {
    editor.unmask();
    for (const off of offs) off();
  }
}
