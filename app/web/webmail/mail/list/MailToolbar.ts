import { Button, type ButtonConfig } from '../../../ui/buttons/Button.ts';
import type { StateEntry } from '../../../ui/buttons/ItemStates.ts';
import { PreviewToolbar } from '../../../ui/buttons/ModuleToolbar.ts';
import { MoreButton } from '../../../ui/buttons/MoreButton.ts';
import { Filler } from '../../../ui/buttons/Separator.ts';
import { environment } from '../../../ui/environment.ts';
import { constants } from '../../frame/start/constants.ts';
import { tr } from '../../locale/translate.ts';
import { mailCommands } from '../commands/mailCommands.ts';
import type { MailToolbarState } from './MailToolbarState.ts';

type Settings = Partial<MailToolbarState>;

const SHOWN = { visible: true, enabled: true };
const HIDDEN = { visible: false };
const ONE: Settings = { selected: true, multiselect: false };

const when = (settings: Settings, state: StateEntry['state'] = SHOWN): StateEntry => ({ settings, state });
const exceptReadOnly = when({ containsReadOnly: true }, HIDDEN);

/**
 * The commands for the selected mails, above list and reading view. `setState` shows those that fit; the window's
 * controller carries them out by their item ids. In the newer look the reading view has them, and this bar stays
 * hidden.
 */
export class MailToolbar extends PreviewToolbar {
  static override readonly alias: string = 'mailtoolbar';
  static override readonly cls: string = 'webmailToolbar moduleToolbar mailToolbar';

  constructor() {
    const defaults: MailToolbarState = {
      containsSeen: false,
      containsUnseen: false,
      containsFlagged: false,
      containsUnflagged: false,
      containsSpam: false,
      containsNotSpam: false,
      containsDraft: false,
      containsReadOnly: false,
      multiselect: false,
      selected: true,
      singleFolder: true,
      isInWindow: environment.isInWindow,
    };
    super({
      hidden: environment.look === 'newer',
      items: [...createButtons(), new MoreButton(moreButton()), new Filler(), ...createLastButtons()],
      itemStateSettings: { deep: true, defaultState: { visible: false, enabled: false } },
      defaultSettings: defaults,
    });
  }
}

function createButtons(): Button[] {
  const answer = [when({ containsDraft: false, ...ONE })];
  const draft = { containsReadOnly: false, containsDraft: true, isInWindow: false };
  const learnsSpam = {
    visible: constants.IS_SPAM_LERNING_ENABLED === true,
    enabled: constants.IS_SPAM_LERNING_ENABLED === true,
  };
  return toButtons([
    {
      itemId: 'btnNewItem',
      text: tr('Compose', 'mail', { t_comment: 'a verb: write a new mail' }),
      iconCls: 'compose',
      isDefault: true,
      states: [when({ isInWindow: false })],
    },
    { itemId: 'btnReply', text: tr('Reply', 'mail'), iconCls: 'reply', states: answer },
    { itemId: 'btnReplyAll', text: tr('Reply All', 'mail'), iconCls: 'replyAll', states: answer },
    { itemId: 'btnForward', text: tr('Forward', 'mail'), iconCls: 'forward', states: answer },
    {
      itemId: 'btnOpen',
      text: tr('Open', 'mail'),
      iconCls: 'open',
      states: [when({ ...draft, multiselect: false }), when(draft, { visible: true, enabled: false })],
    },
    {
      itemId: 'btnRemoveItem',
      text: tr('Delete', 'mail'),
      tooltip: tr('Delete selected messages', 'mail'),
      iconCls: 'delete',
      states: [exceptReadOnly, when({ selected: true, containsReadOnly: false, isAttachment: false })],
    },
    {
      itemId: 'btnSpam',
      text: tr('Spam', 'mail'),
      tooltip: tr('Mark as Spam', 'mail'),
      iconCls: 'spam',
      states: [
        exceptReadOnly,
        when({ selected: true, containsDraft: false, containsSpam: false, isAttachment: false }, learnsSpam),
      ],
    },
    {
      itemId: 'btnNotSpam',
      text: tr('Not Spam', 'mail'),
      iconCls: 'notSpam',
      hidden: true,
      states: [
        exceptReadOnly,
        when({ selected: true, containsSpam: true, containsDraft: false }, learnsSpam),
        when({ containsSpam: false }, HIDDEN),
      ],
    },
  ]);
}

function createLastButtons(): Button[] {
  const buttons = toButtons([{ itemId: 'btnPrint', text: tr('Print', 'mail'), iconCls: 'print', states: [when(ONE)] }]);
  if (!environment.isTouch || environment.isInWindow) return buttons;
  const tooltip = tr('Full screen', 'mail');
  return [...buttons, new Button({ itemId: 'btnFullScreen', iconCls: 'fullScreen', tooltip, isFlat: true })];
}

function moreButton(): ConstructorParameters<typeof MoreButton>[0] {
  const mark = (itemId: string, text: string, settings: Settings) => ({
    itemId,
    text,
    states: [
      when({ containsReadOnly: true, selected: true }, HIDDEN),
      when({ ...settings, isAttachment: false }),
      when({}, HIDDEN),
    ],
  });
  return {
    itemId: 'btnMore',
    states: [when(ONE), when({ multiselect: true, containsReadOnly: false })],
    menu: mailCommands.available([
      { itemId: 'btnEditItem', text: tr('Edit as New', 'mail'), states: [when(ONE)] },
      {
        itemId: 'btnInviteRecipients',
        text: tr('Invite Recipients', 'mail'),
        states: [when({ ...ONE, isInWindow: false })],
      },
      mark('btnMarkAsFlagged', tr('Flag', 'mail'), { containsUnflagged: true }),
      mark('btnUnmarkAsFlagged', tr('Unflag', 'mail'), { containsFlagged: true }),
      mark('btnMarkAsRead', tr('Mark as Read', 'mail'), { containsUnseen: true }),
      mark('btnMarkAsUnread', tr('Mark as Unread', 'mail'), { containsSeen: true }),
    ]),
  };
}

const toButtons = (configs: readonly ButtonConfig[]) =>
  mailCommands.available(configs).map((config) => new Button({ isFlat: !config.isDefault, ...config }));

declare global {
  interface ComponentAliases {
    mailtoolbar: MailToolbar;
  }
}
