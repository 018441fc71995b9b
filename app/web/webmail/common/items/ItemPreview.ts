/*
 * Holds one item at a time and renders it as an article, whose content a subclass supplies through
 * `sheet`. `setData` stores the item and requests an update, for which `template` draws it, or an
 * empty article when there is none. The newer look also docks an icon bar at the top.
 */
import type { PreviewToolbar } from '../../../ui/buttons/ModuleToolbar.ts';
import { environment } from '../../../ui/environment.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import type { CommandTable } from '../../frame/application/CommandTable.ts';
import { PreviewPanel } from '../../frame/shell/PreviewPanel.ts';
import { tr } from '../../locale/translate.ts';
import './ItemPreview.css';
import type { FolderItem } from './ItemStore.ts';
import { type CommandButton, createIconBar } from './itemToolbars.ts';

export interface ItemPreviewConfig<R> {
  cls: string;
  label: string;
  commands: CommandTable<readonly R[]>;
  /** The newer look's icons above the item, enabled in every folder: the server tells who may not change it. */
  icons: readonly CommandButton[];
}

/** Shows one item as a sheet to read. */
export abstract class ItemPreview<R extends FolderItem> extends PreviewPanel<R> {
  static override readonly cls: string = 'panel previewPanel selectable itemPreview';

  protected readonly toolbar: PreviewToolbar | undefined;
  #item: R | undefined;
  #id: string | undefined;

  constructor({ cls, commands, icons, label }: ItemPreviewConfig<R>) {
    super({ cls });
    // a long text is scrolled by keyboard too
    this.contentEl.tabIndex = 0;
    this.contentEl.setAttribute('role', 'region');
    this.contentEl.setAttribute('aria-label', label);
    // What follows runs in the newer look alone; in the older one `toolbar` stays undefined.
    if (environment.look === 'older') return;
    // A `cls` of 'notePreview' gives the button 'previewBack notePreviewBack', so `cls` should be
    // a single class name.
    const back = { itemId: 'btnBack', cls: `previewBack ${cls}Back`, iconCls: 'back', text: tr('Back', 'common') };
    this.toolbar = this.dock(createIconBar(commands, [back, ...icons]), 'top');
  }

  override setData(item: R | undefined): void {
    // Has to compare before `#id` is overwritten. The same item set again keeps its scroll
    // position; another item, or none, drops it.
    if (item?.id !== this.#id) this.clearSavedScroll();
    this.#item = item;
    this.#id = item?.id;
    this.requestUpdate();
  }

  protected abstract sheet(item: R): Markup;

  protected override template() {
    return html`<article class="sheet">${this.#item ? this.sheet(this.#item) : nothing}</article>`;
  }
}
