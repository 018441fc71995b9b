/*
 * Loads the contacts from `/contacts` into the address store by way of a fake server, then
 * measures the loading, the heap it leaves, searches, the drawn field, the address book and
 * changes. `measure` is put on `window` for a caller outside the page. The order counts: the later
 * steps read the store and the cache that `load` has filled, and the heap is read before the field
 * and the address book exist.
 */
import '../../app/web/webmail/styles/client.css';
import { changeDistributor, connection } from '../../app/web/webmail/api/api.ts';
import { FakeServer } from '../../app/web/webmail/api/calls/FakeServer.ts';
import { MailAddressStore } from '../../app/web/webmail/common/people/addresses/MailAddressStore.ts';
import { GlobalContactStore } from '../../app/web/webmail/common/people/cache/GlobalContactStore.ts';
import { PeopleCombobox } from '../../app/web/webmail/common/people/pickers/PeopleCombobox.ts';
import { PagingStoreLoaded } from '../../app/web/webmail/mail/composer/addressBook/PagingStoreLoaded.ts';

export interface AddressFigures {
  records: number;
  ready: number;
  /**
   * The longest wait for a next task while the store was loading, in milliseconds: so long could a
   * key have gone unanswered.
   */
  longestTask: number;
  bytes: number;
  find: number;
  drawn: number;
  book: number;
  change: number;
}

// the browser is started with these two
declare const gc: () => void;
const heapSize = () => (performance as unknown as { memory: { usedJSHeapSize: number } }).memory.usedJSHeapSize;

/**
 * A message rather than a timer, because browsers hold nested timers back for some milliseconds,
 * which would be counted as work.
 */
const nextTask = () =>
  new Promise<void>((done) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => done();
    port2.postMessage('');
  });

/**
 * Sorts the given array in place. For 300 times and a share of 0.95 it takes index 285; a share of
 * 1 would point past the end.
 */
const percentile = (times: number[], share: number) => times.sort((a, b) => a - b)[Math.floor(times.length * share)];

/** Each run has a task of its own, as each key has. */
async function timesOf<T>(inputs: readonly T[], run: (input: T) => unknown): Promise<number[]> {
  const times: number[] = [];
  for (const input of inputs) {
    await nextTask();
    const start = performance.now();
    await run(input);
    times.push(performance.now() - start);
  }
  return times;
}

async function load(store: MailAddressStore): Promise<{ ready: number; longestTask: number }> {
  const list = await (await fetch('/contacts')).text();
  const server = new FakeServer();
  connection.http = server;
  const loading = store.onLoaded();
  await nextTask();
  // The first request is kept and answered by hand with the long list; the handler set next gives
  // later calls an empty one.
  const request = server.last;
  server.on('Contacts.getFromCache', () => ({ list: [], totalItems: 0 }));
  // The list is put in as text, so this page neither parses nor writes it, and the id is the one
  // of the call, as JSON-RPC demands.
  request.end({ responseText: `{"id":${request.call.id},"result":{"list":${list},"totalItems":0}}` });
  server.requests.length = 0;

  const start = performance.now();
  let longestTask = 0;
  while (!store.isLoaded()) {
    const before = performance.now();
    await nextTask();
    longestTask = Math.max(longestTask, performance.now() - before);
  }
  await loading;
  return { ready: performance.now() - start, longestTask };
}

async function measure(): Promise<AddressFigures> {
  gc();
  const emptySize = heapSize();
  const store = MailAddressStore.getInstance();
  const cache = GlobalContactStore.getInstance();
  const loaded = await load(store);
  // Without this lookup the index would be missing from `bytes`.
  cache.getContactsByEmail('builds the index of the cache');
  await nextTask();
  gc();
  const bytes = heapSize() - emptySize;

  // names and addresses letter by letter, and each with a slip after its third letter
  const sample = store.getRange().filter((_, index) => index % 1000 === 0);
  const words = sample.flatMap((record) => [record.get('name') ?? '', record.get('mailAddress')]);
  // "Martin" gives "M", "Ma" and so on; from the sixth length on, the whole word repeats. Its slip
  // is "Marqqqqqqq", cut the same way, so each sampled record gives 2 x 2 x 10 = 40 texts.
  const texts = [...words, ...words.map((word) => `${word.slice(0, 3)}qqqqqqq`)].flatMap((word) =>
    Array.from({ length: 10 }, (_, length) => word.slice(0, length + 1)),
  );
  const find = percentile(await timesOf(texts, (text) => store.find(text)), 0.95);

  const field = new PeopleCombobox();
  field.mount(document.body);
  field.focus();
  const type = async (text: string) => {
    field.query(text);
    await Promise.resolve(); // the redraw
    // Reading a rectangle forces the layout, so that it falls within the time.
    document.body.getBoundingClientRect();
  };
  // Ten texts come from each word, so these are the first 30 words at most.
  const drawn = percentile(await timesOf(texts.slice(0, 300), type), 0.95);
  field.destroy();

  const pages = new PagingStoreLoaded();
  pages.setRecords(store.getRange());
  pages.setTaken(new Set());
  const book = percentile(await timesOf(texts, (text) => pages.search(text)), 0.95);

  const changed = cache.getContacts().filter((_, index) => index % 500 === 0);
  const changes = await timesOf(changed, (contact) => {
    // The changed contact is kept before it is announced, because the event carries only its id.
    cache.keep([{ ...contact, surName: `Changed ${contact.surName}` }]);
    changeDistributor.fireChangeItemsModified([contact.id]);
  });
  return { records: store.getCount(), ...loaded, bytes, find, drawn, book, change: percentile(changes, 0.5) };
}

Object.assign(window, { measure });
