/** The browser's editing commands. They are deprecated without a successor, so only this file calls them. */
export type Command =
  | 'bold'
  | 'italic'
  | 'underline'
  | 'insertUnorderedList'
  | 'insertOrderedList'
  | 'indent'
  | 'outdent'
  | 'foreColor'
  | 'fontSize'
  | 'fontName'
  | 'insertParagraph'
  | 'insertLineBreak'
  | 'insertText'
  | 'insertHTML';

/** The formats that can be chosen for the next letter, with the caret alone. */
const LETTER_FORMATS = ['bold', 'italic', 'underline', 'foreColor', 'fontName', 'fontSize'] as const;

export function runCommand(doc: Document, command: Command, value?: string): void {
  doc.execCommand(command, false, value);
}

/** Makes a change that sets the caret anew. Browsers then forget what was chosen for the next letter. */
export function keepLetterFormats(doc: Document, change: () => void): void {
  const read = () => LETTER_FORMATS.map((format) => commandValue(doc, format) || commandState(doc, format));
  const chosen = read();
  change();
  const left = read();
  for (const [index, format] of LETTER_FORMATS.entries()) {
    if (chosen[index] !== left[index]) runCommand(doc, format, String(chosen[index]));
  }
}

export function isSupported(doc: Document, command: Command): boolean {
  return doc.queryCommandSupported(command);
}

/** Whether a command is on at the selection; undefined when the browser can't say. */
export function commandState(doc: Document, command: Command): boolean | undefined {
  return orNothing(() => doc.queryCommandState(command));
}

export function commandValue(doc: Document, command: Command): string | undefined {
  return orNothing(() => doc.queryCommandValue(command));
}

function orNothing<T>(query: () => T): T | undefined {
  try {
    return query();
  } catch {
    return undefined;
  }
}
