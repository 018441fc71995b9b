import { ASSISTANT_METHODS, type Kinds, METHODS, type MethodName, PLAIN_OBJECTS, RECORDS } from './shape.ts';

const INPUTS: Record<MethodName, { input: Record<string, string> }> = { ...METHODS, ...ASSISTANT_METHODS };
const FIELDS: Record<string, Record<string, string> | undefined> = { ...RECORDS, ...PLAIN_OBJECTS };

/**
 * Names the first parameter that is missing or of a wrong type, for an answer with `ErrorCodeInvalidParams`. Members
 * and values of enumerations that the tables don't know are no fault: newer clients may send them.
 */
export function checkParams(method: MethodName, params: unknown): string | undefined {
  if (!isObject(params)) return 'The parameters must be an object.';
  for (const [name, type] of Object.entries(INPUTS[method].input)) {
    const value = params[name];
    if (value === undefined || value === null) {
      if (type.endsWith('?')) continue;
      return `The parameter "${name}" is missing.`;
    }
    const fault = findFault(name, value, type.replace('?', ''));
    if (fault) return fault;
  }
  return undefined;
}

function findFault(path: string, value: unknown, type: string): string | undefined {
  if (type.endsWith('[]')) {
    if (!Array.isArray(value)) return `"${path}" must be a list.`;
    return first(value, (entry, index) => findFault(`${path}[${index}]`, entry, type.slice(0, -2)));
  }
  const fields = FIELDS[type];
  if (fields) {
    if (!isObject(value)) return `"${path}" must be an object.`;
    return first(Object.entries(fields), ([name, fieldType]) => {
      const member = value[name];
      // A field may be missing, and null empties it.
      return member === undefined || member === null ? undefined : findFault(`${path}.${name}`, member, fieldType);
    });
  }
  const kind = Object.hasOwn(KINDS, type) ? KINDS[type as keyof Kinds] : KINDS.string; // an enumeration
  return kind.fits(value) ? undefined : `"${path}" must be ${kind.name}.`;
}

const KINDS: Record<keyof Kinds, { name: string; fits(value: unknown): boolean }> = {
  string: { name: 'a text', fits: (value) => typeof value === 'string' },
  date: { name: 'a date as text', fits: (value) => typeof value === 'string' },
  int: { name: 'a whole number', fits: Number.isInteger },
  number: { name: 'a number', fits: (value) => typeof value === 'number' },
  boolean: { name: 'true or false', fits: (value) => typeof value === 'boolean' },
  object: { name: 'an object', fits: isObject },
  json: { name: 'a value', fits: () => true },
};

function first<T>(list: readonly T[], check: (entry: T, index: number) => string | undefined): string | undefined {
  for (const [index, entry] of list.entries()) {
    const fault = check(entry, index);
    if (fault) return fault;
  }
  return undefined;
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
