/*
 * Drives the library's alerts, masks, saved settings, dialog loading and page-wide keys in a real
 * browser page, mostly through calls on `lib` and simulated input. Server traffic collects in
 * `requests` in the order of sending and stays pending until a test answers an entry with a
 * status, so a test can act between a request and its answer. Results are read back from the DOM,
 * from `boxText` or from `reports`. Where a delay matters, fake timers take over, and several
 * tests stop one millisecond short of the limit before stepping over it.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setFaultSink } from '../../../../ui/faults.ts';
import { boxText, isMasked, lib, reports, requests } from '../testLibrary.ts';
import type { ConfirmConfig } from './alerts.ts';

const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Gives undefined when there is no indicator or it is hidden, so a hidden one that still holds its
 * old text doesn't count as shown.
 */
const indicator = () => document.querySelector('.loadingHeader:not([hidden])')?.textContent;

/**
 * The form's id derives from the dialog's, so two dialogs can be open at once if their ids differ.
 * Save is the default button, which lets a test prove with Enter whether the dialog hears keys.
 */
function openDialog(id = 'dialog') {
  const form = new lib.T_Form(`${id}_form`, { t_items: [{ t_id: 'name', t_caption: 'Name' }] });
  const save = vi.fn();
  const t_buttons = [{ t_caption: 'Save', t_isDefault: true, t_onClick: save }];
  const dialog = new lib.T_Dialog(id, { t_title: 'Edit', t_content: form, t_buttons });
  dialog.t_show();
  return { dialog, form, save };
}

describe('alerts and confirmations', () => {
  // The first callback queues `last` while its own entry is still at the head, so `last` lands
  // behind the question and the eleven repeats. It then throws; the entry is removed all the same
  // and the next box shows, while the error reaches the fault sink once.
  test('wait for each other, also repeated ones and after a callback that fails', async () => {
    const faults: unknown[] = [];
    setFaultSink((error) => faults.push(error));
    onTestFinished(() => setFaultSink(undefined));
    const answers: string[] = [];
    // One record is queued eleven times, and queuing replaces its `t_callback` with a wrapper that
    // also removes an entry. If the wrappers nested, a single answer would take eleven entries off
    // the queue and the later repeats would never show.
    const repeated = { t_msg: 'again', t_callback: () => answers.push('again') };
    lib.t_alert('', '<b>first</b>', () => {
      lib.t_alert('', 'last');
      throw new Error('failed');
    });
    lib.t_confirm('', 'question', (answer) => answers.push(answer));
    for (let count = 0; count < 11; count++) lib.t_alert(repeated);
    expect(document.querySelector('.libraryBox b')?.textContent).toBe('first');
    const shown: string[] = [];
    // Enter closes the box in front, and the next queued one must be there when the text is read
    // again; an undefined text means the queue is empty.
    for (let text = boxText(); text; text = boxText()) {
      shown.push(text);
      await userEvent.keyboard('{Enter}');
    }
    const again = Array(11).fill('again');
    expect(shown).toEqual(['first', 'question', ...again, 'last']);
    // The question's `no` comes from Enter on its default button. The first alert leaves no answer
    // because its callback throws, and `last` has no callback.
    expect([answers, faults.length]).toEqual([['no', ...again], 1]);
  });

  // Given buttons replace the standard set completely: `t_isCancelable` adds nothing to `Go`, and
  // an empty object means no buttons at all, not Yes and No. Escape answers `cancel` even where no
  // Cancel is offered.
  test.each<[ConfirmConfig, buttons: string[], key: string, answer: string]>([
    [{ t_isCancelable: true }, ['Yes', 'No', 'Cancel'], '{Enter}', 'no'],
    [{ t_defaultButton: 'yes' }, ['Yes', 'No'], '{Enter}', 'yes'],
    [{}, ['Yes', 'No'], '{Escape}', 'cancel'],
    [{ t_buttons: { t_ok: 'Go' }, t_isCancelable: true }, ['Go'], '{Enter}', 'ok'],
    [{ t_buttons: {} }, [], '{Escape}', 'cancel'],
  ])('a confirmation with %o offers %o', async (config, buttons, key, answer) => {
    const t_callback = vi.fn();
    // The row's own record serves as scope, so the recorded context proves that the callback runs
    // with `t_scope` as its `this`.
    lib.t_confirm({ ...config, t_msg: 'Sure?', t_callback, t_scope: config });
    const offered = [...document.querySelectorAll<HTMLElement>('.libraryBox .panelFooter button')];
    // Buttons that are in the footer but hidden don't count as offered.
    expect(offered.filter((button) => button.checkVisibility()).map((button) => button.textContent?.trim())).toEqual(
      buttons,
    );
    await userEvent.keyboard(key);
    expect([t_callback.mock.calls, t_callback.mock.contexts]).toEqual([[[answer]], [config]]);
  });

  test('the box stays usable above a masked dialog and one that opens later', async () => {
    const { dialog } = openDialog();
    lib.t_maskWidget(dialog);
    lib.t_alert('', 'look');
    const later = openDialog('later').dialog;
    // With true the message box is passed over and the newest dialog is found; without it the box
    // counts as the active window, although it was opened before that dialog.
    expect(lib.t_getActiveDialog(true)).toBe(later);
    expect(lib.t_getActiveDialog()).not.toBe(later);
    await press('OK');
    expect(boxText()).toBeUndefined();
  });
});

describe('masks', () => {
  // Only a delay of 0 makes the layer itself visible, and then no indicator follows. With
  // `t_keepInvisible` the layer still blocks, but neither layer nor indicator is ever seen.
  test.each([
    [{}, false, 'Loading…'],
    [{ t_message: '<i>Saving</i>' }, false, 'Saving'],
    [{ t_delay: 0 }, true, undefined],
    [{ t_keepInvisible: true, t_delay: 0 }, false, undefined],
  ])('with %o', (config, isSeen, text) => {
    const { form } = openDialog();
    vi.useFakeTimers();
    // A copy, because `t_maskWidget` writes the owner into the record it receives.
    lib.t_maskWidget(form, { ...config });
    vi.advanceTimersByTime(999);
    const { left, top } = form.t_extWidget.el.getBoundingClientRect();
    // Asks the browser what a pointer would hit just inside the form's corner, which must be the
    // mask from the start, long before any indicator.
    const hit = document.elementFromPoint(left + 5, top + 5);
    expect([hit?.matches('.widgetMask'), hit?.matches(':not(.invisible)'), indicator()]).toEqual([
      true,
      isSeen,
      undefined,
    ]);
    // The 1000th millisecond: the default delay ends here, and the indicator appears in the rows
    // that have one.
    vi.advanceTimersByTime(1);
    expect(indicator()).toBe(text);
    lib.t_unmaskWidget(form);
    expect([isMasked(form), indicator()]).toEqual([false, undefined]);
  });

  // The mask count goes 2, 1, 0. At 1 the typed letter, Enter and Escape must all be without
  // effect; at 0 the focus manager is active again, so `b` reaches the field and Enter presses
  // Save.
  test('a dialog gets its keys back with the last unmask only', async () => {
    const { dialog, form, save } = openDialog();
    lib.t_maskWidget(dialog);
    lib.t_maskWidget(dialog);
    lib.t_unmaskWidget(dialog);
    await userEvent.keyboard('a{Enter}{Escape}');
    expect([form.t_getData(), save.mock.calls.length, dialog.t_extWidget.isOpen]).toEqual([{ name: '' }, 0, true]);
    lib.t_unmaskWidget(dialog);
    await userEvent.keyboard('b{Enter}');
    expect([form.t_getData(), save.mock.calls.length]).toEqual([{ name: 'b' }, 1]);
  });

  test('the focus leaves a masked widget, and closing the dialog ends the masks inside it', () => {
    const { dialog, form } = openDialog();
    vi.useFakeTimers();
    lib.t_maskWidget(form);
    // Masked twice, so closing has to undo two entries for the same element; undoing one would
    // leave the form blocked at the next opening.
    lib.t_maskWidget(form);
    expect(document.activeElement?.textContent?.trim()).toBe('Save');
    dialog.t_hide();
    dialog.t_show();
    // The timers of both masks still fire after the dialog has reopened. They must find no layer
    // on the form and therefore show no indicator.
    vi.advanceTimersByTime(1000);
    expect([isMasked(form), indicator(), document.activeElement?.tagName]).toEqual([false, undefined, 'INPUT']);
  });
});

describe('settings', () => {
  const t_columns = { t_items: [{ t_columnId: 'a', t_width: 50 }, { t_columnId: 'b' }] };
  const widths = (a: number) => ({ columnWidths: { a } });

  test('closing a dialog saves its grids and the custom settings in one request', () => {
    const t_callback = vi.fn();
    lib.t_saveSettings({ t_widget: new lib.T_Grid('early', { t_columns }), t_callback });
    // Before any settings are handed over the library isn't stateful: nothing is sent, but the
    // callback still runs, once and without arguments.
    expect([requests, t_callback.mock.calls]).toEqual([[], [[]]]);

    lib.t_addCustomSettings({ admin: { list: { on: 1 }, dropped: { on: 1 }, empty: {} } });
    // Must come before the grids are made, since they take their stored widths from here: `one`
    // starts at 77, while `two` has nothing stored and keeps the 50 of its column.
    lib.t_setSettings({ admin: { one: widths(77), other: widths(5) } });
    lib.t_removeCustomSettings('admin.dropped');
    const t_items = ['one', 'two'].map((id) => ({ t_caption: id, t_content: new lib.T_Grid(id, { t_columns }) }));
    const dialog = new lib.T_Dialog('dialog', { t_content: new lib.T_TabPage('tabs', { t_items }) });
    dialog.t_show();
    dialog.t_hide();
    expect(requests.map(({ params }) => params)).toEqual([
      { settings: { admin: { one: widths(77), two: widths(50), list: { on: 1 } } } },
    ]);
    // `other` has no grid in the dialog, so it isn't sent, yet its stored value survives the save.
    // An id without settings gives null.
    expect(['two', 'other', 'never'].map(lib.t_getSettings)).toEqual([widths(50), widths(5), null]);
  });

  test('custom settings stay pending through a local save and a failed one, and go once', () => {
    lib.t_setSettings({}, 'app');
    const t_widget = new lib.T_Form('form');
    lib.t_addCustomSettings({ own: { a: 1, b: 1 } });
    lib.t_saveLocalSettings(t_widget);
    lib.t_saveSettings({ t_widget });
    lib.t_addCustomSettings({ own: { b: 2 } });
    // Status 0 is a failed save. Its custom settings become pending again beneath the newer ones:
    // `{ a: 1, b: 1 }` under `{ b: 2 }` gives `{ a: 1, b: 2 }`, which the second request carries.
    // After that one succeeds, the third save finds nothing to send.
    requests[0].answer(0);
    lib.t_saveSettings({ t_widget });
    requests[1].answer(200, { result: {} });
    lib.t_saveSettings({ t_widget });
    expect(requests.map(({ params }) => params.settings)).toEqual([
      { app: {}, own: { a: 1, b: 1 } },
      { app: {}, own: { a: 1, b: 2 } },
    ]);
    expect(boxText()).toBeUndefined();
  });
});

describe('the dialog cache', () => {
  const manager = lib.t_uiCacheManager;
  const viewport = () => lib.t_getViewport() ?? expect.unreachable();
  const DIALOG = '{ t_init: (name) => new dedov.lib.T_Dialog(name, { t_title: name }) }';

  /** The address of a definition is its code, and the file's name a comment behind it. */
  function show(t_sourceName: string, code = `spaces.${t_sourceName} = ${DIALOG}`) {
    const script = `const spaces = dedov.lib.t_uiCacheManager._t_uiNamespace; ${code} /`;
    lib.t_ui.t_showDialog({ t_sourceName, t_sourcePath: `data:text/javascript,${script}` });
  }

  test('builds a definition of the page at once, and once for each object name', () => {
    const t_applyParams = vi.fn();
    const t_init = vi.fn((name: string) => new lib.T_Dialog(name).t_addReferences({ t_applyParams }));
    manager.t_init({ t_uiNamespace: { editor: { t_init } } });
    lib.t_maskWidget(viewport());
    // The index serves as `t_params`, giving 0, 1 and 2. The second `a` reuses the widget, so
    // `t_init` runs twice but `t_applyParams` three times.
    for (const [t_params, t_objectName] of ['a', 'b', 'a'].entries()) {
      lib.t_ui.t_showDialog({ t_sourceName: 'editor', t_objectName, t_params, t_initParams: 'init' });
      expect(lib.t_getActiveDialog()?.t_id).toBe(t_objectName);
    }
    expect(t_init.mock.calls.flat()).toEqual(['a', 'init', 'b', 'init']);
    expect([t_applyParams.mock.calls.flat(), requests]).toEqual([[0, 1, 2], []]);
    expect(isMasked(viewport())).toBe(true); // that mask is somebody else's
  });

  test.each([
    ['fetched', false],
    ['run', true],
  ])('a newer dialog replaces one whose file is being %s', async (name, isAnswered) => {
    manager.t_init({ t_uiNamespace: {} });
    show(name);
    if (isAnswered) requests[0].answer(200);
    // The first dialog never opened, so the viewport is still in front and gets a second mask.
    // Both have to be lifted before it counts as unmasked.
    show(`${name}Newer`);
    expect(isMasked(viewport())).toBe(true);
    requests[1].answer(200);
    // Polled, because the script of an answered definition runs some time after the answer.
    await expect.poll(() => lib._t_windowManager._t_stack.map(({ t_id }) => t_id)).toEqual([`${name}Newer`]);
    expect([isMasked(viewport()), reports, boxText()]).toEqual([false, [], undefined]);
  });

  test.each([
    ['missing', 404, '', 'Internal error: loadContent missing failed! - 404 Status'],
    ['throws', 200, 'throw new RangeError("no")', 'Error in on-demand loaded dialog "throws". RangeError: no'],
    ['two', 200, 'spaces.a = spaces.b = {}', 'Here are 2 actually.'],
    ['named', 200, 'spaces.other = {}', 'the file name (it is other actually).'],
    ['fails', 200, 'spaces.fails = { t_init() { throw new Error("no") } }', 'Error: no [initialization of "fails"]'],
    ['empty', 200, 'spaces.empty = { t_init() {} }', 'no widget [initialization of "empty"]'],
  ])('the definition "%s" is reported, and leaves no mask', async (name, status, code, report) => {
    manager.t_init({ t_uiNamespace: {} });
    show(name, code);
    requests[0].answer(status);
    await expect.poll(() => [reports, isMasked(viewport())]).toEqual([[expect.stringContaining(report)], false]);
    // A failed definition leaves nothing in the cache, and the user sees no message box.
    expect([manager.t_get(name), boxText()]).toEqual([undefined, undefined]);
  });

  test('related files are fetched after ten seconds; a failure shows nothing and lifts no mask', () => {
    vi.useFakeTimers();
    const t_init = (name: string) => new lib.T_Dialog(name).t_addReferences({ t_relatedDialogs: ['near', 'far'] });
    manager.t_init({ t_uiNamespace: { first: { t_init }, second: { t_init } } });
    lib.t_ui.t_showDialog({ t_sourceName: 'first', t_sourcePath: 'elsewhere' });
    const dialog = lib.t_getActiveDialog() ?? expect.unreachable();
    lib.t_maskWidget(dialog);
    vi.advanceTimersByTime(9999);
    expect(requests).toEqual([]);
    vi.advanceTimersByTime(1);
    requests[0].answer(200);
    requests[1].answer(0);
    expect([isMasked(dialog), boxText()]).toEqual([true, undefined]);
    lib.t_ui.t_showDialog({ t_sourceName: 'second' });
    vi.advanceTimersByTime(10_000);
    // `near` is already there when the second dialog asks for it; `far` failed and is fetched
    // again.
    expect(requests.map(({ url }) => url)).toEqual(['near.js', 'far.js', 'far.js']);
  });
});

describe('the page', () => {
  test('Ctrl+F goes to the search field of what is in front', async () => {
    const searchField = () => ({ t_focus: vi.fn(), _t_higlight: vi.fn() });
    const screen = new lib.T_Form('screen').t_addReferences({ _t_searchField: searchField() });
    screen.t_show();
    await press('Open');
    await userEvent.keyboard('{Control>}f{/Control}');
    const { dialog } = openDialog();
    // The dialog in front has no search field yet, so this press must do nothing; above all it
    // must not reach the screen behind, whose field is expected to be called once.
    await userEvent.keyboard('{Control>}f{/Control}');
    const own = dialog.t_addReferences({ _t_searchField: searchField() })._t_searchField;
    await userEvent.keyboard('{Control>}f{/Control}');
    for (const called of [screen._t_searchField.t_focus, own.t_focus, own._t_higlight])
      expect(called).toHaveBeenCalledOnce();
  });

  test.each([
    ['<p></p>', false, false],
    ['<div class="selectable"><p></p></div>', true, false],
    ['<input>', true, true],
  ])('in %s the browser has its menu: %s, and Ctrl+A: %s', (markup, hasMenu, selectsAll) => {
    const holder = lib.t_autoCreateElement();
    onTestFinished(() => holder.remove());
    holder.innerHTML = markup;
    // `dispatchEvent` returns false once a listener has prevented the default, so true means the
    // browser keeps its own behaviour. This needs `cancelable` in the event.
    const send = (event: Event) => holder.querySelector('p, input')?.dispatchEvent(event);
    const init = { bubbles: true, cancelable: true };
    expect(send(new MouseEvent('contextmenu', { ...init, button: 2 }))).toBe(hasMenu);
    expect(send(new KeyboardEvent('keydown', { ...init, metaKey: true, keyCode: 65 }))).toBe(selectsAll);
  });

  test('a tooltip shows a text as text, and goes after ten seconds', () => {
    vi.useFakeTimers();
    // The text holds a quote, an ampersand and angle brackets, so it survives the attribute only
    // if `t_buildTooltip` encodes it.
    lib.t_alert('', `<span${lib.t_buildTooltip('a <b> & "c"')}>name</span>`);
    document.querySelector('.libraryBox [data-tooltip]')?.dispatchEvent(new Event('pointerover', { bubbles: true }));
    const tip = () => document.querySelector('[role=tooltip]:not([hidden])')?.textContent;
    vi.advanceTimersByTime(10_499);
    expect(tip()).toBe('a <b> & "c"');
    vi.advanceTimersByTime(1);
    expect(tip()).toBeUndefined();
  });

  test('Safari is offered a link to a blocked window', () => {
    // A null result is how the browser reports a blocked window.
    vi.spyOn(window, 'open').mockReturnValue(null);
    lib.t_openWindow('/a');
    expect(boxText()).toBeUndefined();
    lib.t_isSafari = true;
    onTestFinished(() => lib._t_setBrowserIdFlags());
    lib.t_openWindow('/a<b>?x="1"');
    const link = document.querySelector('.libraryBox a');
    // The address keeps its query, while the visible text ends before it. Without encoding, `<b>`
    // would become an element and vanish from the text.
    expect([link?.getAttribute('href'), link?.textContent]).toEqual(['/a<b>?x="1"', '/a<b>']);
  });
});
