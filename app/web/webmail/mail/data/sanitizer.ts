import { SafeHtml } from '../../../ui/markup.ts';
import { displayableBody } from '../../common/html/displayableBody.ts';
import { HTMLFilter } from '../../common/html/HTMLFilter.ts';
import { setSanitizer } from './shownBody.ts';

let filter: HTMLFilter | undefined;
const getFilter = () => (filter ??= new HTMLFilter({ alternativeText: true }));

/** Call this before a mail's body is shown, quoted or printed. The mail list doesn't need it, and loads sooner without. */
export function startSanitizer(): void {
  setSanitizer({
    makeBody: (source, allowsRemote) => displayableBody(source, getFilter(), allowsRemote),
    // the result is only sent, never shown
    restorePictures: (html) => getFilter().enableExternalImages(new SafeHtml(html)).html,
  });
}
