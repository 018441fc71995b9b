/*
 * Shows two rich text editors: one with a toolbar for writing, and one that is read only and grows
 * with its text. The first is loaded with a reply that quotes another mail. Pictures put into it
 * are read in the browser after a delay, which plays the part of an upload, and their content then
 * replaces the address in the text.
 */
import { Container } from '../../ui/Container.ts';
import { child, html } from '../../ui/render.ts';
import { AutoHeightEditor } from '../../webmail/common/richtext/AutoHeightEditor.ts';
import { Editor } from '../../webmail/common/richtext/Editor.ts';
import { EditorToolbar } from '../../webmail/common/richtext/EditorToolbar.ts';

export const title = 'Rich text';
export const order = 64;

/**
 * Has an answer above a quoted mail, with coloured cells, a link and a gradient, so that splitting
 * the quote and handling colours both have something to work on.
 */
const REPLY = `<div>Hello Ben,</div><div><br></div>
<div>the <b>plans</b> are <a href="https://example.org/plans">on our site</a>, <font color="#cd0000">with all changes</font>.</div>
<div><br></div>
<blockquote class="mori" style="margin:0 0 0 .8ex;border-left:1px solid #CCC;padding-left:1ex;">
<div style="color:#222">Can you send me the plans? And who comes on Friday?</div>
<table width="420" cellpadding="10" cellspacing="0" style="margin-top:10px;border:1px solid #ddd">
<tr><td bgcolor="#0b5cad" style="color:#fff"><b>Harbour News</b></td></tr>
<tr><td bgcolor="#fff6dd" style="color:#5a4300">The old hall opens its doors again in May.</td></tr>
<tr><td style="background-image:linear-gradient(#fff,#dde8f5)">Dark text on a light picture stays as it is.</td></tr>
</table></blockquote>`;
const UPLOAD_TIME = 800;

/**
 * The toolbar acts on the editor only after it is bound to it, so both must exist first; the
 * container then places the toolbar above the editor.
 */
function editorWithToolbar(): Container {
  const editor = new Editor({ value: REPLY, splitBlockquotes: true, bodyPadding: '16px 30px', height: 340 });
  const toolbar = new EditorToolbar({ enableEditSource: true, enableInsertImage: true });
  toolbar.bindHtmlEditor(editor);
  // there is no server here: a picture's content becomes its address
  editor.on('inlineimginserted', (_, images) => {
    // Each picture gets a reader of its own, because several may be waiting at once. The internal
    // id ties the finished content to the right picture, whichever is ready first.
    for (const { file, internalId } of images) {
      const reader = new FileReader();
      reader.onload = () => editor.updateInlineImgUrl(internalId, String(reader.result));
      // Timed through the editor itself. The handler is already set at this point, so the end of
      // the reading cannot be missed.
      editor.after(UPLOAD_TIME, () => reader.readAsDataURL(file));
    }
  });
  return new Container({ layout: 'column', flex: 1, items: [toolbar, editor] });
}

const description = () =>
  new AutoHeightEditor({
    value:
      '<p>An editor that is <b>as high as its text</b>, to be read only:</p><ul><li>Plans</li><li>Samples</li></ul>',
    readOnly: true,
    flex: 1,
    minHeight: 40,
    maxHeight: 400,
  });

export const show = () => html`
  <div class="gallery-panel">${child(editorWithToolbar())}</div>
  <div class="gallery-panel">${child(description())}</div>`;
