/*
 * Shows lists, trees, a pager and a grid on records in memory, among them empty, loading, paged,
 * grouped and very long lists. `show` draws the grid first and then the captioned figures, which
 * are built anew on each call. Three of the views are joined by drag and drop: people can be
 * dropped on a folder, and the steps can be put in another order. The record arrays are module
 * data; the list of selected people works on copies of them.
 */
import type { Component } from '../../ui/Component.ts';
import { ListDragZone, ListDropZone, type RowDrag, TreeDropZone } from '../../ui/drag/rowDrags.ts';
import { Grid } from '../../ui/lists/Grid.ts';
import { type ListRecord, MemoryList } from '../../ui/lists/ListData.ts';
import { Pager } from '../../ui/lists/Pager.ts';
import { RowSelectionModel } from '../../ui/lists/RowSelectionModel.ts';
import { RowView } from '../../ui/lists/RowView.ts';
import { child, html } from '../../ui/render.ts';
import { type ListedNode, TreeList } from '../../ui/tree/TreeList.ts';
import { TreeView } from '../../ui/tree/TreeView.ts';
import './lists.css';

export const title = 'Lists and trees';
export const order = 60;

interface Person extends ListRecord {
  name: string;
  /**
   * Missing for some people; the row's markup, its kind and the group it falls into depend on
   * this.
   */
  note?: string;
}
interface Folder extends ListedNode<Folder> {
  id: string;
  name: string;
  icon: string;
  count?: number;
  checked?: boolean;
}

const PEOPLE: Person[] = [
  { id: '1', name: 'Nadia Ferrand', note: 'Head of planning' },
  {
    id: '2',
    name: 'Ines Oyelaran-Castellanos von der Weidenstrasse',
    note: 'Works with the northern offices on Mondays',
  },
  { id: '3', name: '佐藤 美咲', note: '営業部' },
  { id: '4', name: 'Per' },
  { id: '5', name: 'مريم الحسن', note: 'المحاسبة' },
  { id: '6', name: 'Tomasz Wilk', note: 'Away until Thursday' },
];
const MANY: Person[] = Array.from({ length: 25_000 }, (_, n) => {
  // Spreads the letters evenly in rising order, so each group lies in one piece: n = 0 gives 65,
  // 'A', and n = 24,999 gives 65 + 25, 'Z'.
  const letter = String.fromCharCode(65 + Math.floor((n * 26) / 25_000));
  return {
    id: `m${n}`,
    name: `${letter}${(n * 7919).toString(36)}`,
    note: n % 3 === 0 ? 'Added yesterday' : undefined,
  };
});

const person = ({ name, note }: Person) => html`
  <div class="person">
    <b>${name[0]}</b>
    <span class="ellipsis">${name}${note ? html`<br /><small>${note}</small>` : ''}</span>
  </div>`;

/**
 * Copies the records, so the view doesn't share its objects with `PEOPLE`. The configuration is
 * spread last and may replace the store or the row.
 */
function people(config: object = {}): RowView<Person> {
  const view = new RowView<Person>({
    store: new MemoryList(PEOPLE.map((one) => ({ ...one }))),
    row: person,
    ...config,
  });
  // Positions 1 and 2 are the ids '2' and '3'. They are looked up in the view's own store because
  // it holds copies, and an id that isn't found adds nothing to the selection.
  view.selection.select([1, 2].map((n) => PEOPLE[n]).flatMap(({ id }) => view.store?.getById(id) ?? []));
  return view;
}

function folders(ticks: boolean): TreeView<Folder> {
  // The name is also the id, so names must be unique within the tree. Nodes with children start
  // expanded. With `ticks`, a node is checked if it has a count, even 0: 'Inbox' is, 'Drafts'
  // isn't. Without `ticks`, the spread of `false` adds no `checked` key at all.
  const make = (name: string, icon: string, count?: number, ...childNodes: Folder[]): Folder => ({
    id: name,
    name,
    icon,
    count,
    childNodes,
    expanded: childNodes.length > 0,
    ...(ticks && { checked: count !== undefined }),
  });
  const tree = new TreeList(
    make(
      'root',
      '',
      0,
      make('Inbox', 'FSubInbox', 12, make('Invoices and reminders of the southern offices', 'FFolder', 1240)),
      make('Drafts', 'FSubDrafts'),
      make('Sent Items', 'FSubSentItems'),
      make(
        'Projects',
        'FFolder',
        undefined,
        make('2026', 'FFolder', 3, make('Bridge', 'FFolder')),
        make('2025', 'FFolder'),
      ),
      make('Deleted Items', 'FSubDeletedItems'),
    ),
  );
  const view = new TreeView<Folder>({
    store: tree,
    label: 'Folders',
    node: ({ icon, name }) =>
      html`<span class="icon ${icon}"></span><span class="ellipsis" title=${name}>${name}</span>`,
    // Shows nothing for a missing count and for 0.
    action: ({ count }) => (count ? html`<small>${count}</small>` : ''),
  });
  view.selection.selectByIdOrAuto('Inbox');
  return view;
}

/**
 * Each entry is a caption followed by one or more components. The drag and drop zones are built
 * for their effect on the views and aren't kept in variables.
 */
function figures(): [caption: string, ...parts: Component[]][] {
  const selected = people({ label: 'People' });
  const tree = folders(false);
  // The group 'gallery' is also that of the tree's drop zone below, which lets these rows be
  // dropped there.
  new ListDragZone(selected, { group: 'gallery', getDragText: ({ records }) => `${records.length} people` });
  new TreeDropZone<Folder, RowDrag>(tree, {
    group: 'gallery',
    isValidDropPoint: ({ id }) => id !== 'Drafts',
    // Adds the number of dropped people: two on 'Inbox' turn 12 into 14, and two on 'Sent Items',
    // which has no count, give 2. The people stay in their list. The folder is changed in place,
    // so the store has to be told.
    drop: (folder, { records }) => {
      folder.count = (folder.count ?? 0) + records.length;
      (tree.store as TreeList<Folder>).changed(folder);
    },
  });

  const steps = new RowView<Person>({
    store: new MemoryList(['Ask', 'Plan', 'Build', 'Look at it', 'Ship'].map((name) => ({ id: name, name }))),
    selection: new RowSelectionModel<Person>({ mode: 'SINGLE' }),
    row: ({ name }) => html`<div class="step">${name}</div>`,
  });
  // The first record is enough for the text, because the selection mode 'SINGLE' allows no second
  // one. Drag and drop zone sit on the same view and share a group, which makes the list its own
  // target.
  new ListDragZone(steps, { group: 'steps', getDragText: ({ records }) => records[0].name });
  new ListDropZone(steps, { group: 'steps' });

  class Loading extends MemoryList<Person> {
    /**
     * Reports loading for good, although the store has records, so the view stays in that state.
     */
    override isLoading = () => true;
  }
  // Plays a server with pages: 320 records at 2 a page make 160 pages, all cut from the six
  // people.
  class Pages extends MemoryList<Person> {
    currentPage = 2;
    readonly pageSize = 2;
    getTotalCount = () => 320;
    loadPage(page: number) {
      this.currentPage = page;
      // The remainder runs from 0 to 4, so the slice ends at 6 at most and always holds two
      // people: page 4 gives positions 4 and 5, page 5 begins again at 0.
      this.loadRecords(PEOPLE.slice(page % 5, (page % 5) + 2));
    }
  }
  const pages = new Pages(PEOPLE.slice(0, 2));

  return [
    ['Several selected; drag them onto a folder', selected],
    ['Folders', tree],
    ['Folders to be ticked', folders(true)],
    [
      '25,000 people in groups',
      new RowView<Person>({
        store: new MemoryList(MANY, ({ name }) => name[0]),
        isVirtual: true,
        // A row with a note has two lines, one without has a single line; the kind tells the
        // virtual list which of the two it deals with.
        rowKind: ({ note }) => (note ? '2' : '1'),
        groupTitle: (name) => name,
        row: person,
      }),
    ],
    [
      'Groups that fold',
      new RowView<Person>({
        store: new MemoryList(PEOPLE, ({ note }) => (note ? 'With a note' : 'Without')),
        // The store's grouping function already returns readable names, so they serve as titles
        // unchanged. 'Per' is the one person under 'Without'.
        groupTitle: (name) => name,
        foldsGroups: true,
        row: person,
      }),
    ],
    ['Drag to put in order', steps],
    ['Empty', new RowView<Person>({ store: new MemoryList<Person>(), emptyText: 'No people', row: person })],
    ['Loading', new RowView<Person>({ store: new Loading(PEOPLE), row: person })],
    ['In pages', new RowView<Person>({ store: pages, row: person }), new Pager({ store: pages })],
  ];
}

interface Mail extends ListRecord {
  from: string;
  subject: string;
  date: string;
  size: number;
  isFlagged: boolean;
}
/**
 * All values follow from n, so each load gives the same mails, newest first: n = 0 to 3 run from
 * 09:41 down to 06:41, then come days from '26 Mar' at n = 4 to '9 Mar' at n = 39. Sizes start at
 * 12 and stay below 912.
 */
const MAILS: Mail[] = Array.from({ length: 40 }, (_, n) => ({
  id: `${n}`,
  from: PEOPLE[n % 6].name,
  subject: [
    'Offer for the new hall',
    'Re: Timetable for Thursday, and what we said about the two samples of the floor',
    '見積書の件',
  ][n % 3],
  date: n < 4 ? `0${9 - n}:41` : `${28 - Math.floor(n / 2)} Mar`,
  size: 12 + ((n * 37) % 900),
  isFlagged: n % 7 === 2,
}));

/**
 * The flag column has an icon class instead of a heading text, so `menuText` supplies its name for
 * the menu. The subject can't be hidden, which leaves at least one column.
 */
function grid(): Grid<Mail> {
  const made = new Grid<Mail>({
    stripeRows: true,
    rows: { store: new MemoryList(MAILS), label: 'Mails' },
    columns: [
      { dataIndex: 'from', text: 'From', flex: 3, minWidth: 125 },
      { dataIndex: 'subject', text: 'Subject', flex: 5, minWidth: 150, hideable: false },
      { dataIndex: 'date', text: 'Received', flex: 2, minWidth: 90, align: 'end', isDefaultDesc: true },
      { dataIndex: 'size', text: 'Size', width: 70, align: 'end', renderer: (size) => `${size} KB` },
      {
        dataIndex: 'isFlagged',
        menuText: 'Flag',
        headerCls: 'mailFlag',
        headerTooltip: 'Sort by flag',
        align: 'center',
        resizable: false,
        renderer: (isFlagged) => (isFlagged ? html`<span class="icon mailHasFlag"></span>` : ''),
      },
    ],
  });
  // Names the order in which `MAILS` is already built, newest first, so heading and rows agree.
  made.showSort('date', 'Desc');
  made.getSelectionModel().select(2);
  return made;
}

export const show = () => html`
  <div class="gallery-lists">
    <figure class="wide"><figcaption>In columns</figcaption>${child(grid())}</figure>
    ${figures().map(
      ([caption, ...parts]) =>
        html`<figure><figcaption>${caption}</figcaption>${parts.map((part) => child(part))}</figure>`,
    )}
  </div>`;
