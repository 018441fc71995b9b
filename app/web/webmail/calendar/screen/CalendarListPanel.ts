import { Container, type ContainerEvents } from '../../../ui/Container.ts';
import { relay } from '../../../ui/lists/relay.ts';
import type { ViewType } from '../days.ts';
import type { BaseViewPanel } from './BaseViewPanel.ts';

export interface CalendarListPanelEvents extends ContainerEvents {
  keydown: [event: KeyboardEvent, code: number];
  keyup: [event: KeyboardEvent, code: number];
}

/** Makes the panel of each view type, when it is first shown. */
export type ViewPanelMakers = Record<ViewType, () => BaseViewPanel>;

/** In the place of other modules' lists: holds one panel for each view type, and passes on their keys. */
export class CalendarListPanel extends Container {
  static override readonly alias: string = 'calendarListPanel';
  static override readonly cls: string = 'calendarListPanel';
  static override readonly layout = 'fit';
  declare readonly events: CalendarListPanelEvents;

  readonly #card = this.add(new Container({ itemId: 'calViewPanelCard', layout: 'cards' }));
  readonly #panels = new Map<ViewType, BaseViewPanel>();
  readonly #makers: ViewPanelMakers;

  constructor(makers: ViewPanelMakers) {
    super({ itemId: 'calendarListPanel' });
    this.#makers = makers;
  }

  /** A panel that is shown already gets `activate` again. */
  showPanel(type: ViewType): BaseViewPanel {
    const known = this.#panels.get(type);
    if (known && known === this.#card.active) known.fire('activate', known);
    const panel = known ?? this.#make(type);
    this.#card.setActive(panel);
    return panel;
  }

  #make(type: ViewType): BaseViewPanel {
    const panel = this.#makers[type]();
    this.#panels.set(type, panel);
    relay(panel, this, ['keydown', 'keyup', 'selectionchange', 'itemdblclick']);
    return this.#card.add(panel);
  }
}

declare global {
  interface ComponentAliases {
    calendarListPanel: CalendarListPanel;
  }
}
