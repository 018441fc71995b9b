import { layer } from '../../../ui/floating/layer.ts';
import { Source } from '../../../ui/Source.ts';
import type { LaunchedController } from '../application/ModuleDefinition.ts';
import './PrintedPage.css';

/**
 * What the browser's own Print puts on paper: the dialog or the item that is open, whole, else the main part of the module.
 * The style sheet shows nothing beside the path that is marked here. The Print commands have documents of their own.
 */
export class PrintedPage extends Source implements LaunchedController {
  readonly #path: Element[] = [];
  readonly #texts: { field: Element; text: Element; top: number }[] = [];
  #mode: string | undefined;

  onLaunch(): void {
    this.listen(window, 'beforeprint', () => this.#begin());
    this.listen(window, 'afterprint', () => this.#end());
  }

  #begin(): void {
    this.#end();
    const { dataset } = document.documentElement;
    const parts = ['.editorPanel', '.previewPanel', '.moduleMainPart'].flatMap((part) => [
      ...document.querySelectorAll(part),
    ]);
    const dialog = layer.front?.el;
    const open = dialog?.matches('.window') ? dialog : parts.find((part) => part.checkVisibility());
    if (!open) return;
    this.#mode = dataset.mode;
    dataset.mode = 'light'; // mails that were made dark follow it at once
    open.classList.add('printed');
    // the text of a mail that is being written, as high as it is between the margins of a sheet
    for (const { contentDocument, style } of open.querySelectorAll('iframe')) {
      style.width = '180mm';
      style.height = '0'; // `scrollHeight` is never less than the height of the frame
      style.setProperty('--text-height', `${contentDocument?.documentElement.scrollHeight ?? 0}px`);
      style.width = style.height = '';
    }
    // what scrolls is cut off on paper, or through its lines between two sheets
    for (const field of open.querySelectorAll('textarea')) {
      if (!field.value || !field.checkVisibility()) continue;
      const text = document.createElement('div');
      text.className = 'textbox writtenText';
      text.textContent = field.value;
      field.after(text);
      this.#texts.push({ field, text, top: field.scrollTop });
    }
    for (let part: Element | null = open; part; part = part.parentElement) this.#path.push(part);
    for (const part of this.#path) part.classList.add('aroundPrinted');
  }

  #end(): void {
    if (this.#path.length === 0) return;
    for (const part of this.#path.splice(0)) part.classList.remove('printed', 'aroundPrinted');
    for (const { field, text, top } of this.#texts.splice(0)) {
      text.remove();
      field.scrollTop = top;
    }
    document.documentElement.dataset.mode = this.#mode;
  }
}
