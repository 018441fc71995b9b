/** Where an exception arose. */
export interface ErrorOrigin {
  t_message: string;
  /** Without the type of the error in front. */
  t_exMessage: string;
  t_fileName?: string;
  t_lineNumber?: number;
  t_columnNumber?: number;
  t_stack?: string;
}

/** An error with the members in which Firefox and Safari name its place. */
type PlacedError = Error &
  Partial<Record<'fileName' | 'sourceURL', string> & Record<'lineNumber' | 'line' | 'columnNumber' | 'colno', number>>;

/** A line of Chromium's call stacks. The place of an anonymous function stands without parentheses. */
export const t_stackRe = /^\s*at (?:.*? \(|async )?(.+):(\d+):(\d+)\)?$/;

/** Nothing when the error names neither file nor line. */
export function t_getErrorInfo(ex: PlacedError): ErrorOrigin | undefined {
  const known = { t_message: ex.message, t_exMessage: ex.message, t_stack: ex.stack };
  if (ex.stack && !('lineNumber' in ex || 'line' in ex)) {
    const origin = t_parseErrorOrigin(ex.stack);
    return origin && { ...known, ...origin };
  }
  const t_fileName = ex.fileName ?? ex.sourceURL;
  const t_lineNumber = ex.lineNumber ?? ex.line;
  if (!t_fileName && !t_lineNumber) return undefined;
  return { ...known, t_fileName, t_lineNumber, t_columnNumber: ex.columnNumber ?? ex.colno };
}

function t_parseErrorOrigin(stack: string) {
  const [t_message, ...rest] = stack.split('\n');
  // the message may have several lines, and the first call may be one of the engine, which has no file
  const calls = rest.filter((line) => /^\s+at /.test(line)).slice(0, 2);
  const found = calls.map((call) => t_stackRe.exec(call)).find(Boolean);
  if (!found) return undefined;
  return { t_message, t_fileName: found[1], t_lineNumber: Number(found[2]), t_columnNumber: Number(found[3]) };
}

/** A caught exception that is raised again, and still names the place where it arose. */
export class DedovException extends Error {
  override name = 'DedovException';
  readonly fileName: string | undefined;
  readonly lineNumber: number | undefined;
  readonly columnNumber: number | undefined;
  /** Browsers may overwrite `stack` when an exception is thrown again. */
  readonly t_backupStack: string | undefined;

  constructor(origin: ErrorOrigin) {
    super(origin.t_message);
    this.fileName = origin.t_fileName;
    this.lineNumber = origin.t_lineNumber;
    this.columnNumber = origin.t_columnNumber;
    this.stack = this.t_backupStack = origin.t_stack;
  }
}
