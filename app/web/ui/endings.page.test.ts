/*
 * Checks that a widget, once destroyed, leaves no more behind on the page than it did the time
 * before. A table of factories supplies the widgets; each is built, put through `use`, redrawn and
 * destroyed, first once and then ten times more. Meanwhile `watchPage` replaces browser functions
 * with spies that keep tallies, and the tally after the first round must equal the one after the
 * last. A second test loads the modules below this folder and compares the exported widget classes
 * with the table, so that a new one can't be forgotten. The lists, the tree and one toolbar are
 * made once and shared by all rounds.
 */
import { expect, test } from 'vitest';
import { Button } from './buttons/Button.ts';
import { LinkButton } from './buttons/LinkButton.ts';
import { MenuButton } from './buttons/MenuButton.ts';
import { ModuleEditorToolbar } from './buttons/ModuleEditorToolbar.ts';
import { CollapseFolderButton, ModuleToolbar, PreviewToolbar } from './buttons/ModuleToolbar.ts';
import { MoreButton } from './buttons/MoreButton.ts';
import { SaveCancelToolbar } from './buttons/SaveCancelToolbar.ts';
import { Filler, Separator } from './buttons/Separator.ts';
import { Toolbar } from './buttons/Toolbar.ts';
import { ToolbarStateCtxMenu } from './buttons/ToolbarStateCtxMenu.ts';
import { Component } from './Component.ts';
import { Container } from './Container.ts';
import { DateField } from './dates/DateField.ts';
import { DatePicker } from './dates/DatePicker.ts';
import { DateTime } from './dates/DateTime.ts';
import { DayRange } from './dates/DayRange.ts';
import { MonthPicker } from './dates/MonthPicker.ts';
import { TimeField } from './dates/TimeField.ts';
import { BaseField } from './fields/BaseField.ts';
import { Checkbox } from './fields/Checkbox.ts';
import { CheckboxGroup } from './fields/CheckboxGroup.ts';
import { ComboBox } from './fields/ComboBox.ts';
import { DimmedGroup } from './fields/DimmedGroup.ts';
import { DisplayField, IconDisplayField } from './fields/DisplayField.ts';
import { Editor } from './fields/Editor.ts';
import { ErrorField } from './fields/ErrorField.ts';
import { ExpandDisplayField } from './fields/ExpandDisplayField.ts';
import { FileChooser } from './fields/FileChooser.ts';
import { InlineEditor } from './fields/InlineEditor.ts';
import { NumberField } from './fields/NumberField.ts';
import { PickerField } from './fields/PickerField.ts';
import { ProgressBar } from './fields/ProgressBar.ts';
import { QuickSearchComboBox } from './fields/QuickSearchComboBox.ts';
import { RadioButtonGroup } from './fields/RadioButtonGroup.ts';
import { RadioGroup } from './fields/RadioGroup.ts';
import { RichTextField } from './fields/richText/RichTextField.ts';
import { SearchField } from './fields/SearchField.ts';
import { TextArea } from './fields/TextArea.ts';
import { TextField } from './fields/TextField.ts';
import { ToolbarComboBox } from './fields/ToolbarComboBox.ts';
import { EditorDialog } from './floating/EditorDialog.ts';
import { Floating } from './floating/Floating.ts';
import { FloatingPanel } from './floating/FloatingPanel.ts';
import { Menu } from './floating/Menu.ts';
import { MenuBar } from './floating/MenuBar.ts';
import { MenuItem } from './floating/MenuItem.ts';
import { MessageBox } from './floating/MessageBox.ts';
import { Tip, tips } from './floating/Tip.ts';
import { Tooltip } from './floating/Tooltip.ts';
import { Window } from './floating/Window.ts';
import { AbstractItemList } from './lists/AbstractItemList.ts';
import { Grid } from './lists/Grid.ts';
import { GridHeader } from './lists/GridHeader.ts';
import { MemoryList } from './lists/ListData.ts';
import { Pager } from './lists/Pager.ts';
import { RowView } from './lists/RowView.ts';
import { SingleView } from './lists/SingleView.ts';
import { EditorPanel } from './panel/EditorPanel.ts';
import { Panel } from './panel/Panel.ts';
import { PanelHeader } from './panel/PanelHeader.ts';
import { redraw } from './redraw.ts';
import { Tabs } from './tabs/Tabs.ts';
import { type ListedNode, TreeList } from './tree/TreeList.ts';
import { TreeView } from './tree/TreeView.ts';

const choices = [{ value: 'a', text: 'A' }];
/**
 * `as const` keeps '-' a literal type; without it the array's element type would widen to any
 * string. The first entry has a menu of its own, which the click in `use` relies on to reach a
 * nested menu.
 */
const entries = [{ text: 'a', menu: [{ text: 'b' }] }, '-' as const, { text: 'c', checked: true }];
// these outlive the lists that show them
const people = new MemoryList([{ id: 'a' }, { id: 'b' }]);
interface Folder extends ListedNode<Folder> {}
const folders = new TreeList<Folder>({
  id: '',
  childNodes: [{ id: 'a', childNodes: [], expanded: false }],
  expanded: true,
});
/**
 * A function and not an array, so that each call gives new components: the same container is built
 * again in every round, and must not be handed items that went down with an earlier one.
 */
const buttons = () => [new Button({ text: 'a', isResponsive: true }), new MoreButton({ menu: entries })];
/**
 * Made at load and never destroyed, since it only serves as the container that a context menu in
 * the table asks for. It exists before any spy is set, so what its construction registers isn't in
 * the tallies.
 */
const toolbar = new Toolbar({ items: buttons() });

/**
 * Factories, because one widget is needed per round. With all tests run, each is called 13 times:
 * once for the test's title, 11 times in rounds and once in the last test. An exported subclass of
 * Component needs an entry here, or the last test fails.
 */
const WIDGETS: (() => Component)[] = [
  () => new Component(),
  () => new Container({ autoFocus: true, handleKeys: true, items: buttons() }),
  () => new Panel({ title: 'a', scrolls: true, resizable: { edge: 'east', min: 10 }, buttons: buttons() }),
  () => new PanelHeader(),
  () => new EditorPanel({ toolbar: new ModuleEditorToolbar(), form: new TextField() }),
  () => new Button({ isResponsive: true, menu: new Menu({ items: entries }) }),
  () => new LinkButton(),
  () => new MoreButton({ menu: entries }),
  () => new MenuButton({ menu: new Menu({ items: entries }) }),
  () => new CollapseFolderButton(),
  () => new Separator(),
  () => new Filler(),
  () => new Toolbar({ width: 20, items: buttons() }),
  () => new ModuleToolbar({ items: buttons() }),
  () => new PreviewToolbar(),
  () => new ModuleEditorToolbar(),
  () => new SaveCancelToolbar(),
  () => new Floating({ title: 'a' }),
  () => new Window({ closable: true, resizable: true, title: 'a' }),
  () => new EditorDialog({ form: new TextField() }),
  () => new MessageBox(),
  () => new FloatingPanel({ items: [new TextField()] }),
  () => new Menu({ items: entries }),
  () => new MenuBar({ menus: [{ text: 'a', items: entries }] }),
  () => new MenuItem({ text: 'a' }),
  () => new Tip(),
  () => new Tooltip(),
  () => new TextField({ label: 'a', allowBlank: false, selectOnFocus: true }),
  () => new TextArea({ autoHeight: true }),
  () => new NumberField(),
  () => new Checkbox(),
  () => new RadioGroup({ value: 'a', options: choices }),
  () => new RadioButtonGroup({ value: 'a', options: choices }),
  () => new ComboBox({ value: 'a', choices }),
  () => new ToolbarComboBox({ value: 'a', choices }),
  () => new QuickSearchComboBox(),
  () => new DisplayField(),
  () => new IconDisplayField(),
  () => new ExpandDisplayField({ value: 'a\nb\nc\nd' }),
  () => new ErrorField(),
  () => new FileChooser(),
  () => new ProgressBar(),
  () => new Editor(),
  () => new InlineEditor(),
  () => new RowView({ store: people, isVirtual: true, height: 100, row: ({ id }) => id }),
  () => new TreeView({ store: folders }),
  () => new SingleView({ store: people }),
  () => new AbstractItemList({ view: new RowView({ store: people }) }),
  () => new Grid({ rows: { store: people }, columns: [{ dataIndex: 'id', text: 'a' }] }),
  () => new GridHeader(() => [], { show() {}, move() {}, resized() {} }),
  () => new Pager(),
  () => new ToolbarStateCtxMenu({ container: toolbar }),
  () => new DatePicker(),
  () => new MonthPicker({ range: new DayRange(), value: new Date(2026, 2, 4) }),
  () => new DateField(),
  () => new TimeField(),
  () => new DateTime(),
  () => new CheckboxGroup({ options: choices }),
  () => new DimmedGroup({ items: buttons() }),
  () => new SearchField(),
  () => new RichTextField(),
  () => new Tabs({ tabs: [{ title: 'a', content: new TextField() }] }),
];

/** Brings a widget into the middle of its use. */
function use(widget: Component): void {
  // The narrower classes are asked first: whatever reaches the Floating branch gets a plain
  // `show()`, without the options or the element to show it by.
  if (widget instanceof MessageBox) widget.show({ title: 'a', wait: true, validityDuration: 9 });
  else if (widget instanceof FloatingPanel) widget.showBy(document.body);
  else if (widget instanceof Floating) widget.show();
  else widget.mount(document.body);
  // Unlike the chain above, what follows is a row of separate checks: these four calls are made on
  // every widget, and one that is an instance of several classes below gets the extra step of
  // each.
  tips(widget);
  widget.watchSize();
  widget.focus();
  widget.requestUpdate();
  if (widget instanceof Container) widget.mask('a');
  if (widget instanceof BaseField) widget.markInvalid('a');
  if (widget instanceof PickerField) widget.expand();
  if (widget instanceof Editor) widget.startEdit(document.body, 'a');
  if (widget instanceof Menu) widget.items[0]?.el.click();
  if (widget instanceof RowView) widget.selection.select(0);
  // Done for every widget, though only some are built over `people`. The record isn't altered,
  // only reported as changed. As the list is shared, a view from an earlier round that still
  // listened to it would be called again here.
  people.changed(people.getRange()[0], 'id');
  if (widget instanceof Tooltip) widget.t_setContent(new MouseEvent('mousemove'), { t_target: document.body });
  // It bubbles, so listeners on the widget's ancestors, up to the document, hear it too.
  widget.el.dispatchEvent(new PointerEvent('pointerover', { bubbles: true }));
  // This event doesn't bubble: it reaches listeners on `contentEl` itself, and above it only
  // capturing ones.
  if (widget.contentEl.scrollTop === 0) widget.contentEl.dispatchEvent(new Event('scroll'));
}

/** Counts what can outlive a widget: elements, listeners on what is always there, timers and observed elements. */
function watchPage(): { left(): Record<string, number>; end(): void } {
  // Kept as triples, because a removal has to be matched by target, name and function together.
  const listeners: [target: EventTarget, name: string, run: unknown][] = [];
  const timers = new Set<number>();
  // Targets by observer. A set, since observing the same element twice with one observer is still
  // one observation.
  const observed = new Map<object, Set<Element | Node>>();
  const undo: (() => void)[] = [];
  /** Lets a function of the browser tell of its calls. */
  const spy = <T extends object, K extends keyof T>(
    on: T,
    name: K,
    heard: (self: unknown, args: unknown[], result: unknown) => void,
  ) => {
    // Read before the replacement, both to be called by the spy and to be assigned again by `end`.
    const native = on[name];
    undo.push(() => Object.assign(on, { [name]: native }));
    Object.assign(on, {
      [name](this: unknown, ...args: unknown[]) {
        // The native function runs first, so a call that throws is not counted, and its result is
        // there for `heard`, which needs the handles of timers.
        const result = Reflect.apply(native as (...args: unknown[]) => unknown, this, args);
        // A bare call such as `setTimeout(run)` has no `this` in module code; the browser then
        // takes the window, and so does the tally.
        heard(this ?? window, args, result);
        return result;
      },
    });
  };
  // Listeners on ordinary elements aren't counted, as they go when their element does. Those on
  // the body, the document, the window and other targets that are no elements would stay.
  const isAlwaysThere = (target: unknown) => !(target instanceof Element) || target === document.body;
  // the window may have these two of its own
  for (const owner of [EventTarget.prototype, window]) {
    // If the window has no function of its own, the one read from it is the spy just set on the
    // prototype. A listener on the window is then counted twice, but its removal is heard twice as
    // well, so 2 goes back to 0.
    spy(owner, 'addEventListener', (self, [name, run]) => {
      if (isAlwaysThere(self)) listeners.push([self as EventTarget, String(name), run]);
    });
    spy(owner, 'removeEventListener', (self, [name, run]) => {
      // Only a removal with the very same function is a match; one that was never counted gives -1
      // and changes nothing.
      const place = listeners.findIndex((one) => one[0] === self && one[1] === name && one[2] === run);
      if (place >= 0) listeners.splice(place, 1);
    });
  }
  for (const name of ['setTimeout', 'setInterval', 'requestAnimationFrame'] as const) {
    // A handle leaves the set only by being cancelled, not by firing. That suffices here: the test
    // never yields, so no timer can fire between the two counts.
    spy(window, name, (_, __, handle) => timers.add(handle as number));
  }
  for (const name of ['clearTimeout', 'clearInterval', 'cancelAnimationFrame'] as const) {
    spy(window, name, (_, [handle]) => timers.delete(handle as number));
  }
  for (const { prototype } of [ResizeObserver, MutationObserver]) {
    spy(prototype, 'observe', (self, [target]) => {
      observed.set(self as object, (observed.get(self as object) ?? new Set()).add(target as Element));
    });
    spy(prototype, 'disconnect', (self) => observed.delete(self as object));
  }
  // Apart from the loop, because a MutationObserver has no `unobserve`.
  spy(ResizeObserver.prototype, 'unobserve', (self, [target]) =>
    observed.get(self as object)?.delete(target as Element),
  );
  return {
    // Counted anew at each call. Elements are those of the whole document, so one that a widget
    // has put outside itself counts too. For `observed`, an observer with two targets and another
    // with one make 3.
    left: () => ({
      elements: document.querySelectorAll('*').length,
      listeners: listeners.length,
      timers: timers.size,
      observed: [...observed.values()].reduce((sum, targets) => sum + targets.size, 0),
    }),
    end: () => undo.reverse().forEach((one) => void one()),
  };
}

// The factory is run here just to read the class name for the title; that widget is neither used
// nor destroyed, and is made before the spies are set.
test.each(WIDGETS.map((make) => [make().constructor.name, make] as const))('%s leaves nothing behind', (_, make) => {
  const round = () => {
    const widget = make();
    use(widget);
    redraw();
    widget.destroy();
  };
  // Set before the first round, so that a shared listener added then and removed later is known to
  // the tally.
  const page = watchPage();
  round(); // what all share is made once
  const before = page.left();
  // Ten rounds make a small remainder plain: one timer left per round gives 1 before and 11 after.
  for (let n = 0; n < 10; n++) round();
  const after = page.left();
  // Before the assertion, since a failing `expect` throws and would skip it, leaving the spies for
  // the next widget's test.
  page.end();
  expect(after).toEqual(before);
});

test('the table above holds every widget', () => {
  const files = import.meta.glob<Record<string, unknown>>(['./**/*.ts', '!./**/*.test.ts', '!./icons/draw.ts'], {
    eager: true,
  });
  // Component itself drops out, as its prototype is no instance of Component; so do plain
  // functions, and arrow functions, which have no prototype.
  const widgets = Object.values(files)
    .flatMap((file) => Object.values(file))
    .filter((thing): thing is typeof Component => typeof thing === 'function' && thing.prototype instanceof Component);
  // Classes that may be missing from the table. A name belongs here only if the class isn't meant
  // to be tested by itself.
  const unfinished = ['BaseField', 'EntryField', 'PickerField', 'ListField'];
  const tested = WIDGETS.map((make) => make().constructor.name);
  // Compared by class name. Expecting an empty list, not a boolean, makes a failure name the
  // widgets that are missing.
  expect(widgets.map(({ name }) => name).filter((name) => ![...tested, ...unfinished].includes(name))).toEqual([]);
});
