import { t_htmlEncode } from '../../locale/translate.ts';
import type { Field } from './fields.ts';

/** A field's value for text that is joined as markup. Templates escape by themselves and use the plain value. */
export function fieldEncode(value: unknown, field: Field): unknown {
  if (field.noDisplayConversion) return value;
  if (typeof field.toDisplay === 'function') return field.toDisplay(value);
  return deepDataEncode(value);
}

/** Escapes every text in a value, however deep; `above` holds the objects around it, because a value may hold itself. */
export function deepDataEncode(value: unknown, above: readonly object[] = []): unknown {
  if (typeof value === 'string') return t_htmlEncode(value);
  if (typeof value !== 'object' || value === null || value instanceof Date) return value;
  if (above.includes(value)) return undefined;
  const around = [...above, value];
  if (Array.isArray(value)) return value.map((entry) => deepDataEncode(entry, around));
  return Object.fromEntries(Object.entries(value).map(([name, entry]) => [name, deepDataEncode(entry, around)]));
}
