/*
 * Checks in a real page how components draw, move, take turns as cards, are found by selector and
 * end. Tests mount through `root`, which also notes the component in `roots`; the hook after each
 * test destroys what is noted there and then counts what is left in the body. `Box` counts its
 * drawings, and `Precious` carries browser state that is lost when an element is simply taken out
 * and put back.
 */
import { afterEach, expect, expectTypeOf, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Component } from './Component.ts';
import { Container } from './Container.ts';
import { Controller } from './Controller.ts';
import { onCreated } from './creation.ts';
import { place } from './place.ts';
import { addRoot, partsById, query, queryAll } from './query.ts';
import { child, html, type Markup, nothing } from './render.ts';

const roots: Component[] = [];
const root = <T extends Component>(component: T): T => {
  roots.push(component);
  return component.mount(document.body);
};
afterEach(() => {
  // `splice(0)` empties the shared list for the next test; a component already destroyed by its
  // test does no harm, as `destroy` returns early.
  for (const component of roots.splice(0)) component.destroy();
  expect(document.querySelectorAll('body > div:not(.parking)')).toHaveLength(0);
});

class Box extends Component {
  static override readonly alias: string = 'testbox';
  text = 'a';
  draws = 0;
  protected override template() {
    this.draws++;
    return html`<p>${this.text}</p>`;
  }
}
/**
 * Makes `testbox` a known alias, so that `query('testbox#second')` is typed as a `Box`.
 */
declare global {
  interface ComponentAliases {
    testbox: Box;
  }
}

/** A frame, a scrolled box and a focused field: what a careless move destroys. */
class Precious extends Component {
  readonly frame = document.createElement('iframe');
  readonly field = document.createElement('input');
  readonly scroller = document.createElement('div');
  /**
   * Each drawing sets `srcdoc` and the scroller's content anew, which would reset the state under
   * test, so nothing may redraw this between `prepare` and `check`.
   */
  protected override template() {
    this.frame.srcdoc = '<input>';
    this.scroller.style.cssText = 'height:40px;overflow:auto';
    this.scroller.innerHTML = '<div style="height:400px"></div>';
    return html`${this.frame}${this.field}${this.scroller}`;
  }
  /**
   * Call it in the turn that brings the element into the page: a `load` that has already passed
   * would leave it waiting forever.
   */
  async prepare(): Promise<void> {
    await new Promise((loaded) => this.frame.addEventListener('load', loaded, { once: true }));
    // The mark sits on the frame's window, so a reload, which brings a new window, loses it.
    (this.frame.contentWindow as unknown as { mark: number }).mark = 7;
    this.scroller.scrollTop = 55;
    this.field.value = 'half a word';
    this.field.focus();
    this.field.setSelectionRange(2, 4);
  }
  check(): void {
    expect((this.frame.contentWindow as unknown as { mark: number }).mark).toBe(7);
    expect(this.scroller.scrollTop).toBe(55);
    expect(document.activeElement).toBe(this.field);
    expect(this.field.selectionStart).toBe(2);
  }
}

test('draws when first seen, once for all changes of a turn', async () => {
  const box = new Box();
  const outer = new Container({ hidden: true, items: [box] });
  root(outer);
  box.text = 'b';
  box.requestUpdate();
  // Under a hidden container `requestUpdate` only marks the box stale; `show` then makes drawing
  // 1, and the two later requests share drawing 2.
  expect(box.draws).toBe(0);
  outer.show();
  expect(box.el.textContent).toBe('b');
  box.text = 'c';
  box.requestUpdate();
  box.requestUpdate();
  await Promise.resolve();
  expect([box.el.textContent, box.draws]).toEqual(['c', 2]);
});

test('a text that the browser has translated still changes, also to nothing and to markup', () => {
  class Words extends Component {
    words: Markup;
    protected override template() {
      return html`<p>${this.words}<b>.</b></p>`;
    }
  }
  const shown = root(new Words());
  for (const words of ['a', 'b', nothing, 'c', html`<i>d</i>`, 'e']) {
    shown.words = words;
    shown.update();
    // Only direct children of the paragraph count, so the `.` in `b` and the `d` in `i` stay out.
    const texts = [...(shown.el.firstElementChild?.childNodes ?? [])].filter((node) => node instanceof Text);
    expect([texts.map(({ data }) => data), shown.el.querySelectorAll('font').length]).toEqual([
      typeof words === 'string' ? [words] : [],
      0,
    ]);
    for (const text of texts) {
      // Wraps the text as page translation does; the next round must leave neither the `font` nor
      // the old text.
      const translated = document.createElement('font');
      text.replaceWith(translated);
      translated.append(text);
    }
  }
});

test('what a component holds stands before it says that it does itself', () => {
  const log: unknown[] = [];
  const note = <T extends Component>(component: T): T => {
    component.whenRendered(() => log.push(component.itemId));
    return component;
  };
  const inner = note(new Container({ itemId: 'inner', items: [note(new Box({ itemId: 'box' }))] }));
  root(note(new Container({ itemId: 'outer', items: [inner] })));
  // Mounting `outer` wakes `inner`, which wakes `box`, and each reports only after those inside
  // it. When the pass of `outer` reaches `box`, it is already drawn and is skipped.
  expect(log).toEqual(['box', 'inner', 'outer']);
});

test('whoever asks hears of each new component once, with its item id', () => {
  const log: unknown[] = [];
  const off = onCreated((source) => log.push(source.itemId));
  const box = new Box({ itemId: 'box' });
  const outer = root(new Container({ items: [box] }));
  addRoot(outer);
  root(new Container()).add(box);
  off();
  outer.add(new Box());
  // Moving `box` to a second container adds no entry, nor does the box made after `off`. The
  // constructor sets `itemId` after `super()`, so a report from within `Source`'s constructor
  // would have logged undefined for `box`.
  expect(log).toEqual(['box', undefined]);
});

test('a component moves alive between two templates, and between two containers', async () => {
  const precious = new Precious();
  class Switching extends Component {
    place = 1;
    protected override template() {
      return this.place === 1
        ? html`<section>${child(precious)}</section>`
        : html`<article><b>x</b>${child(precious)}</article>`;
    }
  }
  const switching = root(new Switching());
  await precious.prepare();
  switching.place = 2;
  switching.update();
  precious.check();
  expect(precious.el.parentElement?.tagName).toBe('ARTICLE');
  switching.place = 1;
  switching.update();
  precious.check();
  switching.destroy();

  const [left, right] = [root(new Container()), root(new Container())];
  left.add(precious);
  // Destroying `switching` took the frame out of the page, so it loads again in `left` and its
  // state must be prepared afresh.
  await precious.prepare();
  right.add(new Component());
  right.add(precious, 0);
  precious.check();
  expect([left.items.length, right.items.indexOf(precious), precious.owner]).toEqual([0, 0, right]);
});

test('what a template no longer names leaves the page, and comes back', async () => {
  const box = new Box();
  class Maybe extends Component {
    shows = true;
    protected override template() {
      return html`<div>${this.shows ? child(box) : 'nothing here'}</div>`;
    }
  }
  const maybe = root(new Maybe());
  expect(maybe.el.textContent).toBe('a');
  maybe.shows = false;
  maybe.update();
  // Leaving the page is checked only after a timer turn, the return at once.
  await new Promise((done) => setTimeout(done));
  expect([maybe.el.textContent, box.el.isConnected]).toEqual(['nothing here', false]);
  maybe.shows = true;
  maybe.update();
  expect(maybe.el.textContent).toBe('a');
  box.destroy();
});

test('a blur handler that redraws while a focused field is removed does no harm', () => {
  class Editing extends Component {
    edits = true;
    protected override template() {
      return this.edits ? html`<input @blur=${() => this.update()} />` : html`<p>done</p>`;
    }
  }
  const editing = root(new Editing());
  editing.el.querySelector('input')?.focus();
  // The redraw removes the focused input. Where that raises `blur`, the handler's `update` finds a
  // drawing under way and only marks the component stale, so the loop draws a second round instead
  // of nesting.
  editing.edits = false;
  editing.update();
  expect(editing.el.textContent).toBe('done');
});

test('cards show one item and tell of real changes only', () => {
  const log: string[] = [];
  const cards = root(new Container({ layout: 'cards' }));
  for (const itemId of ['a', 'b']) {
    const card = cards.add(new Box({ itemId }));
    // The first card became active inside `add`, before this listener existed, so the log has no
    // `+a`.
    card.on('activate', () => log.push(`+${itemId}`));
    card.on('deactivate', () => log.push(`-${itemId}`));
  }
  cards.setActive('b');
  // Index 1 is `b`, which is already active, so no event follows.
  cards.setActive(1);
  expect(log).toEqual(['-a', '+b']);
  expect(cards.items.map((item) => item.live)).toEqual([false, true]);
});

test('who types in a field goes on there when it has moved through a hidden place', async () => {
  const field = document.createElement('input');
  const [first, second] = [0, 1].map(() => root(new Container()));
  first.contentEl.append(field);
  field.focus();
  await userEvent.keyboard('a');
  second.el.hidden = true;
  place(second.contentEl, field);
  second.el.hidden = false;
  // Keys go to whatever has the focus, so `ab` shows that `place` and the reveal gave it back
  // without a call to `focus`.
  await userEvent.keyboard('b');
  expect(field.value).toBe('ab');
});

test('queries are typed and follow the order on the screen; controllers catch what comes later', () => {
  const outer = root(new Container({ itemId: 'outer' }));
  addRoot(outer);
  const log: unknown[] = [];
  class Watcher extends Controller {
    name = 'watcher';
    constructor() {
      super();
      // Bound before any box exists. `seen` is passed unbound; `control` calls it with the
      // controller as `this`, which the logged name proves.
      this.control({ '#outer testbox': { show: this.seen } });
    }
    seen(component: Component): void {
      log.push(this.name, component.itemId);
    }
  }
  const watcher = new Watcher();
  const second = outer.add(new Box({ itemId: 'second', hidden: true }));
  // Made later but put at index 0, so screen order differs from the order of making. It was never
  // hidden, so it raises no `show`.
  outer.add(new Box({ itemId: 'first' }), 0);
  second.show();
  expect(log).toEqual(['watcher', 'second']);
  expect(queryAll('#outer testbox').map((box) => box.itemId)).toEqual(['first', 'second']);
  expect(partsById(outer)).toEqual({ first: outer.items[0], second });
  const found = query('testbox#second', outer);
  expectTypeOf(found).toEqualTypeOf<Box | undefined>();
  expect(found).toBe(second);
  // @ts-expect-error nobody has this alias
  expect(query('nosuchthing')).toBe(undefined);
  watcher.destroy();
});

test('rounds of making and destroying leave nothing in the page', () => {
  const outer = root(new Container());
  // Each round makes 11 elements: the panel, and five boxes with a paragraph each. Even one left
  // behind per round would raise the count by 200.
  const before = document.querySelectorAll('*').length;
  for (let round = 0; round < 200; round++) {
    const panel = outer.add(new Container({ layout: 'row' }));
    for (let n = 0; n < 5; n++) panel.add(new Box());
    panel.destroy();
  }
  expect(document.querySelectorAll('*').length).toBe(before);
  expect(outer.parts).toEqual([]);
});
