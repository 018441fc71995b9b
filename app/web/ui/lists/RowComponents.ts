import type { Component } from '../Component.ts';
import type { ListRecord } from './ListData.ts';
import type { RowView } from './RowView.ts';

/**
 * Components that live in the rows of a list, one for each record. They keep their state while rows are redrawn and
 * moved, and end when their record leaves the list.
 *
 *     const view: RowView<Rule> = new RowView({ store: rules, row: (rule) => child(editors.get(rule)) });
 *     const editors = new RowComponents(view, (rule) => new RuleEditor(rule));
 */
export class RowComponents<R extends ListRecord, C extends Component> {
  readonly #byId = new Map<string, C>();
  readonly #view: RowView<R>;
  readonly #make: (record: R) => C;

  constructor(view: RowView<R>, make: (record: R) => C) {
    this.#view = view;
    this.#make = make;
    view.on('itemremove', () => this.#tidy());
    view.on('refresh', () => this.#tidy());
  }

  /** Made when it is first asked for. */
  get(record: R): C {
    const known = this.#byId.get(record.id);
    if (known && !known.destroyed) return known;
    const component = this.#view.own(this.#make(record));
    this.#byId.set(record.id, component);
    return component;
  }

  #tidy(): void {
    for (const [id, component] of this.#byId) {
      if (this.#view.store?.getById(id)) continue;
      this.#byId.delete(id);
      component.destroy();
    }
  }
}
