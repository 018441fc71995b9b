/*
 * Drives the library's widgets in a real browser, as a calling script and a user would: configs go
 * in through `lib`, clicks and keys through the browser's own events. Covered are classes derived
 * by scripts, forms with every item type, and grids with local and remote rows. No server takes
 * part: each remote call lands in `requests`, where a test answers it by hand, so the order and
 * number of calls are part of what is checked. Internal errors gather in `reports`, which several
 * tests compare as a whole, so an unexpected report makes them fail.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { redrawn } from '../../../../ui/testWaits.ts';
import { boxText, lib, reports, requests } from '../testLibrary.ts';
import type { GridConfig, T_Grid } from './grid/Grid.ts';
import type { ItemConfig } from './items/FormItem.ts';

/**
 * Matches the beginning of the button's accessible name, so text after it doesn't matter. The name
 * becomes part of a regular expression without escaping.
 */
const press = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) }).click();
/**
 * Sorting by name falls back on the size, which gives rows of equal names a definite order. The
 * renderer returns markup on purpose: the tests expect to see its tags as text.
 */
const t_columns = {
  t_items: [
    { t_columnId: 'name', t_caption: 'Name', t_additionalSortColumns: ['size'], t_isEditable: true },
    { t_columnId: 'size', t_caption: 'Size', t_renderer: (size: unknown) => `<b>${size}</b>` },
  ],
};
/**
 * The rows share one name and differ in size: `rowsOf(2)` gives `row` with 0 and `row` with 1.
 */
const rowsOf = (count: number, name = 'row') => Array.from({ length: count }, (_, size) => ({ name, size }));
/**
 * A row that isn't drawn has no node and gives an empty list.
 */
const cells = (grid: T_Grid, index: number) =>
  [...(grid.t_extWidget.getView().getNode(index)?.children ?? [])].map((cell) => cell.textContent);

test('a constructor that is a plain function derives from a widget class', () => {
  function T_List(this: T_Grid, id: string) {
    // The old way to call a base constructor: `lib.T_Grid` has to initialise the object it gets as
    // `this`, which a native class would refuse.
    Reflect.apply(lib.T_Grid, this, [id, { t_columns, t_style: 'wide' }]);
  }
  vi.stubGlobal('app', { widgets: { T_List } });
  onTestFinished(() => void vi.unstubAllGlobals());
  // This name has no namespace, so the call is expected to be reported; the next one registers the
  // class.
  lib.t_extend('T_List', lib.T_Grid);
  lib.t_extend('app.widgets.T_List', lib.T_Grid, {
    _t_propertiesMapping: lib._t_extendPropertiesMapping(lib.T_Grid, { t_style: 'cls' }),
    t_getSettingsId: () => 'own',
  });
  // `Reflect.construct` stands in for `new`, which TypeScript doesn't accept for a plain function
  // of this type.
  const list: T_Grid = Reflect.construct(T_List, ['list']);
  expect([...list.t_extWidget.el.classList]).toEqual(expect.arrayContaining(['libraryGrid', 'wide']));
  expect(['T_Grid', 'app.widgets.T_List', 'T_Form'].map((name) => list.t_isInstanceOf(name))).toEqual([
    true,
    true,
    false,
  ]);
  expect([list._t_constructorName, lib._t_externalClasses]).toEqual([
    'app.widgets.T_List',
    { 'app.widgets': ['T_List'] },
  ]);
  expect([lib.t_getWidgetById('list'), Object.keys(lib.t_getWidgetSettings(list))]).toEqual([list, ['own']]);
  // The mapping was extended for the subclass alone; the base's table must not have changed with
  // it.
  expect(lib.T_Grid.prototype._t_propertiesMapping).not.toHaveProperty('t_style');
  // A second widget with a used ID is reported, yet it takes over the ID.
  const twin = new lib.T_Form('list');
  expect(lib.t_getWidgetById('list')).toBe(twin);
  expect(reports).toEqual([
    "Internal error: A subclass name T_List doesn't contain a namespace",
    expect.stringContaining('Widget ID "list" already exists.\n'),
  ]);
});

describe('a form', () => {
  const t_options = ['a', 'b'].map((t_value) => ({ t_value, t_caption: `<i>${t_value}</i>` }));
  // The value that an item starts with and the one it is given later. Types not listed use `a` and
  // `b`, which are also the values of `t_options`. The language field has its own list and so
  // needs values from there.
  const VALUES: Record<string, [first: unknown, second: unknown] | undefined> = {
    t_checkbox: [false, true],
    t_date: [new Date(2031, 0, 1), new Date(2031, 0, 2)],
    t_formUploadButton: [[], []],
    t_number: [1, 2],
    t_progressBar: [0.25, 0.5],
    t_selectLanguage: ['cs', 'de'],
    t_slider: [1, 2],
    t_spinner: [1, 2],
  };
  // Tested against constructor names, not the type keys.
  const WITHOUT_VALUE = /Container|T_FormButton/;

  test('builds every item type with its caption as text, and gives and takes its value', async () => {
    const types = Object.entries(lib._t_typeToConstructorMap);
    const valuesOf = (type: string) => VALUES[type] ?? ['a', 'b'];
    const t_items = types.map(
      ([type]): ItemConfig => ({
        t_type: type,
        t_id: type,
        t_caption: `<i>${type}</i>`,
        t_value: valuesOf(type)[0],
        t_options,
      }),
    );
    const form = new lib.T_Form('form', { t_items });
    form.t_show();
    await redrawn();
    // The number guards the loop below: a type that is added or lost must be noticed here. No `i`
    // element may exist, as that would mean that a caption was parsed as markup.
    expect([types.length, reports, form.t_extWidget.el.querySelector('i')]).toEqual([25, [], null]);
    for (const [type, name] of types) {
      const item = form.t_getItem(type) ?? expect.unreachable(type);
      expect(item.t_isInstanceOf(name), type).toBe(true);
      if (WITHOUT_VALUE.test(name)) continue;
      // Must be read before `t_setValue`, since the comparison wants the initial value as well.
      const before = item.t_getValue();
      item.t_setValue(valuesOf(type)[1]);
      expect([before, item.t_getValue()], type).toEqual(valuesOf(type));
      expect(item.t_extWidget.el.textContent, type).toContain(`<i>${type}</i>`);
    }
  });

  // The restricted item disappears silently, the unknown one with a report.
  test('finds nested items, leaves out restricted and unknown ones, and tells of changes', async () => {
    const t_onChange = vi.fn();
    const form = new lib.T_Form('form', {
      t_restrictBy: 'guest',
      t_items: [
        { t_id: 'secret', t_restrictions: ['admin'] },
        { t_type: 't_unknown' },
        {
          t_type: 't_fieldset',
          t_items: [{ t_type: 't_spinner', t_id: 'count', t_value: 1, t_maxValue: 2, t_onChange }],
        },
      ],
    });
    const t_update = vi.fn();
    lib.t_registerObserver(form, { t_update });
    form.t_show();
    await press('Increase');
    // The first click goes from 1 to 2, the second is held at the maximum of 2. The value stays
    // the same then, so listener and observer are called only once.
    await press('Increase');
    expect([form.t_getData(), t_onChange.mock.calls.length, t_update.mock.calls.length]).toEqual([{ count: 2 }, 1, 1]);
    expect(reports).toEqual(['Internal error: undefined constructor for item type t_unknown']);
  });

  test.each([
    ['', false],
    [' ', false],
    ['a b', false],
    ['a@b', false],
    ['Jörg.2_a+b-c', true],
  ])('a button that validates acts on the alias "%s": %s', async (t_value, isTaken) => {
    // The first two samples fail as blank, the second of them after trimming; the next two fail on
    // the space and the `@`, which the pattern doesn't allow.
    const t_validator = { t_functionName: 't_aliasName', t_allowBlank: false };
    const t_onClick = vi.fn();
    const dialog = new lib.T_Dialog('dialog', {
      t_content: new lib.T_Form('form', { t_items: [{ t_value, t_validator }] }),
      t_buttons: [{ t_caption: 'OK', t_validateBeforeClick: true, t_onClick }],
    });
    dialog.t_show();
    await press('OK');
    expect(t_onClick.mock.calls.map(([toolbar]) => toolbar.t_dialog.t_id)).toEqual(isTaken ? ['dialog'] : []);
    // After a refusal the focus must be in the invalid field; otherwise it is on something without
    // that mark.
    expect(document.activeElement?.ariaInvalid).toBe(isTaken ? null : 'true');
  });
});

describe('a grid', () => {
  function showGrid(config: Partial<GridConfig> = {}): T_Grid {
    const grid = new lib.T_Grid('grid', { t_columns, ...config });
    grid.t_show();
    return grid;
  }
  const remote = { t_pageSize: 100, t_remoteData: { t_root: 'list', t_jsonRpc: { method: 'Things.get' } } };
  // Answers the latest request. With 250 items in all and pages of 100 there are three pages.
  const answer = (list: object[], totalItems = 250) => requests.at(-1)?.answer(200, { result: { list, totalItems } });
  const range = () => document.querySelector('.pager .barLabel')?.textContent;

  test('draws few of many rows, sorts by further columns, and shows a renderer’s markup as text', async () => {
    const grid = showGrid();
    grid.t_setData([...rowsOf(25_000, 'b'), { name: 'B', size: 0.5 }, { name: 'a', size: 1 }]);
    await press('Name');
    // `b` and `B` count as equal names, so the size decides between them: 0, then 0.5.
    expect([0, 1, 2].map((index) => cells(grid, index))).toEqual([
      ['a', '<b>1</b>'],
      ['b', '<b>0</b>'],
      ['B', '<b>0.5</b>'],
    ]);
    // Of the 25,002 rows only those near the visible part may have elements.
    expect(grid.t_extWidget.getView().getNodes().length).toBeLessThan(80);
  });

  test('a refresh keeps page, sorting, scroll position and rows; another page begins at its top', async () => {
    const grid = showGrid(remote);
    const view = grid.t_extWidget.getView();
    answer(rowsOf(100));
    await press('Name');
    answer(rowsOf(100));
    view.setScrollTop(300);
    await press('Next page');
    answer(rowsOf(100));
    expect(view.el.scrollTop).toBe(0);
    await expect.poll(range).toBe('101 – 200 of 250');

    view.setScrollTop(300);
    // Kept to prove later that the refresh fills the same element again instead of replacing it.
    const row = view.getNode(12);
    grid.t_reloadData();
    // Two reloads in a row must end in a single request, which goes out by the time the page is
    // redrawn.
    grid.t_reloadData();
    await redrawn();
    const orderBy = ['name', 'size'].map((columnName) => ({ columnName, direction: 'Asc' }));
    // The first three requests were for showing, sorting and paging. The refresh has to repeat
    // both the page and the sorting.
    expect(requests.slice(3).map(({ params }) => params)).toEqual([{ query: { start: 100, limit: 100, orderBy } }]);
    expect(view.el.querySelector('.mask')).toBeNull();
    answer(rowsOf(100, 'newer'));
    expect([view.el.scrollTop, view.getNode(12), cells(grid, 12)[0]]).toEqual([300, row, 'newer']);

    grid.t_reloadData();
    // With just 3 items left, a page that starts at 100 can't exist, so the grid has to ask again
    // from 0.
    answer([], 3);
    expect(requests.at(-1)?.params).toMatchObject({ query: { start: 0 } }); // the shown page has gone
  });

  const refusal = { message: 'No <b>%1</b>', data: { messageParameters: { positionalParameters: ['<i>way'] } } };
  test.each([
    [0, '', 'Server is not responding'],
    [500, '<h1>Oh</h1>', 'The server has sent an invalid response.'],
    [200, { jsonrpc: '2.0' }, 'The server has sent an invalid response.'],
    [200, { error: refusal }, 'No <b><i>way</b>'],
  ])('status %i with %j shows one alert, and leaves rows and sort mark as they were', async (status, body, text) => {
    const grid = showGrid(remote);
    answer(rowsOf(2));
    await press('Name');
    requests[1].answer(status, body);
    // Sorting and reloading fail one after the other, but only one alert may be open. The sort
    // mark must be missing because the sorted rows never came.
    grid.t_reloadData();
    requests[2].answer(status, body);
    await redrawn();
    expect([boxText(), lib._t_alertStack.length, cells(grid, 0)[0]]).toEqual([text, 1, 'row']);
    expect(grid.t_extWidget.el.querySelector('.sorted, .mask')).toBeNull();
  });

  test('an edited cell and its row are marked until the value is the old one again', async () => {
    const grid = showGrid();
    const data = rowsOf(1);
    // Leaves out rows under `.samples`, which aren't part of the data.
    const marks = () =>
      grid.t_extWidget.el.querySelectorAll('.listRows:not(.samples) :is(.changedRow, .changedCell)').length;
    grid.t_setData(data);
    await page.getByRole('option').getByText('row').dblClick();
    await userEvent.keyboard('new{Enter}');
    await expect.poll(marks).toBe(2);
    // The edit shows up in what the grid returns, while the array that was handed in keeps its old
    // value.
    expect([grid.t_getData(), data]).toEqual([[{ name: 'new', size: 0 }], rowsOf(1)]);
    // Escape discards the first text; the second edit types the original value and commits it with
    // Tab.
    await userEvent.keyboard('{F2}dropped{Escape}{Enter}row{Tab}');
    await expect.poll(marks).toBe(0);
    expect(grid.t_getData()).toEqual(data);
  });

  test('a dialog’s button takes the first click while a cell is edited, and finds what was typed', async () => {
    const grid = new lib.T_Grid('grid', { t_columns });
    const saved = vi.fn();
    const t_onClick = () => {
      // Takes over the text of the open editor; the data is read only after that.
      grid.t_completeEditorEdit();
      saved(grid.t_getData());
    };
    const t_buttons = [{ t_caption: 'OK', t_onClick }];
    new lib.T_Dialog('dialog', { t_content: grid, t_width: 400, t_height: 300, t_buttons }).t_show();
    grid.t_setData(rowsOf(1));
    await page.getByRole('option').getByText('row').dblClick();
    await userEvent.keyboard('new');
    await press('OK');
    expect(saved.mock.calls).toEqual([[[{ name: 'new', size: 0 }]]]);
  });

  test('in a dialog that was out of the page it shows its rows again', async () => {
    const grid = new lib.T_Grid('grid', { t_columns });
    const dialog = new lib.T_Dialog('dialog', { t_content: grid, t_width: 400, t_height: 300 });
    const view = grid.t_extWidget.getView();
    grid.t_setData(rowsOf(1000));
    dialog.t_show();
    view.setScrollTop(9000);
    dialog.t_hide();
    // Hiding takes the grid out of the page, where an element loses its scroll position. The rows
    // drawn afterwards must fit the range that is visible then.
    expect(view.el.isConnected).toBe(false);
    dialog.t_show();
    expect(view.getNode(view.getVisibleRange().first)).toBeDefined();
  });
});
