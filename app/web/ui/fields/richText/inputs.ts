import type { Run } from './History.ts';
import { elementAt, isBlock, isText } from './nodes.ts';

const RUNS: Readonly<Record<string, Run | undefined>> = {
  insertText: 'typing',
  insertCompositionText: 'typing',
  deleteCompositionText: 'typing',
  insertFromComposition: 'typing',
  deleteContentBackward: 'deleting',
  deleteContentForward: 'deleting',
};

export function runOf({ inputType }: InputEvent): Run | undefined {
  return RUNS[inputType];
}

/** Whether an input only adds or removes letters at the caret, so that no element is split, joined or copied. */
export function changesLettersOnly(event: InputEvent, range: Range): boolean {
  if (!range.collapsed) return false;
  const run = runOf(event);
  const { startContainer, startOffset } = range;
  if (run !== 'deleting' || !isText(startContainer)) return run === 'typing';
  const { data } = startContainer;
  const eaten = event.inputType === 'deleteContentBackward' ? data.slice(0, startOffset) : data.slice(startOffset);
  return eaten.trim().length > 2; // one letter can be two units
}

/** Whether an input can reach the line before or after its own. */
export function mayJoinLines(event: InputEvent, range: Range): boolean {
  return !range.collapsed || (runOf(event) !== 'typing' && !isNewLine(event));
}

/** Whether an input brings in what was copied or dragged, from here or from another program. */
export function isInsertion({ inputType }: InputEvent): boolean {
  return inputType === 'insertFromPaste' || inputType === 'insertFromDrop';
}

/** The element that holds the line of a node. */
export function blockAround(node: Node): HTMLElement | undefined {
  let block = elementAt(node);
  while (block && !isBlock(block)) block = block.parentElement ?? undefined;
  return block;
}

export function isNewLine({ inputType }: InputEvent): boolean {
  return inputType === 'insertParagraph' || inputType === 'insertLineBreak';
}
