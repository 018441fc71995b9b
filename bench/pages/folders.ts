/*
 * Times a panel of 2,000 folders from the server's answer to its painted rows. The fake server
 * leaves `Folders.get` open until `open` answers it, so the clock can start right at the answer.
 * Each run has its own server, stores and panel and destroys the panel and the folders at its end,
 * so that no run finds the rows of another.
 */
import '../../app/web/webmail/styles/client.css';
import { makeApi } from '../../app/web/webmail/api/api.ts';
import { FakeServer } from '../../app/web/webmail/api/calls/FakeServer.ts';
import type * as api from '../../app/web/webmail/api/catalogue/types.ts';
import { FolderStore } from '../../app/web/webmail/common/folders/data/FolderStore.ts';
import { GlobalFolderStore } from '../../app/web/webmail/common/folders/data/GlobalFolderStore.ts';
import { FolderPanel } from '../../app/web/webmail/mail/folders/FolderPanel.ts';

const COUNT = 2000;

/** Ten folders at the top, with ten in each, and so on: all of them open. */
function makeFolders(): api.Folder[] {
  const folders: api.Folder[] = [{ id: 'root', name: 'Anna', type: 'FRoot', nestingLevel: 0 }];
  const add = (parentId: string, nestingLevel: number) => {
    // The root counts too, so the list ends at 2,001 entries, 2,000 of them below the root.
    for (let n = 0; n < 10 && folders.length <= COUNT; n++) {
      const id = `${parentId}/${n}`;
      const name = `${'ÄBCDEFGHIJ'[(n * 7) % 10]}${folders.length} drawings and letters`;
      folders.push({ id, parentId, name, type: 'FMail', nestingLevel, checked: true, messageUnread: n % 4 });
      // Depth comes first: a folder of level 2 with all below it takes 1 + 10 + 100 + 1,000 =
      // 1,111 places, so the limit is reached within the second one.
      if (nestingLevel < 5) add(id, nestingLevel + 1);
    }
  };
  add('root', 1);
  // The folder's own fields come last and win over these defaults.
  return folders.map((folder) => ({
    subType: 'FSubNone',
    placeType: 'FPlaceMailbox',
    access: 'FAccessAdmin',
    ...folder,
  }));
}

const painted = () =>
  new Promise<void>((done) => {
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel(); // its message comes when the frame has been drawn
      port1.onmessage = () => done();
      port2.postMessage('');
    });
  });

/** From the server's answer to the rows on screen. */
async function open(): Promise<{ time: number; rows: number }> {
  const server = new FakeServer()
    .on('Folders.getPublic', () => ({ list: [] }))
    .on('Folders.getSubscribed', () => ({ list: [] }));
  const folders = new GlobalFolderStore(makeApi({ http: server, cookies: { cookie: '' } }));
  const panel = new FolderPanel(new FolderStore(folders));
  panel.el.style.height = '900px';
  panel.mount(document.body);
  const list = makeFolders();
  const loading = folders.load();
  // Lets the empty panel be drawn first, so that its frame isn't part of the time.
  await painted();
  const start = performance.now();
  server.requests.find(({ method }) => method === 'Folders.get')?.answer({ list });
  await loading;
  await painted();
  const time = performance.now() - start;
  const rows = panel.store.getCount();
  panel.destroy();
  folders.destroy();
  return { time, rows };
}

async function measure(): Promise<{ time: number; rows: number }> {
  const runs: { time: number; rows: number }[] = [];
  for (let run = 0; run < 9; run++) runs.push(await open());
  // Nine runs sorted by time: index 9 >> 1 = 4 is the median, and its row count comes from the
  // same run.
  return runs.sort((a, b) => a.time - b.time)[runs.length >> 1];
}

Object.assign(window, { measure });
