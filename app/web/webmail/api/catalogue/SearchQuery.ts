import type * as api from './types.ts';

/**
 * The query of a list, built in one line: `new SearchQuery({ limit: -1 }).eq('type', 'ResourceRoom').asc('name')`.
 * Its own members are the query as it travels, so it can stand wherever a plain one does.
 */
export class SearchQuery implements api.SearchQuery {
  declare fields?: string[];
  declare conditions?: api.SubCondition[];
  declare combining?: api.LogicalOperator;
  declare start?: number;
  declare limit?: number;
  declare plainPreviewLimit?: number;
  declare orderBy?: api.SortOrder[];

  constructor(query: api.SearchQuery = {}) {
    Object.assign(this, query);
  }

  condition(fieldName: string, comparator: api.CompareOperator, value: unknown): this {
    this.conditions = [...(this.conditions ?? []), { fieldName, comparator, value }];
    return this;
  }

  eq(fieldName: string, value: unknown): this {
    return this.condition(fieldName, 'Eq', value);
  }

  notEq(fieldName: string, value: unknown): this {
    return this.condition(fieldName, 'NotEq', value);
  }

  lessThan(fieldName: string, value: unknown): this {
    return this.condition(fieldName, 'LessThan', value);
  }

  greaterThan(fieldName: string, value: unknown): this {
    return this.condition(fieldName, 'GreaterThan', value);
  }

  lessEq(fieldName: string, value: unknown): this {
    return this.condition(fieldName, 'LessEq', value);
  }

  greaterEq(fieldName: string, value: unknown): this {
    return this.condition(fieldName, 'GreaterEq', value);
  }

  like(fieldName: string, value: unknown): this {
    return this.condition(fieldName, 'Like', value);
  }

  asc(columnName: string): this {
    return this.order(columnName, 'Asc');
  }

  desc(columnName: string): this {
    return this.order(columnName, 'Desc');
  }

  /** No private member: a record of the server's that is bound to these methods is no instance. */
  protected order(columnName: string, direction: api.SortDirection): this {
    this.orderBy = [...(this.orderBy ?? []), { columnName, direction }];
    return this;
  }
}
