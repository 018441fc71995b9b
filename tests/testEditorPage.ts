import '../app/web/webmail/locale/english.ts';
import '../app/web/webmail/styles/client.css';
import { type BodySource, displayableBody } from '../app/web/webmail/common/html/displayableBody.ts';
import { HTMLFilter } from '../app/web/webmail/common/html/HTMLFilter.ts';
import { stringBody } from '../app/web/webmail/common/html/strings/stringBody.ts';
import { Editor } from '../app/web/webmail/common/richtext/Editor.ts';

const editor = new Editor({ height: 600, splitBlockquotes: true }).mount(document.body);
const frame = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));

/** A page with nothing but an editor, into which a journey quotes mails. */
const quoting = {
  /** Answers the quote as a browser writes it, with the targets that the editor gives to links. */
  async quote(mail: BodySource, byStrings: boolean): Promise<string> {
    const body = byStrings ? stringBody(mail, false) : displayableBody(mail, new HTMLFilter(), false);
    const quote = `<blockquote class="mcnt mori">${body?.html ?? ''}</blockquote>`;
    editor.setCSS(body?.css ?? '');
    editor.setValue(`<br>${quote}`);
    editor.focus();
    await frame();
    const parsed = new DOMParser().parseFromString(`<!doctype html>${quote}`, 'text/html');
    for (const link of parsed.querySelectorAll('a')) link.target = '_blank';
    return parsed.body.innerHTML;
  },
  getValue: () => editor.getValue(),
};

export type Quoting = typeof quoting;
Object.assign(window, { quoting });
