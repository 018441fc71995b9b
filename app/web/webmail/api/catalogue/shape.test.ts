import { expectTypeOf, test } from 'vitest';
import type { Params, Result } from './shape.ts';
import type * as api from './types.ts';

test('types come from the tables', () => {
  expectTypeOf<Result<'Mails.get'>['list']>().toEqualTypeOf<api.Mail[]>();
  expectTypeOf<api.Mail['to']>().toEqualTypeOf<{ name?: string; address?: string; contactId?: string }[] | undefined>();
  expectTypeOf<api.Folder['type']>().toEqualTypeOf<
    'FRoot' | 'FMail' | 'FContact' | 'FCalendar' | 'FTask' | 'FNote' | undefined
  >();
  expectTypeOf<{ folderIds: string[] }>().toExtend<Params<'Mails.get'>>();
  expectTypeOf<{ query: api.SearchQuery }>().not.toExtend<Params<'Mails.get'>>();
});
