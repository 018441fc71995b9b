/*
 * Translates what a store's operation asks for into the parameters of a list request, written
 * straight into the `params` passed in. Page, fields and preview length go into `query` first, so
 * that the fixed parameters can override single members of it or remove it. Conditions and sort
 * orders are added last, behind those that the fixed parameters brought along.
 */
import type * as api from '../../api/catalogue/types.ts';
import { comparatorOf, isCondition } from './filters.ts';
import type { Model } from './Model.ts';
import { type Plain, setFieldValue } from './mapping.ts';
import type { Operation } from './Operation.ts';
import type { Direction } from './sorting.ts';

const directions: Readonly<Record<Direction, Pick<api.SortOrder, 'direction' | 'caseSensitive'>>> = {
  ASC: { direction: 'Asc', caseSensitive: true },
  Asc: { direction: 'Asc', caseSensitive: true },
  asc: { direction: 'Asc', caseSensitive: false },
  DESC: { direction: 'Desc', caseSensitive: true },
  Desc: { direction: 'Desc', caseSensitive: true },
  desc: { direction: 'Desc', caseSensitive: false },
};

/**
 * Fills the parameters of a list read: the operation's page, then the fixed parameters over it, then filters and
 * sorters.
 */
export function fillQuery<R extends Model>(
  params: Plain,
  operation: Operation<R>,
  fields: readonly string[],
  defaultParams: Readonly<Plain>,
): void {
  const { start, limit, options } = operation;
  const query: api.SearchQuery = {};
  if (fields.length > 0) query.fields = [...fields];
  // Compared with undefined because 0 is a valid start, that of the first page.
  if (start !== undefined) query.start = start;
  if (limit !== undefined) query.limit = limit;
  if (options.plainPreviewLimit !== undefined) query.plainPreviewLimit = options.plainPreviewLimit;
  params.query = query;
  for (const [path, value] of Object.entries(defaultParams)) setFieldValue(params, path, value);

  const conditions: api.SubCondition[] = [];
  for (const { property, value } of operation.filters) {
    if (property === undefined) continue;
    // Conditions are collected for the query; any other value becomes a parameter of its own,
    // beside the query, and replaces one of the same name.
    if (isCondition(value))
      conditions.push({ fieldName: property, comparator: comparatorOf(value.cmp), value: value.value });
    else params[property] = value;
  }
  // Sorters without a property, or not marked `remote`, yield nothing. A missing direction counts
  // as "ASC", which is case-sensitive.
  const orderBy = operation.sorters.flatMap(({ property, direction = 'ASC', remote }) =>
    property !== undefined && remote ? [{ columnName: property, ...directions[direction] }] : [],
  );

  const sent = params.query as api.SearchQuery | undefined; // the fixed parameters may have taken it out
  if (!sent) return;
  if (conditions.length > 0) sent.conditions = [...(sent.conditions ?? []), ...conditions];
  if (orderBy.length > 0) sent.orderBy = [...(sent.orderBy ?? []), ...orderBy];
  // With no fields, page, conditions or sorters the query would be an empty object, so the
  // parameter is left out altogether.
  if (Object.keys(sent).length === 0) delete params.query;
}
