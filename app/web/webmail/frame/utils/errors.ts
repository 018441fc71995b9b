import type { CallError, CallErrors } from '../../api/calls/types.ts';
import type * as api from '../../api/catalogue/types.ts';
import { tr } from '../../locale/translate.ts';

/** An error with its parameters, as in a list of errors. */
export type ServerError = Pick<api.Error, 'inputIndex' | 'code' | 'message' | 'messageParameters'>;

/** Gives the errors of a failed call as a list, whether it failed as a whole or for some of its items. */
export function normalizeServerErrors(errors: CallErrors | ServerError): ServerError[] {
  return [errors].flat().map(withParameters);
}

function withParameters({ data, ...error }: CallError & ServerError): ServerError {
  const messageParameters = data?.messageParameters ??
    error.messageParameters ?? { positionalParameters: [], plurality: 1 };
  return { ...error, messageParameters };
}

/**
 * The errors of a failed call in the user's language, as plain text. What several items have in common appears once.
 */
export function translateNormalizeServerErrors(errors: CallErrors | ServerError): string[] {
  return [...new Set(normalizeServerErrors(errors).map(translateServerError))];
}

export function translateServerError({ message, messageParameters }: ServerError): string {
  return translateError({ message, ...messageParameters });
}

/** The same for an error that carries its parameters itself, as the checks of certificates do. */
export function translateError({ message, positionalParameters, plurality }: api.LocalizableMessage): string {
  return tr(message ?? '', 'serverMessage', { t_args: positionalParameters ?? [], t_pluralityBy: plurality ?? 1 });
}
