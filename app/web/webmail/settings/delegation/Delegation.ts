/*
 * Puts the two sides of delegation on one page: the people who may act for the user, with a button
 * to add one, and the people the user acts for. The page owns a store for each side and gives it
 * to the list that draws it. Loading, saving and the reactions to clicks are left to the
 * controller, which reaches the stores and lists through the public fields.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { environment } from '../../../ui/environment.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import { Note, Section } from '../sections.ts';
import { Delegates } from './Delegates.ts';
import { DelegatesList } from './DelegatesList.ts';
import { InboundDelegationList } from './InboundDelegationList.ts';
import { InboundDelegations } from './InboundDelegations.ts';
import './Delegation.css';

/** The page with both sides of delegation. */
export class Delegation extends SettingsPanel {
  static override readonly alias: string = 'settingsdelegation';

  /**
   * The stores must be declared before the lists, since fields are set in this order and each list
   * takes its store when it is made.
   */
  readonly delegates = this.own(new Delegates());
  readonly inbound = this.own(new InboundDelegations());
  readonly delegatesList = new DelegatesList(this.delegates);
  readonly inboundList = new InboundDelegationList(this.inbound);
  readonly addButton = new Button({
    itemId: 'addDelegateBtn',
    iconCls: 'addIcon',
    text:
      environment.look === 'newer'
        ? tr('Delegate', 'settings', { t_comment: 'a verb: button that adds somebody who may act for the user' })
        : tr('Add delegate', 'settings'),
  });

  constructor() {
    super({
      title: environment.look === 'newer' ? tr('Delegation Settings', 'settings') : tr('Delegation', 'settings'),
    });
    const info = new Note(
      tr('You can accept invitations and send emails on behalf of the selected users.', 'settings'),
      {
        itemId: 'inboundInfo',
        hidden: true,
      },
    );
    // The count is known only after a load. The note starts hidden and is judged again at each
    // one, so it goes away when the list has become empty.
    this.listen(this.inbound, 'load', () => info.setVisible(this.inbound.getCount() > 0));
    this.setItems([
      new Section(tr('Delegates who can act on my behalf', 'settings'), [this.delegatesList, this.addButton]),
      new Section(tr('People I am a delegate for', 'settings'), [this.inboundList, info]),
    ]);
  }
}

declare global {
  interface ComponentAliases {
    settingsdelegation: Delegation;
  }
}
