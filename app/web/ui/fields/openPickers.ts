/** The fields whose list or calendar has dropped down. */
export const openPickers = new Set<{ collapse(): void }>();

/** Closes whatever has dropped down, as when another screen comes up. */
export function collapsePickers(): void {
  for (const field of openPickers) field.collapse();
}
