import type * as api from '../../api/api.ts';
import { findMailAddresses } from '../../common/addresses/findMailAddresses.ts';
import { splitByCommaAndTrim } from '../../common/rules/rules.ts';
import { constants } from '../../frame/start/constants.ts';

export type ActionType = api.FilterActionType;

/** What the fields of an action row hold, shown or not. */
export interface ActionValues {
  type: ActionType;
  /** A folder, as rules name it. */
  path: string;
  /** Several, between commas. */
  address: string;
  subject: string;
  text: string;
}

export type ActionField = Exclude<keyof ActionValues, 'type'>;

/** The types that rows can show, in the order in which they are offered, with the fields of their parameters. */
const FIELDS = new Map<ActionType, readonly ActionField[]>([
  ['FaFileInto', ['path']],
  ['FaRedirect', ['address']],
  ['FaDiscard', []],
  ['FaKeep', []],
  ['FaNotify', ['address', 'subject', 'text']],
  ['FaReject', ['text']],
  ['FaSetReadFlag', []],
  ['FaAutoReply', ['text']],
]);
const OPPOSITES: Partial<Record<ActionType, ActionType>> = { FaKeep: 'FaDiscard', FaDiscard: 'FaKeep' };

export const DEFAULT_NOTIFICATION = '$from$: $subject$\n$text$';

export const fieldsOf = (type: ActionType): readonly ActionField[] => FIELDS.get(type) ?? [];

/** The types for a row that the other rows don't use. */
export function allowedTypes(others: readonly ActionType[]): ActionType[] {
  return [...FIELDS.keys()].filter((type) => !others.some((other) => other === type || OPPOSITES[other] === type));
}

export function fitActionRows(actions: readonly api.FilterAction[]): boolean {
  return actions.every(({ type }) => type === 'FaStop' || (type !== undefined && FIELDS.has(type)));
}

/** The stored actions of each row: neighbours that differ in their address only share one. `FaStop` has no row. */
export function actionsByRow(actions: readonly api.FilterAction[]): api.FilterAction[][] {
  const rows: api.FilterAction[][] = [];
  for (const action of actions) {
    const row = rows.at(-1);
    if (row && canJoin(row[0], action)) row.push(action);
    else rows.push([action]);
  }
  return rows.filter(([{ type }]) => type !== 'FaStop');
}

/** The fields for the stored actions of one row, or for a new row. */
export function actionValues(stored: readonly api.FilterAction[] = []): ActionValues {
  const { parameters = [], type = 'FaFileInto' } = stored[0] ?? {};
  const values: ActionValues = { type, path: constants.baseFolders.inbox, address: '', subject: '', text: '' };
  if (stored.length === 0) return values;
  for (const [at, name] of fieldsOf(type).entries()) values[name] = parameters[at] ?? '';
  if (hasAddress(type)) values.address = addressesOf(stored).join(', ');
  // as a text area gives it back
  return { ...values, text: values.text.replace(/\r\n?/g, '\n') };
}

/** One action, or one for each address. What the user hasn't changed comes back as stored. */
export function buildActions(
  values: ActionValues,
  stored: readonly api.FilterAction[] = [],
): readonly api.FilterAction[] {
  const { address, type } = values;
  const filled = actionValues(stored);
  const names = fieldsOf(type);
  if (stored.length > 0 && type === filled.type && names.every((name) => values[name] === filled[name])) return stored;
  const parameters = names.map((name) => values[name]);
  if (!hasAddress(type)) return [{ type, parameters }];
  const addresses = address && address === filled.address ? addressesOf(stored) : splitByCommaAndTrim(address);
  return addresses.map((one) => ({ type, parameters: parameters.with(0, one) }));
}

/** Each piece between commas must hold exactly one address. */
export function isAddressList(text: string): boolean {
  return splitByCommaAndTrim(text).every((piece) => findMailAddresses(piece).length === 1);
}

export const hasAddress = (type: ActionType): boolean => fieldsOf(type).includes('address');

const addressesOf = (actions: readonly api.FilterAction[]) => actions.map(({ parameters }) => parameters?.[0] ?? '');

function canJoin({ parameters, type }: api.FilterAction, next: api.FilterAction): boolean {
  const hasSameTexts = [1, 2].every((at) => parameters?.[at] === next.parameters?.[at]);
  return type !== undefined && type === next.type && hasAddress(type) && hasSameTexts;
}
