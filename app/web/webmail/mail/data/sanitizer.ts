import { SafeHtml } from '../../../ui/markup.ts';
import { displayableBody } from '../../common/html/displayableBody.ts';
import { HTMLFilter } from '../../common/html/HTMLFilter.ts';
import { setSanitizer } from './shownBody.ts';

let filter: HTMLFilter | undefined;
const getFilter = () => (filter ??= new HTMLFilter({ alternativeText: true }));

/** Whoever shows, quotes or prints texts of mails calls this first. A list does without, and so comes sooner. */
export function startSanitizer(): void {
  setSanitizer({
    makeBody: (source, allowsRemote) => displayableBody(source, getFilter(), allowsRemote),
    // what comes of it is sent, never shown
    restorePictures: (html) => getFilter().enableExternalImages(new SafeHtml(html)).html,
  });
}
