/*
 * Mounts components in a real page and checks them through what the user would meet: covered
 * points, focus, pressed buttons, offsets and widths. Only `setTimeout` and `clearTimeout` are
 * faked, so delays are stepped through by hand while layout, scroll events and observers go on as
 * usual. What a test mounts through `root` is destroyed after it, so the next one starts without
 * it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Button } from '../buttons/Button.ts';
import { Component } from '../Component.ts';
import { Container } from '../Container.ts';
import { environment, setEnvironment } from '../environment.ts';
import { html } from '../render.ts';
import { redrawn } from '../testWaits.ts';
import { EditorPanel } from './EditorPanel.ts';
import { Mask } from './Mask.ts';
import { Panel } from './Panel.ts';

const roots: Component[] = [];
const root = <T extends Component>(component: T): T => {
  roots.push(component);
  return component.mount(document.body);
};
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => {
  vi.useRealTimers();
  // `splice(0)` empties the list while handing out its content, so no component is destroyed
  // twice.
  for (const component of roots.splice(0)) component.destroy();
});

/**
 * A form of inputs, found by their label. Two names also set the state: `off` is disabled and
 * `file` is a file chooser.
 */
class Fields extends Component {
  readonly #names: readonly string[];

  constructor(names: readonly string[]) {
    super();
    this.#names = names;
  }
  protected override template() {
    return html`${this.#names.map(
      (name) =>
        html`<input aria-label=${name} ?disabled=${name === 'off'} type=${name === 'file' ? 'file' : 'text'} />`,
    )}`;
  }
}
const focused = () => document.activeElement?.getAttribute('aria-label');

test('a mask is seen only when the work lasts, and one call ends all requests', () => {
  const container = root(new Container({ width: 200, height: 100 }));
  const seen = () => container.el.querySelector('.mask')?.textContent;
  container.mask('one');
  vi.advanceTimersByTime(200);
  // Asked for again at 200 ms, the mask waits anew: nothing is seen at 400 ms, and with the
  // default delay of 250 it comes at 450, before the check at 500.
  container.mask('two');
  vi.advanceTimersByTime(200);
  expect(seen()).toBe(undefined);
  vi.advanceTimersByTime(100);
  expect(seen()).toBe('two');
  const ring = container.el.querySelector('.loading-icon');
  container.mask('two');
  expect(container.el.querySelector('.loading-icon')).toBe(ring); // turns on
  // A mask that is already seen takes a new text at once, without another wait.
  container.mask('three');
  expect(seen()).toBe('three');
  container.unmask();
  // Ended while still waiting, this request must leave no timer that shows the mask later.
  container.mask('late');
  container.unmask();
  vi.advanceTimersByTime(1000);
  expect([seen(), container.el.hasAttribute('aria-busy')]).toEqual([undefined, false]);
});

test('a loading list takes no press and stays in place from the first moment, wherever it is scrolled to', () => {
  const list = root(new Component({ width: 200, height: 100 }));
  list.el.style.overflow = 'auto';
  list.el.innerHTML = '<div style="height: 900px"></div>';
  // The cover has to be moved down by these 500 pixels, or the point tested below would hit the
  // content instead.
  list.el.scrollTop = 500;
  const mask = list.own(new Mask(list, { blocksAtOnce: true, text: 'Loading' }));
  // `dispatchEvent` returns false when a listener prevented the default, so false means that the
  // list can't be scrolled.
  const scrolls = () =>
    ['wheel', 'touchmove'].map((name) => list.el.dispatchEvent(new Event(name, { cancelable: true })));
  mask.show();
  expect(scrolls()).toEqual([false, false]);
  const { left, top } = list.el.getBoundingClientRect();
  const cover = list.el.querySelector('.mask');
  expect(document.elementFromPoint(left + 50, top + 50)).toBe(cover);
  vi.advanceTimersByTime(200);
  // The first wait goes on and ends at 250 ms; a restarted one would last until 450 and fail the
  // check below.
  mask.show(); // starts no second wait
  expect(cover?.textContent).toBe('');
  vi.advanceTimersByTime(50);
  expect(cover?.textContent).toBe('Loading');
  mask.hide();
  expect(list.el.querySelector('.mask')).toBe(null);
  expect(scrolls()).toEqual([true, true]);
});

test('inner containers answer keys first, and outer ones press the buttons of those that answer none', () => {
  const log: string[] = [];
  const button = (name: string) => {
    const one = new Button({ text: name, isDefault: true });
    one.on('click', () => log.push(name));
    return one;
  };
  const plain = new Container({ items: [new Fields(['a']), button('plain')] });
  const inner = new Container({ handleKeys: ['Enter'], items: [new Fields(['b']), button('inner')] });
  // `plain` comes first on purpose: `pressRole` takes the first default button in document order,
  // so if the outer container answered for `b` too, the log would hold `plain` twice.
  root(new Container({ handleKeys: true, items: [plain, inner] }));
  for (const name of ['a', 'b']) {
    const field = document.querySelector(`[aria-label=${name}]`);
    field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  }
  expect(log).toEqual(['plain', 'inner']);
});

test('an editor gives its first usable field the focus, but takes it from no other', () => {
  // The file chooser and the disabled field are passed over, which leaves `summary` as the first
  // usable one.
  const form = new Fields(['file', 'off', 'summary', 'place']);
  const editor = new EditorPanel({ toolbar: new Component(), form });
  const cards = root(new Container({ layout: 'cards', items: [new Container(), editor] }));
  cards.setActive(editor);
  vi.advanceTimersByTime(250);
  expect(focused()).toBe('summary');
  editor.setData(undefined);
  // When the wait ends, the focus is no longer where it was at `setData` and lies within the form,
  // so `FirstFocus` leaves it there.
  form.el.querySelector<HTMLElement>('[aria-label=place]')?.focus();
  vi.advanceTimersByTime(250);
  expect(focused()).toBe('place');
});

test('a panel keeps its bars in order and its offset, also after it was away', async () => {
  const lines = new Component({ height: 2000 });
  const bar = (cls: string) => new Component({ cls });
  const panel = new Panel({
    height: 300,
    scrolls: true,
    items: [lines],
    buttons: [bar('d')],
    title: 'x',
    top: [bar('a'), bar('b')],
    bottom: [bar('c')],
  });
  const cards = root(new Container({ layout: 'cards', items: [panel, new Component()] }));
  const style = document.createElement('style'); // as the client's base style sheet has it
  // `hidden` alone yields to any `display` in a style sheet; the inactive card must lose its box,
  // since a height of 0 is how `ScrollKeeper` learns that it is away.
  style.textContent = '[hidden] { display: none !important }';
  cards.el.prepend(style);
  const order = [...panel.el.children].map((element) => element.className.split(' ')[0]);
  // The button `d` is missing here because it sits inside the footer.
  expect(order).toEqual(['panelHeader', 'a', 'b', 'panelBody', 'c', 'panelFooter']);

  const body = panel.contentEl;
  body.scrollTop = 700;
  // The scroll event comes later than the assignment, and only with it is 700 remembered.
  await redrawn();
  cards.setActive(1);
  await redrawn();
  body.remove(); // the browser forgets the offset of what leaves the document
  panel.el.append(body);
  cards.setActive(0);
  await redrawn();
  expect(body.scrollTop).toBe(700);
  panel.clearSavedScroll();
  expect(body.scrollTop).toBe(0);
});

test('a dragged edge keeps to its limits, and its size for the next start', () => {
  const kept = new Map<string, unknown>();
  const before = environment.viewState;
  setEnvironment({ viewState: kept });
  const make = () =>
    root(new Panel({ width: 230, resizable: { edge: 'east', min: 230, max: 500, stateId: 'mailFolderPanel' } }));
  const panel = make();
  const handle = panel.el.querySelector('.resizableEdge');
  const move = (type: string, clientX: number) =>
    handle?.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true }));
  // Each drag starts at a width of 230 with the pointer at 230, so the pointer's place is the
  // width asked for: 100 is raised to 230, 400 stays, 1000 is cut to 500.
  const widths = [100, 400, 1000].map((x) => {
    move('pointerdown', 230);
    move('pointermove', x);
    move('pointerup', x);
    const width = panel.el.offsetWidth;
    // Undoes the drag, so that the next one starts from the same width.
    panel.el.style.width = '230px';
    return width;
  });
  expect(widths).toEqual([230, 400, 500]);
  handle?.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight' }));
  // The arrow key adds 16 to 230. The second panel is configured with 230 as well, but takes the
  // 246 kept under the same `stateId`.
  expect([panel.el.offsetWidth, make().el.offsetWidth]).toEqual([246, 246]);
  setEnvironment({ viewState: before });
});
