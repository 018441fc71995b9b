/** A mail that moves gets a new id. Windows of single mails have no change feed, so the window that moves it tells them. */
const CHANNEL = 'quorvel-moved-mails';

/** By the old ids. */
export type NewIds = ReadonlyMap<string, string>;

export function tellMoved(newIds: NewIds): void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.postMessage(newIds);
  channel.close();
}

/** The returned function ends it. */
export function followMoved(run: (newIds: NewIds) => void): () => void {
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<NewIds>) => run(data);
  return () => channel.close();
}
