/*
 * Lays out the filter page: the rule list as its content and a button for a new rule in the
 * footer. List and button share one RuleEditing, so a rule added by the button appears in the list
 * without the panel passing anything on.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { environment } from '../../../ui/environment.ts';
import { tr } from '../../locale/translate.ts';
import { SettingsPanel } from '../SettingsPanel.ts';
import type { AbstractFilterEditor } from './AbstractFilterEditor.ts';
import { FilterList } from './FilterList.ts';
import type { RuleEditing } from './RuleEditing.ts';
import './FilterSettingsPanel.css';

/** The page with the user's rules. It has no Save: every change is written at once. */
export class FilterSettingsPanel extends SettingsPanel {
  static override readonly alias: string = 'settingsfilters';
  static override readonly cls: string = 'filterSettings';

  readonly list: FilterList;

  constructor(editing: RuleEditing<AbstractFilterEditor>) {
    const text =
      environment.look === 'newer'
        ? tr('Filter', 'Filters', { t_comment: 'button that adds a filter rule, beside a plus sign' })
        : tr('New Filter', 'Filters');
    // The button is made before super() because the footer takes it. addRule first settles an open
    // editor, so a click may lead to a question and add nothing.
    const newButton = new Button({ itemId: 'filterNew', iconCls: 'addIcon', text, run: () => editing.addRule() });
    super({ title: tr('Filters', 'settings'), footer: [newButton] });
    this.list = new FilterList(editing);
    this.setItems([this.list]);
  }
}

declare global {
  interface ComponentAliases {
    settingsfilters: FilterSettingsPanel;
  }
}
