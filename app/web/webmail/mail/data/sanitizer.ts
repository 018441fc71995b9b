import { SafeHtml } from '../../../ui/markup.ts';
import { displayableBody } from '../../common/html/displayableBody.ts';
import { HTMLFilter } from '../../common/html/HTMLFilter.ts';
import { setSanitizer } from './shownBody.ts';

// Whoever shows or quotes texts of mails imports this file. A list does without, and so comes sooner.
let filter: HTMLFilter | undefined;
const getFilter = () => (filter ??= new HTMLFilter({ alternativeText: true }));

setSanitizer({
  makeBody: (source, allowsRemote) => displayableBody(source, getFilter(), allowsRemote),
  // what comes of it is sent, never shown
  restorePictures: (html) => getFilter().enableExternalImages(new SafeHtml(html)).html,
});
