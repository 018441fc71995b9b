import { Controller } from '../../../ui/Controller.ts';
import type { EventCommands } from '../commands/EventCommands.ts';
import type { CalendarContext } from '../context.ts';
import type { Occurrence } from '../data/Occurrence.ts';
import { boxesOf } from '../views/DrawnBoxes.ts';
import type { EventBoxProxy } from '../views/drag/EventBoxProxy.ts';
import type { RangeViewPanel } from '../views/RangeViewPanel.ts';
import { SummaryEditor } from './SummaryEditor.ts';

export interface NamingParts {
  context: Pick<CalendarContext, 'store'>;
  commands: EventCommands;
  proxyBox: EventBoxProxy;
  getPanel(): RangeViewPanel | undefined;
}

/** Milliseconds for the second click of a double click, which opens the event instead. */
const RENAMES_AFTER = 201;

/** Names a range that has just been drawn, and renames an event in its box. */
export class EventNaming extends Controller {
  readonly #parts: NamingParts;
  readonly #editor = this.own(new SummaryEditor());
  readonly #opening = this.timer();
  /** Missing while a new range is named. It stays the same, whatever is selected meanwhile. */
  #renamed: Occurrence | undefined;

  constructor(parts: NamingParts) {
    super();
    this.#parts = parts;
    const { commands, proxyBox } = parts;
    this.control({
      t_calviewpanel: {
        beforefocus: () => !this.#editor.editing,
        mousedown: this.stopEditor,
        scroll: this.stopEditor,
        gonextweek: this.stopEditor,
        goprevweek: this.stopEditor,
        deactivate: this.stopEditor,
        eventsdrawn: this.#followBox,
      },
      t_caleventbox: {
        mousedown: this.stopEditor,
        beforesummaryclick: (record) => record === commands.selection.record && mayRename(record),
        summaryclick: this.#renameSoon,
        summarydblclick: () => this.#opening.cancel(),
      },
    });
    this.listen(commands.editing, 'beforeopen', () => this.stopEditor());
    this.#editor.on('complete', (_, value, startValue) => this.#save(value, startValue));
    this.#editor.on('canceledit', () => this.#renamed || proxyBox.t_hide());
    for (const end of ['complete', 'canceledit'] as const) this.#editor.on(end, () => this.#keepFocus());
  }

  /** Opens the editor on the selection box. */
  nameRange(): void {
    const { proxyBox } = this.#parts;
    const summary = proxyBox.t_getSummaryEl();
    this.#renamed = undefined;
    if (summary) this.#editor.openOver(summary, proxyBox.t_getEventWrapperWidth());
    else proxyBox.t_hide();
  }

  /** Ends an edit with what has been typed. */
  stopEditor(): void {
    this.#opening.cancel();
    this.#editor.completeEdit();
  }

  #renameSoon(summary: HTMLElement, width: number): void {
    const { selection } = this.#parts.commands;
    const { record } = selection;
    if (!record || this.#opening.isPending) return;
    this.#opening.restart(RENAMES_AFTER, () => {
      if (record !== selection.record || !summary.checkVisibility()) return;
      this.#renamed = record;
      this.#editor.openOver(summary, width, record.get('summary'));
    });
  }

  #save(summary: string, startValue: string): void {
    const { commands, proxyBox } = this.#parts;
    if (this.#renamed) {
      // an untouched text isn't written, which would undo a colleague's renaming of a moment ago
      if (summary !== startValue) void commands.writes.updateEvent(this.#renamed, { summary });
      return;
    }
    const range = proxyBox.t_getMeta();
    proxyBox.t_hide();
    if (!range) return;
    void commands.editing.addDrawnEvent(
      { start: range.t_start, end: range.t_end, isAllDay: range.t_isAllDay },
      summary,
    );
  }

  /** A change from elsewhere may have given the renamed event another box, or none. */
  #followBox(): void {
    const record = this.#renamed;
    const { element } = this.#editor;
    if (!record || !element) return;
    // its old box may show another event by now
    const summaries = boxesOf(this.#parts.getPanel()?.t_getParts(record) ?? []).map((box) => box.t_getSummaryEl());
    if (summaries.includes(element)) return;
    if (summaries.length > 0) this.#editor.moveTo(summaries[0]);
    else if (this.#parts.context.store.has(record)) this.#editor.completeEdit();
    else this.#editor.cancelEdit();
  }

  /** The editor gives the focus back to the box that had it, which may be gone by then. */
  #keepFocus(): void {
    const { activeElement, body } = document;
    if (activeElement === body || this.#editor.el.contains(activeElement)) this.#parts.getPanel()?.focus();
  }
}

function mayRename(record: Occurrence): boolean {
  return record.t_isCreator() && !record.isInPublishedFolder();
}
