/*
 * Mounts an editor and offers work on it as `window.steps`, to be called from outside the page.
 * Some steps return the median time of repeated runs, others bring the editor into a state or make
 * further editors beside it. They share the one editor, so its content and focus pass from one
 * step to the next.
 */
import '../../app/web/webmail/styles/client.css';
import { filterHtml, MAIL_SCOPE } from '../../app/web/webmail/common/html/strings/filterHtml.ts';
import { DarkContent } from '../../app/web/webmail/common/richtext/dark/DarkContent.ts';
import { Editor } from '../../app/web/webmail/common/richtext/Editor.ts';
import { EditorToolbar } from '../../app/web/webmail/common/richtext/EditorToolbar.ts';

/** Ten elements of a newsletter, four of them with colours for white paper. */
const article = (n: number) =>
  `<table width="100%" cellpadding="8"><tbody><tr><td class="item" style="background:#f4f6f8;border-bottom:1px solid #ddd">` +
  `<h3 style="color:#222;margin:0">Article ${n}</h3><p style="color:#444">The old hall <b>opens</b> again &amp; ` +
  `<a href="https://news.example/${n}">says more</a>,<br><span>see www.news.example</span></p></td></tr></tbody></table>`;
const articles = (count: number) => Array.from({ length: count }, (_, n) => article(n)).join('\n');
/**
 * 500 articles of ten elements make a quote of 5,000, below three empty lines.
 */
const REPLY = `<br><br><br><div><blockquote class="mori">${articles(500)}</blockquote></div>`;

const frame = () => new Promise((done) => requestAnimationFrame(done));
const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1];

async function timed(runs: number, run: () => void, prepare?: () => void): Promise<number> {
  const times: number[] = [];
  for (let n = 0; n < runs; n++) {
    // What `prepare` changes can be drawn in the two frames before the clock starts. The result of
    // `run` isn't awaited, so its synchronous work is what counts.
    prepare?.();
    await frame();
    await frame();
    const start = performance.now();
    run();
    times.push(performance.now() - start);
  }
  return median(times);
}

function show(): Editor {
  const editor = new Editor({ height: 700, splitBlockquotes: true }).mount(document.body);
  editor.own(new EditorToolbar()).mount(document.body).bindHtmlEditor(editor);
  return editor;
}

const editor = show();
const fill = () => {
  editor.setValue(REPLY);
  editor.focus();
  // Reading the box forces the layout, so that it falls into the time of the `fill` step.
  editor.getEditorBody()?.getBoundingClientRect();
};

const steps = {
  fill: () => timed(15, fill, () => editor.setValue('')),
  async setMode(mode: string) {
    // Set before the filling, so that the content arrives under the new mode.
    document.documentElement.dataset.mode = mode;
    fill();
    await frame();
    await frame();
  },
  recolor() {
    const root = editor.getEditorBody() ?? document.body;
    return timed(
      15,
      () => editor.amend(() => DarkContent.adapt(root)),
      () => editor.amend(() => DarkContent.restore({ root, records: [] })),
    );
  },
  sanitize() {
    // Rounded up, so that the articles come to about a million characters.
    const mail = articles(Math.ceil(1e6 / article(1000).length));
    return timed(11, () => filterHtml(mail, { ...MAIL_SCOPE, catchExternalImages: true }));
  },
  async makeAndDestroy(count: number) {
    for (let n = 0; n < count; n++) {
      const made = show();
      made.setValue(article(n));
      // The typed letter and the open link editor give `destroy` more to clear away than an
      // untouched editor would.
      made.execCmd('insertText', 'a');
      made.openLinkEditor();
      made.destroy();
    }
    // Returns the focus to the shared editor, as further keys are meant for it.
    editor.focus();
    await frame();
  },
};

export type Steps = typeof steps;
Object.assign(window, { steps });
