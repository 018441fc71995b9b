/*
 * Turns each app password into a row with its description, its date and a single delete button.
 * The base class draws the rows and marks the one whose command is running. Deleting is left to
 * the callback from the constructor, so the list changes only when its owner calls `setData`.
 */
import { environment } from '../../../ui/environment.ts';
import { html, type Markup, nothing } from '../../../ui/render.ts';
import type { AppPassword } from '../../api/catalogue/types.ts';
import { toUserDate } from '../../frame/start/clock.ts';
import { constants } from '../../frame/start/constants.ts';
import { formatDate } from '../../locale/formatDate.ts';
import { tr } from '../../locale/translate.ts';
import { withColon } from '../../locale/withColon.ts';
import { type RowCommand, type SettingsRow, SettingsRows } from '../SettingsRows.ts';

/**
 * Goes by the exact description alone. The badge in the row and the wording of the delete question
 * both depend on it.
 */
export const isAssistants = ({ description }: AppPassword): boolean =>
  description === constants.OSTREL_APP_PASSWORD_DESCRIPTION;

/** The app passwords by their descriptions; the passwords themselves never show. */
export class AppPasswordsList extends SettingsRows<AppPassword> {
  /**
   * Makes the base class draw the first command as an icon button, so `commands` must return at
   * least one.
   */
  protected override readonly hasMenu = false;
  readonly #remove: (entry: AppPassword) => Promise<void>;

  constructor(remove: (entry: AppPassword) => Promise<void>) {
    super({ itemId: 'appPasswordsList' });
    this.#remove = remove;
  }

  protected row(entry: AppPassword): SettingsRow {
    const { creationDate = 0, description = '' } = entry;
    // The date counts seconds, while `Date` takes milliseconds: 1700000000 becomes 1700000000000.
    // A missing date counts as 0, and so as not yet saved.
    const date =
      creationDate > 0
        ? formatDate(toUserDate(new Date(creationDate * 1000)), 'date')
        : tr('Now', 'settings', { t_comment: 'created at this moment, not yet saved' });
    const isOlder = environment.look === 'older';
    const label = isOlder ? html`<span class="rowLabel">${withColon(tr('Description', 'settings'))} </span>` : nothing;
    const badge = isAssistants(entry)
      ? html`<span class="usedBy">${tr('Used by Ostrel AI', 'settings')}</span>`
      : nothing;
    // `bdi` keeps a description in a right-to-left script from reordering the label and badge
    // around it.
    return {
      iconCls: 'appPasswordIcon',
      name: description,
      title: html`${label}<bdi>${description}</bdi> ${badge}`,
      facts: isOlder
        ? `${withColon(tr('Created On', 'settings'))} ${date}`
        : `(${withColon(tr('added', 'settings', { t_comment: 'a date follows: "added: 5/4/2026"' }))} ${date})`,
    };
  }

  protected placeholder(): Markup {
    return environment.look === 'older'
      ? tr('List is empty', 'settings')
      : tr('Empty', 'settings', { t_comment: 'the list holds nothing' });
  }

  protected commands(entry: AppPassword): RowCommand[] {
    const text = tr('Remove from app passwords', 'settings');
    return [{ itemId: 'remove', text, iconCls: 'removeIcon', run: () => this.#remove(entry) }];
  }
}
