/*
 * Shows a month that is created only when it is first asked for, and is then kept, as closing
 * merely hides the panel. toggleBy() waits for it to load, and focus() passes the focus on to the
 * date picker inside.
 */
import type { Component } from '../../../../ui/Component.ts';
import { FloatingPanel } from '../../../../ui/floating/FloatingPanel.ts';
import { LazyPart } from '../../../../ui/LazyPart.ts';
import { query } from '../../../../ui/query.ts';
import { tr } from '../../../locale/translate.ts';

/** The calendar's small month, below the bar of a narrow window. It closes when a day is chosen. */
export class MonthPanel extends FloatingPanel {
  static override readonly alias: string = 'monthpanel';
  static override readonly cls: string = 'panel floatingPanel miniCalTooltip';

  readonly #month: LazyPart<Component>;

  constructor(createMonth: () => Promise<Component>) {
    super({ align: 't-b', disablePointer: true }, 'hide');
    this.el.setAttribute('aria-label', tr('Calendar', 'common'));
    this.#month = this.own(
      new LazyPart(async () => {
        const month = this.add(await createMonth());
        const picker = query('datepicker', this);
        if (picker) this.listen(picker, 'select', () => this.close());
        return month;
      }),
    );
  }

  override toggleBy(invoker: Component): void {
    // Loading may take a while. If the invoker is no longer live by then, there is nothing to open
    // the panel from.
    this.#month.use(() => invoker.live && super.toggleBy(invoker));
  }

  override focus(): void {
    query('datepicker', this)?.focus();
  }
}
