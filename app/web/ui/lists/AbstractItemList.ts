import { Container, type ContainerConfig, type ContainerEvents } from '../Container.ts';
import type { ListData, ListRecord } from './ListData.ts';
import type { RowView, RowViewEvents } from './RowView.ts';
import { listenLoosely, relay, SELECTION_EVENTS } from './relay.ts';
import type { SelectionModel } from './SelectionModel.ts';

export interface ItemListEvents<R extends ListRecord = ListRecord>
  extends ContainerEvents,
    Omit<RowViewEvents<R>, keyof ContainerEvents> {
  /** Keys pressed in the list, with their code. */
  keydown: [event: KeyboardEvent, code: number];
  keyup: [event: KeyboardEvent, code: number];
}

export interface ItemListConfig<R extends ListRecord = ListRecord> extends ContainerConfig {
  view: RowView<R>;
  /** The rows return to the top with every load, not only when a quick search begins or ends. */
  hideScrollerOnLoad?: boolean;
}

const ROW_EVENTS = [
  ...SELECTION_EVENTS,
  'viewready',
  'refresh',
  'beforeitemmousedown',
  'itemmousedown',
  'itemmouseup',
  'itemmouseenter',
  'beforeitemclick',
  'itemclick',
  'itemdblclick',
  'beforeitemcontextmenu',
  'itemcontextmenu',
  'containercontextmenu',
  'groupcontextmenu',
  'userscroll',
] as const satisfies readonly (keyof RowViewEvents)[];

/**
 * The panel around the rows of a module's list: all that happens in the rows is raised here too, so that controllers
 * treat every list alike. Other parts can be added above or below the rows:
 *
 *     const list = new AbstractItemList({ itemId: 'mailList', view });
 *     list.add(pager, 0);
 */
export class AbstractItemList<R extends ListRecord = ListRecord> extends Container {
  static override readonly alias: string = 'itemlist';
  static override readonly cls: string = 'itemList';
  static override readonly layout = 'column';
  declare readonly events: ItemListEvents<R>;

  readonly #view: RowView<R>;

  constructor({ view, hideScrollerOnLoad, ...config }: ItemListConfig<R>) {
    super(config);
    this.#view = view;
    view.el.classList.add('fills');
    if (view.store) {
      const toTop = () => view.setScrollTop(0);
      listenLoosely(this, view.store, 'quicksearchcompleted', toTop);
      listenLoosely(this, view.store, 'quicksearchreseted', toTop);
      if (hideScrollerOnLoad) this.listen(view.store, 'load', toTop);
    }
    relay(view, this, ROW_EVENTS);
    this.addRelayListener(view.el);
    this.add(view);
  }

  getView(): RowView<R> {
    return this.#view;
  }

  getStore(): ListData<R> | undefined {
    return this.#view.store;
  }

  getSelectionModel(): SelectionModel<R> {
    return this.#view.selection;
  }

  getSelection(): R[] {
    return this.#view.selection.getSelection();
  }

  setScrollTop(top: number): void {
    this.#view.setScrollTop(top);
  }

  /** Raises key events of an element as events of the list. */
  addRelayListener(el: EventTarget, events: readonly ('keydown' | 'keyup')[] = ['keydown', 'keyup']): void {
    for (const name of events) relayKey(this, el, name);
  }

  override focus(): void {
    this.#view.focus();
  }
}

/** A component that raises the key events of elements as its own. */
interface KeySource {
  listen(target: EventTarget, name: string, run: (event: Event) => unknown): unknown;
  fire(name: 'keydown' | 'keyup', event: KeyboardEvent, code: number): void;
}

/** Raises an element's key event on a component, with the event and the code of its key. */
export function relayKey(component: KeySource, el: EventTarget, name: 'keydown' | 'keyup'): void {
  component.listen(el, name, (event) => {
    const key = event as KeyboardEvent; // that is what these two events are
    component.fire(name, key, key.keyCode);
  });
}

declare global {
  interface ComponentAliases {
    itemlist: AbstractItemList;
  }
}
