import * as api from '../../../api/api.ts';
import { listErrors } from '../../../api/calls/CallResponse.ts';
import type { CallError } from '../../../api/calls/types.ts';
import type { Params } from '../../../api/catalogue/shape.ts';
import { nextOrder } from '../../../frame/data/Operation.ts';
import { PagedLoader } from '../../../frame/data/PagedLoader.ts';
import { CACHE_FIELDS, type ContactData } from './ContactData.ts';

export interface ContactList {
  /** Absent when the read failed. */
  contacts?: readonly ContactData[];
  errors: readonly CallError[];
  /** When it was asked for, by `nextOrder`: what has happened since is newer than the list. */
  order: number;
}

/** Reads whole contact folders, one read after another. Errors are left to the caller to show. */
export class ContactLists {
  readonly #loader = new PagedLoader<ContactData, Params<'Contacts.getFromCache'>>({
    fn: api.Contacts.getFromCache,
    limit: 25_000,
    fields: CACHE_FIELDS,
  });
  #last: Promise<unknown> = Promise.resolve();

  /** No folder means all folders that the user can see, except that of the remembered addresses. */
  read(folderIds: readonly string[]): Promise<ContactList> {
    const list = this.#last.then(() => this.#readNow([...folderIds]));
    this.#last = list;
    return list;
  }

  #readNow(folderIds: string[]): Promise<ContactList> {
    const order = nextOrder();
    return new Promise((resolve) => {
      this.#loader.load(
        { folderIds },
        {
          success: (contacts) => resolve({ contacts, errors: [], order }),
          failure(errors, { response }) {
            response.stopErrorProcessing();
            resolve({ errors: listErrors(errors), order });
          },
        },
      );
    });
  }
}
