/*
 * Builds the command objects in the order in which they need each other: the selection comes
 * first, writes and removal take it, editing takes both of them, and the answers to invitations
 * come last. They share one context and one selection, so a removal clears what a write has
 * selected.
 */
import { Source } from '../../../ui/Source.ts';
import type { CalendarContext } from '../context.ts';
import type { RangeLoader } from '../loading/RangeLoader.ts';
import { type EditingParts, EventEditing } from './EventEditing.ts';
import { EventRemoval } from './EventRemoval.ts';
import { EventSelection } from './EventSelection.ts';
import { EventWrites } from './EventWrites.ts';
import { InvitationAnswers } from './InvitationAnswers.ts';

/** All that the user can do with events, put together. Nothing here needs a page. */
export class EventFlows extends Source {
  readonly selection: EventSelection;
  readonly writes: EventWrites;
  readonly removal: EventRemoval;
  readonly editing: EventEditing;
  readonly invitations: InvitationAnswers;

  constructor(context: CalendarContext, loader: RangeLoader, editor: Pick<EditingParts, 'feature' | 'prompts'>) {
    super();
    this.selection = this.own(new EventSelection(context));
    // Not passed to `own`: `EventWrites` is no `Source` and listens to nothing.
    this.writes = new EventWrites(context, this.selection);
    this.removal = this.own(new EventRemoval(context, this.selection));
    const { writes, removal } = this;
    this.editing = this.own(new EventEditing(context, { ...editor, writes, removal }));
    this.invitations = new InvitationAnswers(context, { loader, removal, editing: this.editing });
  }
}
