/*
 * Turns a press on an event's box into a drag of the kind that suits the box, or into a report of
 * why it is refused. The choice waits for the first real move, so a plain click does neither.
 */
import { trackDrag } from '../../../../ui/drag/trackDrag.ts';
import { isBar } from '../box/boxMarkup.ts';
import type { EventBox } from '../box/EventBox.ts';
import { DDProxy } from './DDProxy.ts';
import { DDProxyAllDay, DDProxyMonth } from './DDProxyAllDay.ts';
import type { EventDrag } from './EventDrag.ts';

/** Follows a press on a box: once the pointer moves, the event is dragged, or the user is told why it can't be. */
export function trackEventDrag(press: PointerEvent, box: EventBox): void {
  let drag: EventDrag | undefined;
  trackDrag(press, {
    start: () => {
      // A redraw between the press and the first move may have replaced the box.
      if (box.destroyed) return false;
      if (!box.t_record.t_isDraggable()) reportRefusal(box);
      else if (!box.part.t_isPartlyHidden && box.ask('draggingenabled')) drag = makeDrag(box, press);
      drag?.startDrag();
      return drag !== undefined;
    },
    move: (event) => drag?.onDrag(event),
    end: (event) => drag?.endDrag(event),
    endsOnEscape: true,
  });
}

function makeDrag(box: EventBox, press: PointerEvent): EventDrag {
  if (box.part.t_forceAllDayDraw) return new DDProxyMonth(box, press);
  return isBar(box.t_record, box.part) ? new DDProxyAllDay(box, press) : new DDProxy(box, press);
}

function reportRefusal(box: EventBox): void {
  const record = box.t_record;
  // A private event without a folder record counts as foreign too.
  const isForeignPrivate = record.isPrivate() && !record.t_getFolderRecord()?.folder.isPlaceMailbox();
  // Both events may fire for one press, as for an invitation in a read-only calendar.
  if (record.t_isReadOnly() || !record.isWriteable() || isForeignPrivate) box.fire('eventaccessreadonly', box);
  if (record.t_isInvitee()) box.fire('eventaccessinvitee', box);
}
