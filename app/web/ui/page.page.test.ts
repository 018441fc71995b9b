/*
 * Checks the rules that `startPageRules` sets up for a whole page: which keys, clicks and menus
 * get through to the widgets, and where lost errors go. A test starts the rules, sends events made
 * by hand or by a real pointer, and compares what the listeners heard; the function that came back
 * from the start ends the rules again, so that they don’t reach into the next test. Many tests set
 * the time of their events themselves, because the rules weigh how soon and how near one press
 * follows another.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from './buttons/Button.ts';
import { setEnvironment } from './environment.ts';
import { TextField } from './fields/TextField.ts';
import { MessageBox } from './floating/MessageBox.ts';
import { Window } from './floating/Window.ts';
import { MemoryList } from './lists/ListData.ts';
import { SelectionModel } from './lists/SelectionModel.ts';
import { startPageRules } from './page.ts';
import { noteLateScreen } from './secondClicks.ts';

const box = document.createElement('div');
// The box and the environment are shared by all tests, so what one has put there is taken away
// before the next.
afterEach(() => {
  box.remove();
  setEnvironment({ documentClicked: undefined, replaceNativeContextMenu: undefined });
});

test('a promise that nobody waits for fails where handlers fail', () => {
  const page = document.body.appendChild(document.createElement('iframe')); // this page has rules of its own for them
  startPageRules(page.contentDocument ?? undefined);
  const faults: unknown[] = [];
  setEnvironment({ unhandledException: (error) => faults.push(error) });
  // The promise itself is kept, so no real rejection arises beside the event; only `reason` is
  // expected to arrive.
  const event = { promise: Promise.resolve(), reason: 'lost', cancelable: true };
  page.contentWindow?.dispatchEvent(new PromiseRejectionEvent('unhandledrejection', event));
  setEnvironment({ unhandledException: undefined });
  page.remove();
  expect(faults).toEqual(['lost']);
});

test('a key that ends a composed word saves nothing and closes nothing', () => {
  const off = startPageRules();
  const pressed: string[] = [];
  const button = (name: string, role: object) => new Button({ text: name, run: () => pressed.push(name), ...role });
  const buttons = [button('Save', { isDefault: true }), button('Cancel', { isCancel: true })];
  const field = new TextField({ value: '' });
  const dialog = new Window({ title: 'Name', items: [field], buttons });
  dialog.show();
  const press = (key: string, how: KeyboardEventInit) =>
    field.input.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...how }));
  // Safari ends the composition before it sends the keydown, so `isComposing` is false by then and
  // only this key code still tells. The loop below makes four presses, none of which may reach a
  // button; the plain Enter after them shows that the default button does work from this field.
  const ofSafari = { keyCode: 229 };
  for (const key of ['Enter', 'Escape']) for (const how of [{ isComposing: true }, ofSafari]) press(key, how);
  expect(pressed).toEqual([]);
  press('Enter', {});
  expect(pressed).toEqual(['Save']);
  dialog.destroy();
  off();
});

test('what a browser raises as it fills in a field is no key for anybody', () => {
  const off = startPageRules();
  const heard: string[] = [];
  const listen = ({ key }: KeyboardEvent) => heard.push(key);
  // Capturing at the window comes before any listener further down, so whatever the rules let
  // through is heard here. A plain Event has no `key` and would add undefined to the list.
  window.addEventListener('keydown', listen, true);
  const field = new TextField({ value: '' }).mount(document.body);
  for (const event of [
    new Event('keydown', { bubbles: true }),
    new KeyboardEvent('keydown', { key: 'a', bubbles: true }),
  ])
    field.input.dispatchEvent(event);
  expect(heard).toEqual(['a']);
  window.removeEventListener('keydown', listen, true);
  field.destroy();
  off();
});

test("the browser's own menu opens only on texts, and the host may replace it there", () => {
  box.innerHTML = `<p></p><div class="selectable"><i></i></div><textarea></textarea><input type="checkbox">`;
  document.body.append(box);
  const off = startPageRules();
  // `dispatchEvent` returns false once a listener has prevented the default, so true means that
  // the browser’s menu would open. A checkbox holds no text and is refused, but only for button 2.
  const opens = (selector: string, button = 2) => {
    const event = new MouseEvent('contextmenu', { button, bubbles: true, cancelable: true });
    return box.querySelector(selector)?.dispatchEvent(event);
  };
  expect([opens('p'), opens('i'), opens('textarea'), opens('input'), opens('input', 0)]).toEqual([
    false,
    true,
    true,
    false,
    true,
  ]);
  const clicked: unknown[] = [];
  setEnvironment({
    replaceNativeContextMenu: (event) => (event.target as Element).matches('i'),
    documentClicked: (event) => clicked.push((event.target as Element).tagName),
  });
  expect([opens('i'), opens('textarea')]).toEqual([false, true]);
  const paragraph = box.querySelector('p');
  // The click never bubbles up to the document, and yet the host has to be told of it. The second
  // click comes after `off` and must add nothing.
  paragraph?.addEventListener('click', (event) => event.stopPropagation());
  paragraph?.click();
  off();
  paragraph?.click();
  expect([clicked, opens('p')]).toEqual([['P'], true]);
});

// `leadsOn` says what the first click does to the button, so that the paragraph beneath lies under
// the pointer next. With `countsTwice` the second press has to work as well: the paragraph gets it
// where a list’s button has moved away, and the button itself where it stays.
test.each([
  ['a button that closes its dialog', '<div role="dialog"><button></button></div>', 'hide'],
  ['a button that opens another screen', '<div><button></button></div>', 'hide'],
  ['a button that is pushed away by what it opens', '<div><button></button></div>', 'move'],
  ['an item that closes its menu', '<div class="floating"><b role="menuitem"></b></div>', 'hide'],
  ['a sign that opens a dialog over its list', '<ul><li><b></b></li></ul>', 'cover'],
  ['a button of a list that moves', '<ul><li><button></button></li></ul>', 'move', true],
  ['a button that stays', '<button></button><i></i>', undefined, true],
])('a slow double click on %s', (_case, markup, leadsOn, countsTwice = false) => {
  const off = startPageRules();
  box.innerHTML = `<p style="position: fixed; inset: 0"></p>${markup}`;
  document.body.append(box);
  const [beneath, above] = box.children;
  const button = box.querySelector<HTMLElement>('button, b') as HTMLElement;
  button.style.cssText = 'position: fixed; inset: 0';
  const heard: string[] = [];
  button.addEventListener('click', () => {
    heard.push('button');
    if (leadsOn === 'hide') (above as HTMLElement).hidden = true;
    if (leadsOn === 'move') button.style.left = '100%';
    // An inert element is passed over by `elementFromPoint`, so the paragraph is found although
    // the list still covers it.
    if (leadsOn === 'cover') above.toggleAttribute('inert', true);
  });
  for (const type of ['pointerdown', 'mousedown', 'click', 'dblclick'])
    beneath.addEventListener(type, () => heard.push(type));
  const press = (detail: number, time: number, x = 50) => {
    for (const type of ['pointerdown', 'mousedown', 'click']) {
      const number = type === 'pointerdown' ? 0 : detail;
      const event = new MouseEvent(type, { bubbles: true, clientX: x, clientY: 50, detail: number });
      // An event gets its time from the browser when it is made; a property of its own hides that
      // value.
      Object.defineProperty(event, 'timeStamp', { value: time });
      // Looked up again for each event, since the click may have changed what lies at this point.
      document.elementFromPoint(x, 50)?.dispatchEvent(event);
    }
  };
  press(1, 1000);
  press(2, 1400);
  // With `hide`, only the button hears the press at 1000; those at 1400 and 1800 are swallowed,
  // the latter although it is 4 pixels off and has a `detail` of 1. The one at 3000 reaches the
  // paragraph with all three events.
  const again = leadsOn ? ['pointerdown', 'mousedown', 'click'] : ['button'];
  if (!countsTwice) press(1, 1800, 54); // browsers begin a new series when the hand has moved so far
  expect(heard).toEqual(['button', ...(countsTwice ? again : [])]);
  press(1, 3000);
  expect(heard.slice(countsTwice ? 1 + again.length : 1)).toEqual(again);
  off();
});

test.each([
  ['there', 50, []],
  ['elsewhere', 70, ['mousedown', 'click']],
])('soon after a screen has come late, a press %s', (_, clientX, heard) => {
  const off = startPageRules();
  box.innerHTML = '<button></button><p></p>';
  document.body.append(box);
  const [button, screen] = box.children as unknown as [HTMLElement, HTMLElement];
  const told: string[] = [];
  for (const type of ['mousedown', 'click']) screen.addEventListener(type, () => told.push(type));
  const press = (target: HTMLElement, x: number, time: number) => {
    for (const type of ['pointerdown', 'mousedown', 'click']) {
      const event = new MouseEvent(type, { bubbles: true, clientX: x, clientY: 50, detail: 1 });
      Object.defineProperty(event, 'timeStamp', { value: time });
      target.dispatchEvent(event);
    }
  };
  // `noteLateScreen` is given no time, so the presses are placed around the present on the clock
  // that `timeStamp` uses too. The second one comes 700 ms after the first but only 100 ms after
  // the screen; it is swallowed at the same point and heard 20 pixels beside it.
  const start = performance.now();
  press(button, 50, start - 600);
  screen.style.cssText = 'position: fixed; inset: 0';
  noteLateScreen();
  press(screen, clientX, start + 100);
  expect(told).toEqual(heard);
  off();
});

test('a question that a double click on another one brings is still to be answered', async () => {
  const off = startPageRules();
  const questions = new MessageBox();
  const answers: string[] = [];
  const ask = (title: string) =>
    questions.show({ title, buttons: 'YESNO', fn: (answer) => answers.push(title, answer) });
  // A locator searches anew at each use, so it finds the button of whichever question is open by
  // then.
  const no = page.getByRole('button', { name: 'No' });
  ask('Change?');
  ask('Tell the guests?');
  await userEvent.dblClick(no);
  expect([questions.isOpen, answers]).toEqual([true, ['Change?', 'no']]);
  await userEvent.click(no);
  expect(answers).toEqual(['Change?', 'no', 'Tell the guests?', 'no']);
  questions.destroy();
  off();
});

test('a question that opens by a press keeps the focus', async () => {
  const off = startPageRules();
  const question = new MessageBox();
  box.innerHTML = '<p>Folder</p>';
  document.body.append(box);
  // After a mousedown the browser itself moves the focus to what was pressed, which would take it
  // from the question just opened. Only a real click does so, hence `userEvent`.
  box.onmousedown = () => question.show({ title: 'Save?', buttons: 'YESNO' });
  await userEvent.click(box);
  expect(document.activeElement?.textContent?.trim()).toBe('No');
  box.onmousedown = null;
  question.destroy();
  off();
});

test.each([
  ['what the first tap has brought under the finger', { detail: 2 }, 0],
  ['that button in a tap of its own', { detail: 1 }, 1],
  ['a button beside the first one', { detail: 2, clientX: 60 }, 1],
  ['what a double click of the mouse meets', { detail: 2, pointerType: 'mouse' }, 1],
])('a double tap: %s', (_, second, count) => {
  const off = startPageRules();
  box.innerHTML = '<button></button><button></button>';
  document.body.append(box);
  const buttons = [...box.querySelectorAll('button')];
  const pressed: number[] = [];
  for (const [index, button] of buttons.entries()) {
    button.style.cssText = 'position: fixed; inset: 0';
    button.onclick = () => pressed.push(index);
  }
  const tap = (button: HTMLElement, init: PointerEventInit) => {
    const how = { bubbles: true, cancelable: true, ...init };
    button.dispatchEvent(new MouseEvent('mousedown', how));
    button.dispatchEvent(new PointerEvent('click', { pointerType: 'touch', ...how }));
  };
  tap(buttons[0], { detail: 1 });
  buttons[0].click(); // code may press others meanwhile
  buttons[1].click();
  // The second tap of a pair counts on the button that had the first. On the other button in the
  // same place it is dropped, unless the table makes it a new tap, moves it to x 60 or has it come
  // from a mouse.
  tap(buttons[0], { detail: 2 });
  expect(pressed).toEqual([0, 0, 1, 0]);
  tap(buttons[1], second);
  expect(pressed.slice(4)).toHaveLength(count);
  off();
});

describe.each([
  ['a double click', 150, ['a']],
  ['clicks of one who clears the list', 333, ['a', 'b', 'c']],
])('%s, %i ms apart,', (_, apart, removed) => {
  const press = (find: () => Element | null) => {
    // The point is taken once, as a hand that rests would have it, while `find` runs again for
    // each event and may meet the next item there. At 150 ms two presses follow, at 333 ms three.
    const { left: clientX = 0, top: clientY = 0 } = find()?.getBoundingClientRect() ?? {};
    for (const detail of [1, 2, 3].slice(0, apart < 300 ? 2 : 3)) {
      for (const type of ['mousedown', 'mouseup', 'click']) {
        const event = new MouseEvent(type, { bubbles: true, clientX, clientY, detail });
        Object.defineProperty(event, 'timeStamp', { value: detail * apart });
        find()?.dispatchEvent(event);
      }
    }
  };

  test('on the first bin of a list', () => {
    const off = startPageRules();
    box.innerHTML = ['a', 'b', 'c'].map((name) => `<p style="height: 40px"><i>${name}</i></p>`).join('');
    document.body.prepend(box);
    const gone: string[] = [];
    // Removing on mouseup lets the next row move up before the click of the same press, so that
    // click already falls on another bin.
    box.onmouseup = ({ target }) => {
      gone.push((target as Element).textContent ?? '');
      (target as Element).closest('p')?.remove();
    };
    press(() => box.querySelector('i'));
    expect(gone).toEqual(removed);
    box.onmouseup = null;
    off();
  });

  test('on the bin above the selected item', () => {
    const off = startPageRules();
    box.innerHTML = '<button></button>';
    document.body.prepend(box);
    const store = new MemoryList([{ id: 'a' }, { id: 'b' }, { id: 'c' }]);
    const selection = new SelectionModel();
    selection.bind(store);
    selection.select(0);
    const gone: string[] = [];
    const bin = box.querySelector('button') as HTMLElement;
    bin.onclick = () => {
      const [selected] = selection.getSelection();
      gone.push(selected.id);
      // Here the button stays and only the selected record changes, so the target can’t tell a
      // double click from a new wish. The presses follow without a pause; the second finds b
      // selected only if the callback has run by then.
      void selection.duringRemoval(async () => {
        store.remove(selected);
        selection.select(0);
      });
    };
    press(() => bin);
    expect(gone).toEqual(removed);
    off();
  });
});
