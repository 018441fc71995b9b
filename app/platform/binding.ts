/** The page's global function that takes a message for the shell, and the one that the shell calls with its own. */
export const SENDER = 'quorvelToShell';
export const RECEIVER = 'quorvelFromShell';
