/*
 * Lists the bookable rooms and equipment among the common mailboxes: each is flattened into a
 * record of texts, then filtered, sorted, paged and cut down to the wanted fields. The total
 * counts the matches before paging.
 */
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';
import { isResource } from '../calendar/attendees.ts';
import type { Methods } from './call.ts';
import { withFields } from './itemList.ts';
import { pageOf, passes, sortBy } from './query.ts';

type Resource = Required<ApiRecord<'Resource'>>;

/** The rooms and things that can be booked. */
export const resources: Methods = {
  'Contacts.getResources': ({ world, account }, { query = {} }) => {
    const all = [...world.common.values()].filter(isResource).map(
      ({ owner, roots }): Resource => ({
        name: owner.displayName ?? '',
        address: owner.mailAddress ?? '',
        description: '',
        type: roots[0].place === 'FPlaceLocations' ? 'ResourceRoom' : 'ResourceEquipment',
      }),
    );
    // Every condition must hold, and without conditions everything passes. A field that doesn't
    // exist reads as undefined, which fails under any comparator, even NotEq.
    const found = all.filter((resource) =>
      (query.conditions ?? []).every(({ fieldName = '', comparator = 'Eq', value }) =>
        passes(column(resource, fieldName === 'QUICKSEARCH' ? 'name' : fieldName), comparator, String(value ?? '')),
      ),
    );
    const sorted = sortBy(found, query.orderBy ?? [], column, account.language);
    return { list: pageOf(sorted, query).map((one) => withFields(one, query.fields)), totalItems: found.length };
  },
};

/**
 * The name comes from the query, and the map finds only the record's own fields; plain indexing
 * would also find inherited ones such as "constructor".
 */
const column = (resource: Resource, name: string) => new Map(Object.entries(resource)).get(name);
