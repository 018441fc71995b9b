/*
 * Times 29 searches in a mounted list of 5,000 tasks and offers them as `window.measure`. Store
 * and view are shared by the runs, and the times are returned unsorted, without a median.
 */
import '../../app/web/webmail/styles/client.css';
import { TaskListView } from '../../app/web/webmail/tasks/TaskListView.ts';
import { TasksStore } from '../../app/web/webmail/tasks/TasksStore.ts';

/** Searches of 5,000 tasks, each until its rows are laid out. */
async function measure(): Promise<number[]> {
  const store = new TasksStore();
  const description = 'Agreed on site, by the reading room.';
  store.loadData(
    Array.from({ length: 5000 }, (_, n) => ({ id: `t${n}`, summary: `Task ${n}`, description, sortOrder: n })),
  );
  const view = new TaskListView(store).mount(document.body);
  view.el.style.height = '800px';
  const times: number[] = [];
  for (let run = 1; run < 30; run++) {
    await new Promise(requestAnimationFrame);
    const start = performance.now();
    // The view is updated by hand after the search. Each term names an existing task, as the next
    // step needs a first row to measure.
    store.quicksearch(false, `task ${run}`);
    view.update();
    view.getNodes()[0].getBoundingClientRect();
    times.push(performance.now() - start);
  }
  return times;
}

Object.assign(window, { measure });
