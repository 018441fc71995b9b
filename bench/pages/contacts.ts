/*
 * Fills the contact cache with 25,000 made-up records, mounts a list over it, and times choosing
 * the folder, searching, selecting all, placing a change and scrolling. `time` collects the
 * milliseconds under the name of each step, and `measure` returns them all, without a median. The
 * steps must keep their order: the first showing and the first search can each be met only once.
 */
import '../../app/web/webmail/styles/client.css';
import { Folder } from '../../app/web/webmail/common/folders/data/Folder.ts';
import { ALL_CONTACTS } from '../../app/web/webmail/common/folders/data/moduleTrees.ts';
import { announce } from '../../app/web/webmail/common/people/cache/announce.ts';
import { GlobalContactStore } from '../../app/web/webmail/common/people/cache/GlobalContactStore.ts';
import { ContactListStore } from '../../app/web/webmail/contacts/data/ContactListStore.ts';
import { ContactsList } from '../../app/web/webmail/contacts/list/ContactsList.ts';
import { madeUpContacts } from '../../server/data/contacts/madeUp.ts';

const RUNS = 9;

/** Each step until its rows are laid out. */
async function measure(): Promise<Record<string, number[]>> {
  const cache = GlobalContactStore.getInstance();
  // The photos are left out, and the index makes each id unique.
  const contacts = madeUpContacts(25_000, 'bench').map(({ photo: _, ...card }, n) => ({
    ...card,
    id: `tavrostorage://contact/north.example/anna.berg/contacts/${n}`,
    folderId: 'contacts',
    createDate: '20240101T100000+0100',
  }));
  cache.keep(contacts);
  // Nothing here loads the cache from a server, so it is marked as loaded by hand.
  cache.isLoaded = true;
  const store = new ContactListStore();
  const list = new ContactsList(store).mount(document.body);
  const view = list.getView();
  list.el.style.height = '800px';

  const times: Record<string, number[]> = {};
  const time = async (name: string, work: () => unknown) => {
    // Starts in a new frame, so that work left by the step before isn't charged to this one.
    await new Promise(requestAnimationFrame);
    const start = performance.now();
    work();
    // Forces the layout within the time. It also needs a first row: a step that leaves the list
    // empty throws here.
    view.getNodes()[0].getBoundingClientRect();
    (times[name] ??= []).push(performance.now() - start);
  };

  const all = new Folder({ id: ALL_CONTACTS });
  await time('"All contacts", the first time', () => store.setFolder(all));
  for (let run = 0; run < RUNS; run++) await time('"All contacts" again', () => store.setFolder(all));
  await new Promise((done) => setTimeout(done, 2000)); // as long as it takes to reach for the search box
  await time('the first search', () => store.quicksearch(false, 'an'));
  // The number makes each text a new one, so no run repeats the search before it.
  for (let run = 0; run < RUNS; run++) await time('a search', () => store.quicksearch(false, `an ${run}`));
  store.resetQuickSearch();
  for (let run = 0; run < RUNS; run++) {
    await time('Ctrl+A', () => view.el.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', ctrlKey: true })));
    list.selection.deselectAll();
    // Kept outside the time, so that only the announcement and what the list does about it are
    // measured.
    cache.keep([{ ...contacts[run], surName: `Moved ${run}` }]);
    await time('placing a saved contact', () => announce({ modified: [contacts[run].id] }));
    // "Moved 3" belongs under M. The check comes at once, so the list must follow within the
    // announcement; otherwise the time would be that of doing nothing.
    if (store.getById(contacts[run].id)?.keys.letter !== 'M') throw new Error('The list has not followed the change.');
  }

  const frames: number[] = [];
  let start = 0;
  // these two run before and after the list's own listener
  addEventListener('scroll', () => (start = performance.now()), { capture: true });
  view.el.addEventListener('scroll', () => frames.push(performance.now() - start));
  // 200 steps of 240 pixels go down 48,000 pixels, 60 times the height of the list.
  for (let run = 0; run < 200; run++) {
    view.el.scrollBy(0, 240);
    await new Promise(requestAnimationFrame);
  }
  return { ...times, 'script per scroll frame': frames };
}

Object.assign(window, { measure });
