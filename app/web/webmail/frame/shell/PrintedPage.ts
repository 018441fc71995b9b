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
      style.setProperty('--text-height', `${contentDocument?.documentElement.scrollHeight ?? 0}px`);
      style.width = '';
    }
    for (let part: Element | null = open; part; part = part.parentElement) this.#path.push(part);
    for (const part of this.#path) part.classList.add('aroundPrinted');
  }

  #end(): void {
    if (this.#path.length === 0) return;
    for (const part of this.#path.splice(0)) part.classList.remove('printed', 'aroundPrinted');
    document.documentElement.dataset.mode = this.#mode;
  }
}
