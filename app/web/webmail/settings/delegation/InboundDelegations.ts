/*
 * Holds the page's editable records of who lets the user act for them. Loading goes through the
 * shared `InboundDelegation` instance, and saving drops what that instance holds, so that its
 * other users read the new state too. Changes live in the records' dirty flags until they are
 * committed or rejected.
 */
import * as api from '../../api/api.ts';
import { InboundDelegation } from '../../common/people/delegation/InboundDelegation.ts';
import type { Fields } from '../../frame/data/fields.ts';
import { Model } from '../../frame/data/Model.ts';
import { BaseDelegation } from './BaseDelegation.ts';

export interface InboundDelegationFields {
  principal: api.Principal;
  mailboxId: string;
  accepted: boolean;
}

/** A person for whom the user may act. */
export class InboundDelegationModel extends Model<InboundDelegationFields> {
  static override readonly fields: Fields<InboundDelegationFields> = {
    principal: { defaultValue: {} },
    mailboxId: { defaultValue: '' },
    accepted: { defaultValue: false },
  };
}

declare global {
  interface StoreIds {
    'settings.inbounddelegations': InboundDelegations;
  }
}

/** The delegations to the user, as the delegation page accepts and declines them. */
export class InboundDelegations extends BaseDelegation<InboundDelegationModel> {
  constructor() {
    super({ model: InboundDelegationModel, storeId: 'settings.inbounddelegations' });
  }

  protected hasChanges(): boolean {
    return this.allRecords.some((record) => record.dirty);
  }

  protected restore(): void {
    for (const record of this.allRecords) if (record.dirty) record.reject();
  }

  /**
   * Makes the present values the new baseline, after which `hasChanges` is false and `restore` has
   * nothing to undo.
   */
  resetInitData(): void {
    for (const record of this.allRecords) if (record.dirty) record.commit();
  }

  protected async fetch(): Promise<InboundDelegationModel[] | undefined> {
    const shared = InboundDelegation.getInstance();
    // Forces a new read, since the shared list may be older than the page.
    shared.invalidate();
    return (await shared.load())?.map((entry) => InboundDelegationModel.from(entry));
  }

  protected async send(): Promise<boolean> {
    // The whole list goes out, not just the dirty records.
    const list = this.allRecords.map((record) => record.getData());
    const { ok, uncertain } = await api.attempt(api.Delegation.setInbound({ list }));
    // After an uncertain outcome the server may have stored the list, so the shared copy is
    // dropped although the save counts as failed.
    if (ok || uncertain) InboundDelegation.getInstance().invalidate();
    return ok;
  }
}
