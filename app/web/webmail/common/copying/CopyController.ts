import { Controller } from '../../../ui/Controller.ts';
import { elementAt } from '../../../ui/fields/richText/nodes.ts';
import { copiedMarkup } from './copiedMarkup.ts';

/** Pictures and links are dragged with their address, a selection without one. */
const ADDRESS = 'text/uri-list';
/** Firefox describes here what lay around the selection. */
const CONTEXT = ['text/_moz_htmlcontext', 'text/_moz_htmlinfo'];

/**
 * Takes care that text which is copied or dragged out of the client leaves the client's looks behind. Text fields and
 * the frames of editors do that themselves, and whoever writes a selection of its own prevents the default.
 */
export class CopyController extends Controller {
  constructor() {
    super();
    this.listen(document, 'copy', (event) => {
      if (!event.clipboardData || !write(event, event.clipboardData)) return;
      event.clipboardData.setData('text/plain', selectedText().replaceAll('\u00a0', ' '));
      event.preventDefault();
    });
    this.listen(document, 'dragstart', (event) => {
      // the browser has filled in the plain text
      const { dataTransfer } = event;
      if (!dataTransfer || dataTransfer.types.includes(ADDRESS) || !write(event, dataTransfer)) return;
      for (const type of CONTEXT) dataTransfer.clearData(type);
    });
  }
}

/** In Firefox a selection that was begun while a text field had the focus has no text until it is made anew. */
function selectedText(): string {
  const selection = getSelection();
  if (!selection || String(selection)) return String(selection ?? '');
  const ranges = Array.from({ length: selection.rangeCount }, (_, at) => selection.getRangeAt(at));
  selection.removeAllRanges();
  for (const range of ranges) selection.addRange(range);
  return String(selection);
}

function write(event: Event, to: DataTransfer): boolean {
  const selection = getSelection();
  const isOwn = event.defaultPrevented || elementAt(event.target)?.closest('input, textarea, [contenteditable]');
  const markup = selection && !selection.isCollapsed && !isOwn && copiedMarkup(selection);
  if (!markup) return false;
  to.setData('text/html', markup);
  return true;
}
