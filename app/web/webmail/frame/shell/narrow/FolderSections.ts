/*
 * Turns the folder tree of one module into menu rows and hands each press back to that tree.
 * draw() chooses one of three pictures: the open group, the calendars with their checkboxes, or
 * the top folders and groups. The folders are not copied: events of the store and of the selection
 * call the host's redraw(), and the next draw() reads the tree again. What is kept here is the
 * state of the menu, such as the open group, the unfolded folders and the number of rows drawn so
 * far.
 */
import { live } from 'lit-html/directives/live.js';
import type { Found } from '../../../../ui/query.ts';
import { html, type Markup, nothing } from '../../../../ui/render.ts';
import { Source } from '../../../../ui/Source.ts';
import { attempt, Folders } from '../../../api/api.ts';
import { tr, trLater } from '../../../locale/translate.ts';
import { afterPaint } from '../../utils/afterPaint.ts';
import { isHexColor } from '../../utils/colors.ts';
import { type MenuRow, menuIcon, menuRow, menuSection } from './menuRows.ts';

/** A module's folder panel. The menu draws from its store and acts through it, so the module gets its usual events. */
export type FolderSource = Found<'foldertree'>;
type FolderNode = NonNullable<ReturnType<FolderSource['getTargetFolder']>>;

export interface FolderSectionsHost {
  /** Something has changed that the sections show. */
  redraw(): void;
  /** The user has gone into a group, or has come back. */
  navigated(): void;
  close(): void;
}

/** A group shows a screenful of its folders at once, and so many more with each frame. */
const FIRST_ROWS = 20;
const MORE_ROWS = 100;

/**
 * Functions, so that a title is looked up when the section is drawn. A module without an entry
 * gets the title "Folders".
 */
const TITLES: Readonly<Partial<Record<string, () => string>>> = {
  mail: trLater('Mailboxes', 'common', { t_comment: 'heading above the mail folders' }),
  contacts: trLater('Contacts', 'common'),
  tasks: trLater('Tasks', 'common'),
  notes: trLater('Notes', 'common'),
};

/** The folders of one module in the menu of a narrow window: its top folders and groups, or all folders of one group. */
export class FolderSections extends Source {
  readonly #moduleId: string;
  readonly #source: FolderSource;
  readonly #host: FolderSectionsHost;
  /** The ids of the top folders whose subfolders show. */
  readonly #unfolded = new Set<string>();
  /**
   * An id, not a node: #group looks for it among the roots at each use. An id that is no longer
   * there counts as no group, and draw() falls back to the top.
   */
  #groupId: string | undefined;
  #rowLimit = FIRST_ROWS;
  #isGrowing = false;

  constructor(moduleId: string, source: FolderSource, host: FolderSectionsHost) {
    super();
    this.#moduleId = moduleId;
    this.#source = source;
    this.#host = host;
    for (const name of ['datachanged', 'update'] as const) this.listen(source.store, name, () => host.redraw());
    this.listen(source, 'selectionchange', () => host.redraw());
  }

  /** Missing at the top, and when the group has gone meanwhile. */
  get groupTitle(): string | undefined {
    const group = this.#group;
    return group && (group.folder.t_isPlacePublic() ? tr('Public folders', 'common') : tr('Folders', 'common'));
  }

  /** The server sends changes of unread mails only, so the totals are asked for each time the menu opens. */
  async refreshTotals(): Promise<void> {
    if (!this.#isMail) return;
    const calls = [Folders.get({ quiet: true }), Folders.getPublic({ quiet: true })];
    // Both answers are awaited before anything is drawn, so the totals change in one redraw. An
    // answer without a result counts as an empty list and does not keep the other from being used.
    const answers = await Promise.all(calls.map(attempt));
    const { folders } = this.#source.store;
    for (const { id = '', messageCount = 0 } of answers.flatMap(({ result }) => result?.list ?? [])) {
      // Folders that the store does not hold are passed over. One that comes without a count gets
      // 0.
      const folder = folders.getById(id);
      if (folder) folder.messageCount = messageCount;
    }
    // The menu destroys this object when it opens for another module, which can happen while the
    // requests are under way.
    if (!this.destroyed) this.#host.redraw();
  }

  leaveGroup(): void {
    this.#groupId = undefined;
    this.#host.navigated();
  }

  /**
   * The group is asked for first. With calendars there is none, because #drawCalendars() has no
   * row that would set #groupId.
   */
  draw(): Markup {
    const group = this.#group;
    if (group) return this.#drawGroup(group);
    if (this.#source.folderType === 'FCalendar') return this.#drawCalendars();
    const title = TITLES[this.#moduleId]?.() ?? tr('Folders', 'common');
    return menuSection(
      title,
      this.#roots.map((node) => (isGroup(node) ? this.#groupRow(node) : this.#topRows(node))),
    );
  }

  get #roots(): readonly FolderNode[] {
    return this.#source.store.getRootNode()?.childNodes ?? [];
  }

  get #group(): FolderNode | undefined {
    return this.#roots.find((node) => isGroup(node) && node.id === this.#groupId);
  }

  get #isMail(): boolean {
    return this.#source.folderType === 'FMail';
  }

  #groupRow(node: FolderNode): Markup {
    const run = () => {
      this.#groupId = node.id;
      // The limit may have grown in the group opened before. Starting again at 20 keeps the first
      // drawing of a large group short.
      this.#rowLimit = FIRST_ROWS;
      this.#host.navigated();
    };
    return menuRow({ text: node.name, icon: plainIcon(node), leadsOn: true, run });
  }

  #topRows(node: FolderNode): Markup {
    const { folder, id, name } = node;
    // Subfolders can be unfolded for mail only. Elsewhere a top folder is a single row, and the
    // module's icon, coming after the spread, replaces the one from #folderRow().
    if (!this.#isMail) return menuRow({ ...this.#folderRow(node), icon: this.#moduleId });
    const isUnfolded = this.#unfolded.has(id);
    const toggle = () => {
      // delete() tells whether the id was in the set: if so, the folder is folded now, and if not,
      // it gets unfolded.
      if (!this.#unfolded.delete(id)) this.#unfolded.add(id);
      this.#host.redraw();
    };
    const arrow = html`<button type="button" class="rowEndButton" aria-expanded=${String(isUnfolded)}
      aria-label=${tr('Subfolders of %1', 'common', { t_args: [name] })} @click=${toggle}
      >${menuIcon(isUnfolded ? 'collapse' : 'expand')}</button>`;
    const end = node.childNodes.length > 0 ? arrow : html`<span class="rowEndButton"></span>`;
    // The indent counts from the top folder. With that at depth 1, a child at depth 2 is indented
    // by 1 and a grandchild at depth 3 by 2.
    const below = isUnfolded ? foldersBelow(node) : [];
    return [
      menuRow({ ...this.#folderRow(node), icon: folder.subType, count: folder.messageCount, end }),
      below.map((one) => menuRow({ ...this.#folderRow(one), indent: one.depth - node.depth })),
    ];
  }

  #drawGroup(group: FolderNode): Markup {
    const nodes = foldersBelow(group);
    const more = tr('More', 'common');
    if (nodes.length > this.#rowLimit) this.#grow();
    // One level more is taken off than for a top folder, since the group itself has no row here:
    // in a group at depth 1, a folder at depth 2 gets 2 - 1 - 1 = 0. A count of 0 becomes
    // undefined, so the row is given no count.
    const rows = nodes.slice(0, this.#rowLimit).map((node) =>
      menuRow({
        ...this.#folderRow(node),
        count: (this.#isMail && node.folder.messageCount) || undefined,
        indent: node.depth - group.depth - 1,
        end: this.#menuButton(node, 'downIcon', `${more}: ${node.name}`) ?? html`<span class="rowEndButton"></span>`,
      }),
    );
    const empty = html`<li class="mobileMenuEmpty">${tr('No folders', 'common')}</li>`;
    const { CREATE_NEW_FOLDER, SHOW_MORE_FOLDERS } = this.#source.texts;
    const commands = this.#source.commandsOf(group);
    // Names the group's button after the first of two commands it offers: a new folder goes before
    // subscribing. With neither, it is called "More". In each case a press opens the whole context
    // menu.
    const purpose = commands.has('btnNewFolder')
      ? CREATE_NEW_FOLDER
      : commands.has('btnSubscribe') && SHOW_MORE_FOLDERS;
    const tool = this.#menuButton(group, purpose ? 'addIcon mobileMenuNewFolder' : 'downIcon', purpose || more);
    return menuSection(tr('Folders', 'common'), nodes.length > 0 ? rows : empty, tool);
  }

  /**
   * Raises the limit after the next paint, once, however many draws ask for it before. A group of
   * 250 folders is drawn with 20, 120 and 220 rows, and then in full, as the limit of 320 exceeds
   * its length and ends the chain.
   */
  #grow(): void {
    if (this.#isGrowing) return;
    this.#isGrowing = true;
    afterPaint(() => {
      // Cleared before the redraw, because the drawing that follows must be able to ask for the
      // next step.
      this.#isGrowing = false;
      this.#rowLimit += MORE_ROWS;
      if (!this.destroyed) this.#host.redraw();
    });
  }

  #menuButton(node: FolderNode, icon: string, label: string): Markup {
    // Undefined for a node without commands, so that no button leads to an empty menu.
    // #drawGroup() puts an empty span in its place for a folder.
    if (this.#source.commandsOf(node).size === 0) return undefined;
    const show = (event: MouseEvent) => this.#source.showContextMenu(node, event, event.currentTarget as Element); // the button
    return html`<button type="button" class="rowEndButton" aria-haspopup="menu" aria-label=${label} @click=${show}
      >${menuIcon(icon)}</button>`;
  }

  /**
   * The common part of the folder rows. Callers spread it and then set what differs, such as icon,
   * count, indent or the end of the row. A folder that cannot be selected has no run, but keeps
   * its context menu.
   */
  #folderRow(node: FolderNode): MenuRow {
    const { folder } = node;
    const view = this.#source.getView();
    const { selection } = view;
    const open = () => {
      // first, so that a question about unsaved work has the screen to itself
      this.#host.close();
      if (!selection.isSelected(node)) selection.selectByIdOrAuto(node.id);
      // the open folder shows from its beginning, as after a press on its row
      else view.ask('beforeitemmousedown', view, node, view.el, -1, new MouseEvent('mousedown'));
    };
    return {
      text: node.name,
      // the mail tree has a row for each owner
      detail: !this.#isMail && folder.t_isPlaceSubscribed() ? folder.ownerName : undefined,
      icon: folder.type === 'FRoot' ? 'userMenu' : plainIcon(node),
      isCurrent: selection.isSelected(node),
      run: node.isSelectable() ? open : undefined,
      showMenu: (event) => this.#source.showContextMenu(node, event),
    };
  }

  /**
   * Takes the first group of each kind, private and public. A kind without calendars is left out
   * together with its heading.
   */
  #drawCalendars(): Markup {
    const groups = this.#roots.filter(isGroup);
    const sections = [
      [tr('My Calendars', 'common'), groups.find(({ folder }) => !folder.t_isPlacePublic())],
      [tr('Public Calendars', 'common'), groups.find(({ folder }) => folder.t_isPlacePublic())],
    ] as const;
    return sections.map(([title, group]) =>
      group?.childNodes.length
        ? menuSection(
            title,
            group.childNodes.map((node) => this.#calendarRow(node)),
          )
        : nothing,
    );
  }

  #calendarRow(node: FolderNode & { color?: string; calendarName?: string }): Markup {
    const source = this.#source;
    // The colour goes into a style attribute, so text that is not a hex colour is dropped rather
    // than written there.
    const color = isHexColor(node.color ?? '') ? `--calendar:${node.color}` : nothing;
    // A click changes the box in the page before the tree has answered. live() compares with the
    // box as it stands, not with the value last drawn, so a redraw sets it back if node.checked
    // has stayed the same.
    return html`<li class="mobileMenuRow" @contextmenu=${(event: MouseEvent) => source.showContextMenu(node, event)}>
      <label class="rowMain">
        <input type="checkbox" class="calendarCheck" style=${color} .checked=${live(node.checked === true)}
          @change=${() => source.getView().toggleCheck(node)} />
        <span class="rowText ellipsis" dir="auto">${node.calendarName ?? node.name}</span>
      </label>
    </li>`;
  }
}

const isGroup = (node: FolderNode) => node.folder.isFakeFolder();
const plainIcon = ({ folder }: FolderNode) => (folder.t_isPlacePublic() ? 'FPublicFolder' : 'FFolder');

/** Each parent before its children; of a group only what lies in it. */
function foldersBelow(node: FolderNode): FolderNode[] {
  // A group within is replaced by its contents: for a folder B and a group C that holds D, the
  // result is B, D.
  return node.childNodes.flatMap((one) => (isGroup(one) ? foldersBelow(one) : [one, ...foldersBelow(one)]));
}
