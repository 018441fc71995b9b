/*
 * Draws one row for each delegation in the store it is given, with the person's details and a
 * checkbox for `accepted`. The records hold the state; the checkbox merely mirrors it.
 */
import { live } from 'lit-html/directives/live.js';
import { html } from '../../../ui/render.ts';
import { PeopleList } from '../../common/people/pickers/PeopleList.ts';
import { tr } from '../../locale/translate.ts';
import type { InboundDelegationModel, InboundDelegations } from './InboundDelegations.ts';

/** The people for whom the user may act. A click on a row, or on its box, accepts or declines. */
export class InboundDelegationList extends PeopleList<InboundDelegationModel> {
  static override readonly alias: string = 'inbounddelegationlist';
  static override readonly cls: string = 'rowView peopleList delegationList';

  constructor(store: InboundDelegations) {
    super({
      itemId: 'settingsInboundDelegations',
      store,
      selectable: false,
      loadMask: false,
      label: tr('People I am a delegate for', 'settings'),
      emptyText: tr('You are not a delegate of anyone', 'delegation'),
      // The principal is spread last, so a `type` of its own replaces 'ptUser'.
      getUserDetails: (row) => ({ type: 'ptUser', ...row.get('principal') }),
      // `live` compares with the box's present state in the page, not with the last rendered
      // value. Without it, a box that the browser has toggled could stay out of step with its
      // record.
      actionCellTpl: (row, list) =>
        html`<input type="checkbox" aria-label=${list.getNameOrMail(row)} .checked=${live(row.get('accepted'))} />`,
    });
  }
}

declare global {
  interface ComponentAliases {
    inbounddelegationlist: InboundDelegationList;
  }
}
