import { mailIdAfterMove } from '../../api/feed/GuidParser.ts';

/** A mail that moves gets a new id. Windows of single mails have no change feed, so the window that moves it tells them. */
const CHANNEL = 'quorvel-moved-mails';

/** Gives the new id of a mail that has moved, or is attached to one that has. */
export type NewIdOf = (id: string) => string | undefined;

/** `newIds`: by the old ones. */
export function tellMoved(newIds: ReadonlyMap<string, string>): void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.postMessage(newIds);
  channel.close();
}

/** The returned function ends it. */
export function followMoved(run: (newIdOf: NewIdOf) => void): () => void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<ReadonlyMap<string, string>>) => run((id) => mailIdAfterMove(id, data));
  return () => channel.close();
}
