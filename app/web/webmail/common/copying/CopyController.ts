import { Controller } from '../../../ui/Controller.ts';
import { elementAt } from '../../../ui/fields/richText/nodes.ts';
import { copiedMarkup } from './copiedMarkup.ts';

/** Pictures and links are dragged with their address, a selection without one. */
const ADDRESS = 'text/uri-list';

/**
 * Takes care that text which is copied or dragged out of the client leaves the client's looks behind. Text fields and
 * the frames of editors do that themselves, and whoever writes a selection of its own prevents the default.
 */
export class CopyController extends Controller {
  constructor() {
    super();
    this.listen(document, 'copy', (event) => {
      if (!event.clipboardData || !write(event, event.clipboardData)) return;
      event.clipboardData.setData('text/plain', String(getSelection()).replaceAll('\u00a0', ' '));
      event.preventDefault();
    });
    this.listen(document, 'dragstart', (event) => {
      // the browser has filled the rest
      if (event.dataTransfer && !event.dataTransfer.types.includes(ADDRESS)) write(event, event.dataTransfer);
    });
  }
}

function write(event: Event, to: DataTransfer): boolean {
  const selection = getSelection();
  const isOwn = event.defaultPrevented || elementAt(event.target)?.closest('input, textarea, [contenteditable]');
  const markup = selection && !selection.isCollapsed && !isOwn && copiedMarkup(selection);
  if (!markup) return false;
  to.setData('text/html', markup);
  return true;
}
