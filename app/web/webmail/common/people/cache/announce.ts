import { changeUnasked, finishRemoval } from '../../../../ui/unasked.ts';
import { changeDistributor } from '../../../api/api.ts';
import type { ContactChanges } from './CachedContacts.ts';

/**
 * Announces changes of the cache to every view of contacts. They come with an answer of the server, also to a `write` of
 * the user's own. Its `data` is added to each change notice.
 */
export function announce(changes: Partial<ContactChanges>, write?: { data?: Record<string, unknown> }): void {
  const { created = [], modified = [], deleted = [] } = changes;
  const data = write?.data;
  const dataFor = (ids: readonly string[]) => data && ids.map(() => data);
  const change = write && deleted.length > 0 ? finishRemoval : changeUnasked;
  change(() => {
    changeDistributor.fireChangeItemsDeleted(deleted, dataFor(deleted));
    changeDistributor.fireChangeItemsCreated(created, dataFor(created));
    changeDistributor.fireChangeItemsModified(modified, dataFor(modified));
  });
}
