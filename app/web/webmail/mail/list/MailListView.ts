import { environment } from '../../../ui/environment.ts';
import type { ListData } from '../../../ui/lists/ListData.ts';
import { RowCommands } from '../../../ui/lists/RowCommands.ts';
import { RowView, type RowViewConfig, type RowViewEvents } from '../../../ui/lists/RowView.ts';
import type { Markup } from '../../../ui/render.ts';
import { settings } from '../../frame/start/SettingsManager.ts';
import { tr } from '../../locale/translate.ts';
import type { MailModel } from '../data/MailModel.ts';
import './MailListView.css';
import { MailRowSelectionModel } from './MailRowSelectionModel.ts';
import { mailRow, type RowFields } from './mailRow.ts';

export interface MailListViewEvents extends RowViewEvents<MailModel> {
  /** The user wants to be rid of a mail. */
  removeItems: [mail: MailModel];
}

/** What small things in a row do to its mail, by style class. */
const COMMANDS = {
  bead: 'changeSeen',
  beadContent: 'changeSeen',
  mailFlag: 'changeFlag',
  removeItem: 'destroy',
} as const;
const NEWER_COMMANDS = { ...COMMANDS, mailHighPriority: 'changePriorityColor' } as const;

export class MailListView extends RowView<MailModel> {
  static override readonly alias: string = 'maillistview';
  static override readonly cls: string = 'rowView mailListView';
  declare readonly events: MailListViewEvents;
  declare readonly selection: MailRowSelectionModel;

  readonly #commands: RowCommands<MailModel, (typeof NEWER_COMMANDS)[keyof typeof NEWER_COMMANDS]>;
  #fields: RowFields = {
    date: 'sendDate',
    correspondent: 'from',
    hasText: environment.look === 'newer' && settings.get('webmail.showMailListBody') === true,
  };

  /** `rows`: markup and classes in place of the two lines, for the list in columns. */
  constructor(store: ListData<MailModel>, rows?: Pick<RowViewConfig<MailModel>, 'row' | 'rowCls'>) {
    super({
      ...rows,
      itemId: 'mailListView',
      store,
      selection: new MailRowSelectionModel(),
      isVirtual: true,
      deferEmptyText: true,
      loadMask: 1000,
      label: tr('Messages', 'mail'),
    });
    const commands = environment.look === 'newer' ? NEWER_COMMANDS : COMMANDS;
    this.#commands = new RowCommands(this, commands, (mail, command) => {
      if (command === 'destroy') this.fire('removeItems', mail);
      else mail[command]();
      if (command === 'changeSeen') this.focus();
    });
  }

  /** What the rows of the open folder show. Drawn with the next load. */
  setFields(fields: Pick<RowFields, 'date' | 'correspondent'>): void {
    this.#fields = { ...this.#fields, ...fields };
  }

  /** Gives the rows their labels from now on, and redraws the present rows whose label has changed. */
  showLabels(label: RowFields['label'], hasChanged: (mail: MailModel) => boolean): void {
    this.#fields = { ...this.#fields, label };
    for (const node of this.getNodes()) {
      const mail = this.getRecord(node);
      if (mail && hasChanged(mail)) this.updateRow(mail, []);
    }
  }

  /** The command of the very element that a click has hit. */
  getItemCommand(event: MouseEvent): string | undefined {
    return this.#commands.getItemCommand(event);
  }

  /** The user goes from a row to its mail, which takes the place of the list. */
  onNavigation(mail: MailModel): void {
    mail.markAsRead();
  }

  /** Neither a press nor a double click on a command concerns the row itself. */
  protected override takesPress(target: Element, mail: MailModel): boolean {
    return super.takesPress(target, mail) || this.#commands.commandOf(target) !== undefined;
  }

  protected override row(mail: MailModel, index: number): Markup {
    return this.config.row?.(mail, index) ?? mailRow(mail, this.#fields);
  }

  protected override rowCls(mail: MailModel, index: number): string {
    const lines = `simple-item-list-row${this.#fields.hasText ? '' : ' simple-item-list-row-compact'}`;
    const cls = `${this.config.rowCls?.(mail, index) ?? lines} ${mail.isUnread() ? 'isUnSeen' : 'isSeen'}`;
    return mail.isReadOnly() ? `${cls} isReadOnly` : cls;
  }
}

declare global {
  interface ComponentAliases {
    maillistview: MailListView;
  }
}
