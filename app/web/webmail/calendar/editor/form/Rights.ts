// What the user may do with an event in the editor.

import type { Folder } from '../../../common/folders/data/Folder.ts';
import type { Occurrence } from '../../data/Occurrence.ts';

export interface Rights {
  /** `editable`: the organizer's form. `partial`: a guest's own settings and reply. `readonly`: text only. */
  mode: 'editable' | 'partial' | 'readonly';
  isNew: boolean;
  /** May change all of the event. */
  isCreator: boolean;
  /** The narrower test, for what concerns invitations and availability: only in an own or a delegated calendar. */
  canInvite: boolean;
  isInvitee: boolean;
  /** A guest who has yet to answer. */
  isAwaitingAnswer: boolean;
  isCancelled: boolean;
  /** Forced by the calendar: it is published, or the invitation is a resource's. */
  isReadOnly: boolean;
  isWritable: boolean;
  /** An occurrence that was changed apart from its series. */
  isException: boolean;
}

export function rightsOf(record: Occurrence, isNew: boolean, folder: Folder | undefined): Rights {
  const isOwn = folder !== undefined && (folder.isPlaceMailbox() || folder.isDelegated);
  const isResource = folder?.t_isPlaceResource() ?? false;
  const isPublished = !isNew && (folder?.published ?? false);
  // in a colleague's calendar a change of a meeting would go out in their name
  const mayOrganize =
    isOwn || isResource || folder?.t_isPlacePublic() || record.t_getAttendeeCountWithoutCreator() === 0;

  const isCreator = isNew || (record.t_isCreator() && mayOrganize && !isPublished);
  const isInvitee = !isNew && isOwn && record.t_isInvitee();
  const isReadOnly = isPublished || (isInvitee && isResource);
  const isCancelled = record.t_isCancelled();
  const isAnswering = isInvitee && !isCancelled && !isReadOnly;
  return {
    mode: isCreator ? 'editable' : isAnswering ? 'partial' : 'readonly',
    isNew,
    isCreator,
    canInvite: isNew || (isCreator && isOwn),
    isInvitee,
    isAwaitingAnswer: isAnswering && !record.t_isResponded(),
    isCancelled,
    isReadOnly,
    isWritable: (isCreator || isInvitee) && !isReadOnly,
    isException: record.get('isException'),
  };
}

/** Which buttons show. `btnCancel` always does, and is called "Close" unless `canCancel`. */
export function buttonsOf({ isNew, isWritable, isInvitee, isAwaitingAnswer, isCancelled }: Rights) {
  return {
    canRespond: isAwaitingAnswer,
    canSave: isWritable && !isAwaitingAnswer && !isCancelled,
    canCancel: isWritable && !isAwaitingAnswer,
    canDelete: !isNew && isWritable && (!isInvitee || isCancelled),
    canPrint: !isNew,
  };
}
