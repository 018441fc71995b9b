import type { Markup } from '../render.ts';
import type { ListData, ListRecord } from './ListData.ts';

/** Records under a common title. */
export interface Group {
  readonly name: string;
  /** The position of its first record. */
  readonly first: number;
  readonly title: Markup;
  readonly isCollapsed: boolean;
}

/** One line of a list: a record, or the title of a group. */
export interface Line<R> {
  readonly record?: R;
  readonly group?: Group;
  /** The record's position in the list; for a title that of the group's first record. */
  readonly index: number;
  /** The position among all lines. */
  readonly line: number;
}

export interface LinesConfig<R extends ListRecord> {
  /** The title of a group; nothing, or an empty text, shows its records without one. */
  groupTitle?(name: string, first: R): Markup;
  isCollapsed?(name: string): boolean;
  /** The heights of lines in lists that draw only a part; missing where all is drawn. */
  rowHeight?(record: R, index: number): number;
  titleHeight?(title: Line<R>): number;
}

/** The lines of a list from top to bottom, records and group titles, and where each begins. */
export class Lines<R extends ListRecord> {
  readonly groups: readonly Group[];
  readonly length: number;
  readonly #records: readonly R[];
  /** For each line the position of its record; a title is -1 less the number of its group. */
  readonly #lines: Int32Array;
  /** For each record its line, or that of its collapsed group's title. */
  readonly #lineOf: Int32Array | undefined;
  /** Where each line begins, and at the end the height of all. */
  readonly #tops: Float64Array | undefined;

  constructor(data: ListData<R> | undefined, config: LinesConfig<R> = {}) {
    const records = data?.getRange() ?? [];
    const count = records.length;
    this.#records = records;
    this.groups = [];
    if (!data?.getGroupString || !config.groupTitle) {
      this.#lines = new Int32Array(count);
      for (let n = 0; n < count; n++) this.#lines[n] = n;
      this.length = count;
    } else {
      const lines = new Int32Array(count * 2);
      const lineOf = new Int32Array(count);
      const groups = new Map<string, Group>();
      let length = 0;
      let current: string | undefined;
      let group: Group | undefined;
      for (let n = 0; n < count; n++) {
        const name = data.getGroupString(records[n]);
        if (name !== current) {
          current = name;
          group = groups.get(name);
          if (!group) {
            const title = config.groupTitle(name, records[n]);
            const isCollapsed = config.isCollapsed?.(name) ?? false;
            group = { name, first: n, title, isCollapsed };
            groups.set(name, group);
            if (title !== '' && title !== undefined && title !== null) lines[length++] = -groups.size;
          }
        }
        lineOf[n] = group?.isCollapsed ? length - 1 : length;
        if (!group?.isCollapsed) lines[length++] = n;
      }
      this.groups = [...groups.values()];
      this.#lines = lines.subarray(0, length);
      this.#lineOf = lineOf;
      this.length = length;
    }
    if (config.rowHeight) this.#tops = this.#measure(config.rowHeight, config.titleHeight);
  }

  at(line: number): Line<R> | undefined {
    const index = this.#lines[line];
    if (index === undefined) return undefined;
    if (index >= 0) return { record: this.#records[index], index, line };
    const group = this.groups[-index - 1];
    return { group, index: group.first, line };
  }

  slice(first: number, end: number): Line<R>[] {
    const found: Line<R>[] = [];
    for (let line = first; line < end; line++) {
      const one = this.at(line);
      if (one) found.push(one);
    }
    return found;
  }

  /** The line of the record at this position. */
  lineOf(index: number): number {
    return this.#lineOf ? (this.#lineOf[index] ?? -1) : index < this.length ? index : -1;
  }

  top(line: number): number {
    return this.#tops?.[Math.min(Math.max(line, 0), this.length)] ?? 0;
  }

  get height(): number {
    return this.top(this.length);
  }

  /** The line that covers this height; the last one for all that lies below. */
  lineAt(y: number): number {
    const tops = this.#tops;
    if (!tops) return 0;
    let low = 0;
    let high = this.length - 1;
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (tops[middle] <= y) low = middle;
      else high = middle - 1;
    }
    return Math.max(low, 0);
  }

  #measure(rowHeight: (record: R, index: number) => number, titleHeight?: (title: Line<R>) => number): Float64Array {
    const title = this.#lines.findIndex((index) => index < 0);
    const titled = title < 0 ? undefined : this.at(title);
    const heightOfTitle = titled ? (titleHeight?.(titled) ?? 0) : 0;
    const tops = new Float64Array(this.length + 1);
    let top = 0;
    for (let line = 0; line < this.length; line++) {
      tops[line] = top;
      const index = this.#lines[line];
      top += index < 0 ? heightOfTitle : rowHeight(this.#records[index], index);
    }
    tops[this.length] = top;
    return tops;
  }
}
