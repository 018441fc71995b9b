import { expect, expectTypeOf, test } from 'vitest';
import * as consts from './consts.ts';
import {
  ASSISTANT_METHODS,
  ENUMS,
  fieldsOf,
  METHODS,
  type Params,
  PLAIN_OBJECTS,
  RECORDS,
  type Result,
} from './shape.ts';
import type * as api from './types.ts';

test('no row of the catalogue is missing', () => {
  const methods = Object.keys(METHODS);
  expect({
    interfaces: new Set(methods.map((method) => method.split('.')[0])).size,
    methods: methods.length,
    methodsWithoutInputs: Object.values(METHODS).filter(({ input }) => Object.keys(input).length === 0).length,
    records: Object.keys(RECORDS).length,
    enumerations: Object.keys(ENUMS).length,
    constants: Object.keys(consts).length,
  }).toEqual({
    interfaces: 22,
    methods: 178,
    methodsWithoutInputs: 42,
    records: 87,
    enumerations: 57,
    constants: 34,
  });
});

test('every type that a row names exists', () => {
  const kinds = ['string', 'int', 'number', 'boolean', 'date', 'object', 'json'];
  const known = new Set([...kinds, ...Object.keys(RECORDS), ...Object.keys(PLAIN_OBJECTS), ...Object.keys(ENUMS)]);
  const rows: object[] = [
    ...Object.values({ ...METHODS, ...ASSISTANT_METHODS }).flatMap(({ input, output }) => [input, output]),
    ...Object.values({ ...RECORDS, ...PLAIN_OBJECTS }),
  ];
  const named = rows.flatMap((row) => Object.values(row).map((type) => String(type).replace(/[[\]?]/g, '')));
  expect(named.filter((type) => !known.has(type))).toEqual([]);
});

test('fields come in the order of the wire', () => {
  expect(fieldsOf('SearchQuery')).toEqual([
    'fields',
    'conditions',
    'combining',
    'start',
    'limit',
    'plainPreviewLimit',
    'orderBy',
  ]);
});

test('types come from the tables', () => {
  expectTypeOf<Result<'Mails.get'>['list']>().toEqualTypeOf<api.Mail[]>();
  expectTypeOf<Result<'FreeBusy.get'>['list']>().toEqualTypeOf<api.FreeBusyInterval[][]>();
  expectTypeOf<Result<'Session.logout'>['redirectUrl']>().toEqualTypeOf<string | undefined>();
  expectTypeOf<api.Mail['to']>().toEqualTypeOf<{ name?: string; address?: string; contactId?: string }[] | undefined>();
  expectTypeOf<api.Folder['type']>().toEqualTypeOf<
    'FRoot' | 'FMail' | 'FContact' | 'FCalendar' | 'FTask' | 'FNote' | undefined
  >();
  expectTypeOf<{ folderIds: string[] }>().toExtend<Params<'Mails.get'>>();
  expectTypeOf<{ query: api.SearchQuery }>().not.toExtend<Params<'Mails.get'>>();
});
