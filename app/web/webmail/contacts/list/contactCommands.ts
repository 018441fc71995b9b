/*
 * Declares the commands of the contacts toolbar and of the context menu, together with the
 * situations in which they apply. Both draw on the same small condition objects, whose flags come
 * from `ContactsToolbarState`. The toolbar passes them as `when`, the menu as the `settings` of a
 * state. Chat commands are left out altogether when chat is off at the time of the call.
 */
import type { PreviewToolbar } from '../../../ui/buttons/ModuleToolbar.ts';
import { environment } from '../../../ui/environment.ts';
import type { MenuConfig } from '../../../ui/floating/Menu.ts';
import { createItemToolbar } from '../../common/items/ItemModule.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';

/** The situation by which toolbar and context menu show and enable their commands. */
export type ContactsToolbarState = Record<
  'isFolderWriteable' | 'isSomeContactSelected' | 'isAllSelectedContactsWriteable' | 'isSingleSelect' | 'isChatContact',
  boolean
>;

/**
 * These conditions build on each other by spreading, so a flag added to `SOME` also reaches
 * `SOME_WRITEABLE` and `ONE_WRITEABLE`. The latter ends up with three flags: some selected, all
 * writeable, a single one.
 */
const IN_WRITEABLE_FOLDER = { isFolderWriteable: true };
const SOME = { isSomeContactSelected: true };
const SOME_WRITEABLE = { ...SOME, isAllSelectedContactsWriteable: true };
const ONE_WRITEABLE = { ...SOME_WRITEABLE, isSingleSelect: true };
/**
 * Asks nothing about write access, so a chat can be opened from a contact that is read-only.
 */
const CHAT_PARTNER = { isSingleSelect: true, isChatContact: true };

export function createContactsToolbar(): PreviewToolbar {
  const chat = { itemId: 'btnSendMessage', text: tr('Open chat', 'contacts'), iconCls: 'btnSendMessage' };
  return createItemToolbar<ContactsToolbarState>([
    {
      itemId: 'btnNewItem',
      text: tr('New Contact', 'contacts'),
      iconCls: 'new',
      isDefault: true,
      when: [IN_WRITEABLE_FOLDER],
    },
    {
      itemId: 'btnNewGroup',
      text: tr('New Group', 'contacts'),
      iconCls: 'newContactGroup',
      when: [IN_WRITEABLE_FOLDER],
    },
    { itemId: 'btnEditItem', text: tr('Edit', 'common'), iconCls: 'edit', when: [ONE_WRITEABLE] },
    { itemId: 'btnRemoveItem', text: tr('Delete', 'common'), iconCls: 'delete', when: [SOME_WRITEABLE] },
    { itemId: 'btnSendMail', text: tr('Send Email', 'contacts'), iconCls: 'sendAsEmail', when: [SOME] },
    ...(settings.isIMEnabled() ? [{ ...chat, when: [CHAT_PARTNER] }] : []),
  ]);
}

export function contactsMenuConfig(): MenuConfig {
  // Wraps one condition as the single state of an entry. Entries are hidden by default, and the
  // alternative state makes them visible.
  const entry = (itemId: string, text: string, when: Partial<ContactsToolbarState>) => ({
    itemId,
    text,
    states: [{ settings: when }],
  });
  // Merged into one object, this asks for four flags at once. Unlike the toolbar's Edit, it also
  // needs the folder to be writeable, as does Delete below.
  const edit = entry('btnEditItem', tr('Edit', 'common'), { ...IN_WRITEABLE_FOLDER, ...ONE_WRITEABLE });
  return {
    itemStateSettings: { defaultState: { visible: false }, alternativeState: { visible: true } },
    items: [
      entry('btnSendMail', tr('Send Email', 'contacts'), SOME),
      ...(settings.isIMEnabled() ? [entry('btnSendMessage', tr('Open chat', 'contacts'), CHAT_PARTNER)] : []),
      ...(environment.look === 'older' ? [edit] : []),
      entry('btnRemoveItem', tr('Delete', 'common'), { ...IN_WRITEABLE_FOLDER, ...SOME_WRITEABLE }),
      { itemId: 'btnSendSourceAsAttachment', text: tr('Forward as Attachment', 'common') },
    ],
  };
}
