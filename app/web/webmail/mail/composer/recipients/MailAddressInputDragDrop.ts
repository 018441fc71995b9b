import type { Component } from '../../../../ui/Component.ts';
import { type DragData, DragZone } from '../../../../ui/drag/DragZone.ts';
import { DropZone } from '../../../../ui/drag/DropZone.ts';
import { html } from '../../../../ui/render.ts';
import type { Item } from './Item.ts';
import './MailAddressInputDragDrop.css';
import type { TokenData } from './recipients.ts';

/** Whatever takes dropped recipients: an address field, or the text of a mail. It gets the focus after a drop. */
export interface TokenTarget extends Component {
  readonly readOnly?: boolean;
  /** Called for each token of a drop, in order; `index` begins at 0. */
  cloneAndAddItem(token: TokenData, index: number): void;
}

/** Whatever recipients are dragged out of. */
export interface TokenSource extends TokenTarget {
  getSelectedItems(): Item[];
  unselectAllItems(): void;
  removeItems(tokens: readonly Item[]): void;
}

interface TokenDrag extends DragData {
  readonly source: TokenSource;
  /** The selection as it stood when the drag began. */
  readonly tokens: readonly Item[];
}

const GROUP = 'MailAddressInputDragDropGroup';

/** Lets a component accept dropped recipients, except while it can't be edited. */
export function acceptTokenDrops(target: TokenTarget, isOpen = () => isEditable(target)): void {
  new DropZone<TokenDrag>(target, {
    group: GROUP,
    onNodeOver: (node, { source }) => {
      const isAllowed = source !== target && isOpen();
      node.classList.add('prepared-for-drop');
      node.classList.toggle('not-allowed', !isAllowed);
      return isAllowed ? 'move' : 'none';
    },
    onNodeOut: (node) => node.classList.remove('prepared-for-drop', 'not-allowed'),
    onNodeDrop: (_, { tokens }) => {
      for (const [index, token] of tokens.entries()) target.cloneAndAddItem(token.getData(), index);
      return true;
    },
  });
}

/** Lets the selected tokens of a field be dragged; they are removed when another field accepts them. */
export function allowTokenDrags(source: TokenSource): void {
  new DragZone<TokenDrag>(source, {
    group: GROUP,
    getDragData: ({ target }) => {
      const tokens = source.getSelectedItems();
      const isOnToken = target instanceof Element && target.closest('.mailaddressfield-label') !== null;
      return isOnToken && tokens.length > 0 && isEditable(source) ? { source, tokens, copy: false } : undefined;
    },
    getDragText: ({ tokens }) => html`${tokens.map(({ text }) => text).join(', ')}`,
    afterValidDrop: (zone, { tokens }) => {
      source.unselectAllItems();
      source.removeItems(tokens);
      zone.component.focus();
    },
    afterInvalidDrop: () => {
      source.unselectAllItems();
      source.focus();
    },
  });
}

function isEditable({ el, readOnly }: TokenTarget): boolean {
  return !readOnly && !el.closest('[data-disabled]');
}
