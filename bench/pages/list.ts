/*
 * Draws a list of 25,000 made-up people and times it in the page; `measure`, put on `window`,
 * gives medians for the first drawing and for scrolling in small and large steps. Thirty views are
 * made, timed and destroyed in turn, then one more stays mounted for the scrolling. The two scroll
 * runs share `start` and `took`, so they have to follow one another.
 */
import '../../app/web/webmail/styles/client.css';
import { MemoryList } from '../../app/web/ui/lists/ListData.ts';
import { RowView } from '../../app/web/ui/lists/RowView.ts';
import { html } from '../../app/web/ui/render.ts';

interface Person {
  id: string;
  name: string;
  mail: string;
  created?: string;
}

const COUNT = 25_000;
const FIRST = ['Ada', 'Bruno', 'Chiara', 'Dilan', 'Emeka', 'Freya', 'Goran', 'Hana', 'Ines', 'Jonas'];
const people: Person[] = Array.from({ length: COUNT }, (_, n) => {
  // Letters rise with n, so the groups by first letter lie one after another: 0 gives A, 12,500
  // gives N and 24,999 gives Z.
  const letter = String.fromCharCode(65 + Math.floor((n / COUNT) * 26));
  const name = `${letter}${(n * 7919).toString(36)}, ${FIRST[n % FIRST.length]}`;
  return { id: `p${n}`, name, mail: `${n}@north.example`, created: n % 3 === 0 ? 'Yesterday' : undefined };
});

const frame = () => new Promise((done) => requestAnimationFrame(done));
const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1];

function show(): RowView<Person> {
  return new RowView<Person>({
    store: new MemoryList(people, ({ name }) => name[0]),
    isVirtual: true,
    height: 800,
    rowKind: ({ created }) => (created ? 'two lines' : 'one line'),
    groupTitle: (name) => name,
    row: ({ created, mail, name }) =>
      html`<span class="face">${name[0]}</span><b>${name}</b> <span>${mail}</span>${
        created ? html`<div>${created}</div>` : ''
      }`,
  }).mount(document.body);
}

async function measure(): Promise<{ first: number; near: number; far: number }> {
  const firsts: number[] = [];
  for (let run = 0; run < 30; run++) {
    await frame();
    const start = performance.now();
    const view = show();
    view.getNodes()[0].getBoundingClientRect(); // laid out as well
    firsts.push(performance.now() - start);
    view.destroy();
  }

  const view = show();
  let start = 0;
  let took = 0;
  // these two run before and after the list's own listener
  addEventListener('scroll', () => (start = performance.now()), { capture: true });
  view.el.addEventListener('scroll', () => (took = performance.now() - start));
  const scroll = async (step: number) => {
    const times: number[] = [];
    for (let run = 0; run < 300; run++) {
      // The remainder leads back to the top before the end is reached, as 900 is more than the
      // view's height of 800. So the position changes with each step, and its scroll event comes
      // before the callbacks of the next frame.
      view.el.scrollTop = (view.el.scrollTop + step) % (view.el.scrollHeight - 900);
      await frame();
      times.push(took);
    }
    return median(times);
  };
  return { first: median(firsts), near: await scroll(240), far: await scroll(5000) };
}

Object.assign(window, { measure });
