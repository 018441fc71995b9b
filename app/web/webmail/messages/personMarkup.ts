/*
 * Builds the markup for people in the chat: photo, name and status through the shared contact
 * renderer, and a mark for those who are muted.
 */
import { html, nothing } from '../../ui/render.ts';
import type { StatusModel } from '../common/people/roster/StatusModel.ts';
import { contactRenderer } from '../frame/shell/people/ContactRenderer.ts';
import { type Person, PlainPerson } from '../frame/shell/people/Person.ts';
import { tr } from '../locale/translate.ts';

/** Photo, name and status of a colleague. An invisible one must look exactly like one who is offline. */
export function colleagueMarkup(person: StatusModel, size: number) {
  const status = person.get('status');
  // The replaced status goes into a plain copy, so the roster's model keeps 'invisible' while the
  // renderer is handed 'offline'. Any other status passes unchanged.
  const shown = new PlainPerson({ ...looksOf(person), status: status === 'invisible' ? 'offline' : status });
  return contactRenderer.getContactPhotoWithName(shown, size, true);
}

/**
 * Leaves out the status, so a caller has to decide which one to show.
 */
export function looksOf(person: Person) {
  return { displayName: person.get('displayName'), email: person.get('email'), photoUrl: person.get('photoUrl') };
}

export function muteMark(person: StatusModel) {
  if (!person.get('muted')) return nothing;
  return html`<span class="icon muteBtnIcon muteMark" role="img" aria-label=${tr('Muted', 'messages', { t_comment: 'there are no notices about this person' })}></span>`;
}
