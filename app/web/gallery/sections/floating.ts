/*
 * Shows panels, toolbars and menu bars in place, and buttons that open what floats: menus,
 * dialogs, popovers and message boxes. Small factory functions build a new instance for every
 * opening, while the menu entries, the form markup and the messages are shared data. `opens`
 * offers the floating parts by name, so they can be brought up without a click on the page.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { LinkButton } from '../../ui/buttons/LinkButton.ts';
import { MenuButton } from '../../ui/buttons/MenuButton.ts';
import { ModuleEditorToolbar } from '../../ui/buttons/ModuleEditorToolbar.ts';
import { MoreButton } from '../../ui/buttons/MoreButton.ts';
import { Filler, Separator } from '../../ui/buttons/Separator.ts';
import { Toolbar } from '../../ui/buttons/Toolbar.ts';
import { Component } from '../../ui/Component.ts';
import { FloatingPanel } from '../../ui/floating/FloatingPanel.ts';
import { Menu, type MenuEntry } from '../../ui/floating/Menu.ts';
import { MenuBar } from '../../ui/floating/MenuBar.ts';
import { type Message, MessageBox } from '../../ui/floating/MessageBox.ts';
import { tipAt } from '../../ui/floating/Tip.ts';
import { Tooltip } from '../../ui/floating/Tooltip.ts';
import { Window } from '../../ui/floating/Window.ts';
import { Panel } from '../../ui/panel/Panel.ts';
import { child, html, type Markup } from '../../ui/render.ts';

export const title = 'Panels, bars and what floats';
export const order = 60;

/** Any markup as a component. */
class Sample extends Component {
  /**
   * Set after `super()` has returned, so `template` must not run during the constructor of
   * `Component`: reading a private field that doesn't exist yet throws.
   */
  readonly #markup: Markup;

  constructor(markup: Markup) {
    super();
    this.#markup = markup;
  }
  protected override template() {
    return this.#markup;
  }
}

/**
 * The two entries of the group 'sort' belong together as one choice, and '-' divides the parts.
 * 'Move to' nests menus three levels deep and has to stay the last but one, because `opens.menu`
 * finds it by that position.
 */
const MENU: MenuEntry[] = [
  { text: 'Reply', iconCls: 'reply' },
  { text: 'Forward as attachment', iconCls: 'forward' },
  { text: 'Print', iconCls: 'print', disabled: true },
  '-',
  { text: 'Sort by', isHeading: true },
  { text: 'Date', checked: true, group: 'sort' },
  { text: 'Přílohy a velikost zprávy', checked: false, group: 'sort' },
  '-',
  { text: 'Move to', iconCls: 'move', menu: [{ text: 'Archive' }, { text: 'Projects', menu: [{ text: 'North' }] }] },
  { text: 'Help', href: '#help' },
];

/**
 * One piece of markup for the dialog and the popover; each wraps it in a `Sample` of its own.
 */
const FORM = html`<div style="display: grid; gap: 12px; padding: 4px 0 8px">
  <input class="textbox" placeholder="Name" /><textarea class="textbox" placeholder="Description"></textarea>
</div>`;

/**
 * Used with two widths but the same items, so the narrow bar shows what happens when they don't
 * fit. The menus are built anew for each bar, though their entries come from the same `MENU`.
 */
const bar = (width: string) =>
  new Toolbar({
    width,
    items: [
      new Button({ text: 'Reply', iconCls: 'reply', isFlat: true, split: true, menu: new Menu({ items: MENU }) }),
      new Button({ text: 'Reply all', iconCls: 'replyAll', isFlat: true }),
      new Button({ text: 'Forward', iconCls: 'forward', isFlat: true }),
      new Separator(),
      new Button({ text: 'Move', iconCls: 'move', isFlat: true, menu: new Menu({ items: MENU }) }),
      new Button({ iconCls: 'delete', tooltip: 'Delete', isFlat: true }),
      new Filler(),
      new MenuButton({ text: 'Week', isFlat: true, menu: new Menu({ items: ['Day', 'Week', 'Month'].map(entry) }) }),
      new MoreButton({ menu: MENU }),
    ],
  });

/**
 * Uses the text as id and value too, so the texts within one menu have to differ: 'Week' gives `{
 * text: 'Week', itemId: 'Week', value: 'Week' }`.
 */
function entry(text: string): MenuEntry {
  return { text, itemId: text, value: text };
}

/**
 * The buttons are made first because the window takes them in its configuration, and their
 * listeners come last because they need the window. Both buttons just close it; no folder is made.
 */
const dialog = () => {
  const cancel = new Button({ text: 'Cancel', isCancel: true });
  const create = new Button({ text: 'Create', isDefault: true });
  const made = new Window({
    title: 'New folder',
    closable: true,
    resizable: true,
    width: 420,
    items: [new Sample(FORM)],
    buttons: [cancel, create],
  });
  for (const button of [cancel, create]) button.on('click', () => made.close());
  return made;
};

const popover = () =>
  new FloatingPanel({ width: 260, items: [new Sample(html`<div style="padding: 16px">${FORM}</div>`)] });

/**
 * The key labels the opening button and, in lower case, names the entry in `opens`: 'Question'
 * becomes `question`. These entries are spread last there, so a key such as 'Menu' would replace
 * the menu's own entry.
 */
const BOXES: Record<string, Message> = {
  Question: { title: 'Discard changes?', msg: 'If you leave now, your changes will be lost.', buttons: 'YESNO' },
  Error: {
    title: 'Server error',
    msg: 'The folder could not be renamed.\nTry another name.',
    cls: 'error',
    buttons: 'OK',
  },
  Entry: { title: 'Rename', msg: 'The new name of the folder', prompt: true, buttons: 'OKCANCEL' },
  Progress: { title: 'Uploading', msg: 'plan.pdf', progress: true, progressText: '3 of 7 MB', buttons: 'CANCEL' },
};

/**
 * Hands the button to the callback, so that a popover can be placed next to what opened it.
 */
const opener = (text: string, open: (button: Button) => void) => {
  const button = new Button({ text });
  button.on('click', () => open(button));
  return child(button);
};

export const opens: Record<string, () => void> = {
  menu: () => {
    const menu = new Menu({ items: MENU });
    menu.showAt([300, 200]);
    // Counts from the end, where 'Help' is last and 'Move to' comes before it; the click opens its
    // submenu and needs the menu to be shown first.
    menu.items.at(-2)?.el.click();
  },
  popover: () => {
    // A rectangle takes the place of a button: this one spans 300 to 420 across and 400 to 440
    // down. The second popover adds an alignment, so both placements can be seen together.
    popover().showByRect(new DOMRect(300, 400, 120, 40));
    popover().showByRect(new DOMRect(700, 400, 120, 40), 'l-r');
  },
  dialog: () => dialog().show(),
  // Shows two kinds of tip: one set at a point with plain text, the other tied to an element, here
  // the first panel header or else the body.
  tip: () => {
    tipAt([300, 300], 'Ann Lee\nann.lee@example.org, and some more of the people who have got this message');
    const tooltip = new Tooltip();
    const target = document.querySelector('.panelHeader') ?? document.body;
    const times = 'Thursday, 10:15 to 11:00\nRoom 5';
    tooltip.t_setContent(undefined, { t_target: target, t_title: 'Weekly planning', t_html: times });
    // Acts as the pointer coming in. The content has to be tied to the target before, and the
    // event goes to the target itself because it doesn't bubble.
    target.dispatchEvent(new PointerEvent('pointerenter'));
  },
  ...Object.fromEntries(
    Object.entries(BOXES).map(([name, message]) => [name.toLowerCase(), () => new MessageBox().show(message)]),
  ),
};

export const show = () => {
  // Twelve lines in a height of 260 give the panel something to scroll. Its width starts at 320
  // and can be dragged between 230 and 500.
  const panel = new Panel({
    title: 'A panel with a rather long title that has no room to be shown in full',
    iconCls: 'folder',
    height: 260,
    width: 320,
    maxWidth: '100%',
    scrolls: true,
    resizable: { edge: 'east', min: 230, max: 500, label: 'Width of the panel' },
    tools: [new Button({ iconCls: 'gearsIcon', tooltip: 'Settings', isFlat: true })],
    items: Array.from({ length: 12 }, (_, n) => new Sample(html`<p style="padding: 4px 16px">Line ${n + 1}</p>`)),
    buttons: [new Button({ text: 'Cancel', isCancel: true }), new Button({ text: 'Save', isDefault: true })],
  });
  const [busy, blocked] = [
    new Panel({ title: 'Busy', width: 220, height: 160 }),
    new Panel({ width: 160, height: 160 }),
  ];
  // One mask carries a text and the next one none; both are set before the panels are placed in
  // the markup.
  busy.mask('Loading messages…');
  blocked.mask();
  return html`
    <div class="gallery-panel stacked">
      ${child(new MenuBar({ menus: ['File', 'Edit'].map((text) => ({ text, items: [{ text: 'New', shortcut: 'Ctrl+N' }, ...MENU] })) }))}
      ${child(bar('100%'))}${child(bar('min(360px, 100%)'))}${child(new ModuleEditorToolbar())}
      <p>Text with a ${child(new LinkButton({ text: 'link that acts' }))} in it.</p>
    </div>
    <div class="gallery-panel" style="align-items: flex-start">${child(panel)}${child(busy)}${child(blocked)}</div>
    <div class="gallery-panel">
      ${opener('Dialog', () => dialog().show())}
      ${opener('Popover', (button) => popover().showBy(button))}
      ${child(new Button({ text: 'Menu', menu: new Menu({ items: MENU }) }))}
      ${Object.entries(BOXES).map(([name, message]) => opener(name, () => new MessageBox().show(message)))}
    </div>`;
};
