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

export function runCommand(doc: Document, command: Command, value?: string): void {
  doc.execCommand(command, false, value);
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
