import type * as api from '../../api/api.ts';
import { fitActionRows } from './actions.ts';
import { fitConditionRows } from './conditions.ts';

/** A row of the list. It stays the same object through all writes, so hold it, not a position or the rule's id. */
export interface RuleRow {
  /** The rule's key. */
  readonly id: string;
  index?: number;
  rule: api.FilterRule;
  /** `new` and `gone` rows exist for their open editor only; `gone`: its script's rule was changed or removed elsewhere. */
  state: 'stored' | 'new' | 'gone';
}

/** `name`: only the name field is open. `renaming`: the name field is open while the rule is viewed. */
export type EditorMode = 'name' | 'view' | 'renaming' | 'edit';

/** What an editor holds. The script is there only when the user has edited it. */
export type EditorValues = Pick<api.FilterRule, 'description' | 'evaluationMode' | 'conditions' | 'actions'> &
  Pick<api.FilterRawRule, 'script'>;

/** What `RuleEditing` needs of an editor. */
export interface RuleEditor {
  readonly isSieveEditor: boolean;
  /** Leaving `renaming` for `view` takes the typed name back. */
  setMode(mode: EditorMode): void;
  getValues(): EditorValues;
  /** False after it has shown why its values can't be saved. */
  validate(): boolean;
  destroy(): void;
}

/** Whether the structured editor can show a rule; any other opens as a script. */
export function isStructured({ actions = [], conditions = [], isIncomplete }: api.FilterRule): boolean {
  return !isIncomplete && fitConditionRows(conditions) && fitActionRows(actions);
}
