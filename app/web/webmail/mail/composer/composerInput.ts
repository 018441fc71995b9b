/*
 * Wires the keyboard, dropped files and pasted uploads of one composer. The text is edited in a
 * frame whose events don't bubble to the composer's element, so keys and drops are handled twice:
 * at once for the element, and for the frame's document when the editor fires `initialize`. Both
 * key handlers call `keyPressed` first and share `onShortcut`, which sends or saves.
 */
import { fileDrops } from '../../../ui/drag/fileDrops.ts';
import { layer } from '../../../ui/floating/layer.ts';
import { pressEscape, pressedRole, pressRole } from '../../../ui/panel/keys.ts';
import { shortcutLetter } from '../../../ui/shortcuts.ts';
import { takeDrops } from '../../common/uploads/takeDrops.ts';
import type { EmailEditor } from './EmailEditor.ts';

interface InputHandlers {
  keyPressed(): void;
  uploadPasted(): void;
}

/** Connects keys, drops and pastes to the composer: those in its own element, and those in the frame of its text. */
export function listenToInput(composer: EmailEditor, { keyPressed, uploadPasted }: InputHandlers): void {
  const editor = composer.form.htmlEditor;
  const takeFiles = (id: string, dom: Element | Document) =>
    takeDrops(id, { dom, highlighted: composer.el, drop: (files) => composer.uploadFiles(files) });
  let stopFrameDrops: (() => void) | undefined;

  composer.own(takeFiles('mailEditorPanel', composer.el));
  // Looked up when it runs, not now: the frame's drops are registered only at `initialize`, which
  // may not have come by then.
  composer.own(() => stopFrameDrops?.());
  composer.listen(composer.el, 'keydown', (event) => {
    keyPressed();
    onShortcut(composer, event);
  });
  composer.listen(editor, 'inserted', uploadPasted);
  composer.listen(editor, 'initialize', () => {
    const body = editor.getEditorBody();
    if (!body) return;
    stopFrameDrops = takeFiles('mailEditor2', body.ownerDocument);
    fileDrops.registerIframeBody(body);
    editor.frame.listenIn(body, 'keydown', (event) => {
      keyPressed();
      // Esc closes what floats over the text first
      if (!pressedRole(event, ['Escape'])) onShortcut(composer, event);
      else if (layer.front) pressEscape(layer.front.el);
      else pressRole(composer.el, 'isCancel', event);
    });
  });
}

function onShortcut(composer: EmailEditor, event: KeyboardEvent): void {
  const isSend = event.key === 'Enter' && (event.ctrlKey || event.metaKey) && !event.altKey;
  if (!isSend && shortcutLetter(event) !== 's') return;
  event.preventDefault();
  event.stopPropagation();
  // The repeats of a held key are swallowed as well, so the browser's own save dialog stays away,
  // but they don't send or save again.
  if (event.repeat) return;
  if (isSend) composer.sendEmailAction();
  else composer.manualSave();
}
