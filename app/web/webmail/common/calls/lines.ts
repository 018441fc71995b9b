import type { Choice } from '../../../ui/fields/ComboBox.ts';
import type { FonvelExtension } from '../../api/catalogue/types.ts';
import { tr } from '../../locale/translate.ts';

/** One of the user's telephone lines. */
export type Extension = FonvelExtension;

export function choicesOf(lines: readonly Extension[]): Choice<string>[] {
  return lines.map(({ description, extensionId = '', isRegistered, telNum = '' }) => {
    const name = description ? `${telNum} - ${description}` : telNum;
    return {
      value: extensionId,
      text: isRegistered
        ? name
        : `${name} ${tr('(unregistered)', 'click2call', { t_comment: "follows the name of a phone line that can't be used" })}`,
    };
  });
}

export function findLine(lines: readonly Extension[], id: string | null): Extension | undefined {
  return id ? lines.find(({ extensionId }) => extensionId === id) : undefined;
}

/** What a list of lines shows at first: the default line, or else the first one. */
export function preselectedLine(lines: readonly Extension[], defaultLine: string | null): string {
  return (findLine(lines, defaultLine) ?? lines[0])?.extensionId ?? '';
}

/**
 * The line that can dial without a question. A single line needn't be registered: the server then reports what is
 * wrong.
 */
export function usableLine(lines: readonly Extension[], defaultLine: string | null): Extension | undefined {
  if (!defaultLine) return lines.length === 1 ? lines[0] : undefined;
  const line = findLine(lines, defaultLine);
  return line?.isRegistered ? line : undefined;
}
