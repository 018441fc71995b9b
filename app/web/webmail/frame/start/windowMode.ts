/** What kind of window the client runs in, set before its first component is made. */
export const windowMode = {
  /** A message window, opened from another window of the client. */
  isInWindow: false,
  /** A window of the desktop shell. */
  isDesktop: false,
  isTouchDevice: false,
};
