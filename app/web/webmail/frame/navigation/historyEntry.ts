/**
 * An entry of the history: the visit of a module that it belongs to, and how many screens cover the module's list
 * there.
 */
export interface HistoryEntry {
  visit: number;
  depth: number;
}

/** Without a stored state the entry is new: a link or a typed address has made it. */
export const presentEntry = (): HistoryEntry => history.state ?? { visit: Date.now(), depth: 0 };
