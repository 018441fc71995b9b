import type { Container } from '../../../ui/Container.ts';
import { queryAll } from '../../../ui/query.ts';
import { tr } from '../../locale/translate.ts';

/**
 * Masks an editor until its work is done. What was typed during the wait would be lost with the editor, so keys are refused
 * too. The ways out stay usable: the editor's controller says what they do meanwhile.
 */
export async function whileSaving<T>(editor: Container, work: Promise<T>): Promise<T> {
  const exits = queryAll('webmailbutton#btnCancel, webmailbutton#modalClose', editor).map(({ el }) => el);
  const refuse = (event: Event) => {
    if (exits.some((exit) => exit.contains(event.target as Node))) return;
    event.preventDefault();
    event.stopPropagation();
  };
  const offs = ['beforeinput', 'click'].map((name) => editor.listen(editor.el, name, refuse, { capture: true }));
  for (const exit of exits) exit.classList.add('leavesMask');
  editor.mask(tr('Saving…', 'common'));
  try {
    return await work;
  } finally {
    editor.unmask();
    for (const exit of exits) exit.classList.remove('leavesMask');
    for (const off of offs) off();
  }
}
