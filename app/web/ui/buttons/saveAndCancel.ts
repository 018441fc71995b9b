import type { Component } from '../Component.ts';
import { environment } from '../environment.ts';
import { Button } from './Button.ts';

export interface SaveCancelConfig {
  items?: readonly Component[];
  /** The two buttons come after the items, not before them. */
  appendItems?: boolean;
  /** True by default. */
  hasIcons?: boolean;
}

/** The items of a bar together with the buttons that end an editor, in the order and words of the look. */
export function withSaveAndCancel({ appendItems, hasIcons = true, items = [] }: SaveCancelConfig): Component[] {
  const { look, texts } = environment;
  const isOlder = look === 'older';
  const save = new Button({
    itemId: 'btnSave',
    text: isOlder ? texts.save : texts.create,
    iconCls: hasIcons ? 'save' : '',
    isDefault: true,
  });
  const cancel = new Button({
    itemId: 'btnCancel',
    text: texts.cancel,
    iconCls: hasIcons ? 'cancel' : '',
    isCancel: true,
  });
  const pair = isOlder ? [save, cancel] : [cancel, save];
  return appendItems ? [...items, ...pair] : [...pair, ...items];
}

let last = 0;

/** Controllers reach the buttons of a bar through its item id, so every bar has one. */
export const itemIdFor = (alias: string): string => `${alias}-${++last}`;
