import type { Component } from '../Component.ts';
import { Container, type ContainerConfig, type ContainerEvents } from '../Container.ts';
import { Menu, type MenuEntry } from '../floating/Menu.ts';
import { MenuItem } from '../floating/MenuItem.ts';
import { asSeen } from '../panel/focus.ts';
import { Button } from './Button.ts';
import { MoreButton } from './MoreButton.ts';
import { type Fitted, overflowing } from './overflow.ts';
import { Filler, Separator } from './Separator.ts';
import './Toolbar.css';

export interface ToolbarEvents extends ContainerEvents {}

export interface ToolbarConfig extends ContainerConfig {
  /** Buttons without room move into the bar's "More", or one that appears at its end; true by default. */
  hasOverflow?: boolean;
  /** The item ids of those that move first, the least important ahead; the others follow from the end. */
  overflowsFirst?: readonly string[];
  /** Further entries at the end of the menu that `createCtxMenu` makes. */
  ctxMenuItems?: readonly MenuEntry[];
}

/** A row of buttons. */
export class Toolbar extends Container {
  static override readonly alias: string = 'webmailtoolbar';
  static override readonly cls: string = 'webmailToolbar';
  static override readonly layout = 'row' as const;
  declare readonly events: ToolbarEvents;

  readonly ctxMenuItems: readonly MenuEntry[] | undefined;
  readonly #hasOverflow: boolean;
  readonly #overflowsFirst: readonly string[];
  /** Appears in a bar that has no such button of its own. */
  #more: MoreButton | undefined;
  #moved: readonly Button[] = [];
  readonly #filledMenus = new WeakSet<Menu>();

  constructor(config: ToolbarConfig = {}) {
    super(config);
    this.el.setAttribute('role', 'toolbar');
    this.ctxMenuItems = config.ctxMenuItems;
    this.#hasOverflow = config.hasOverflow ?? true;
    this.#overflowsFirst = config.overflowsFirst ?? [];
    this.el.addEventListener('keydown', (event) => this.#onArrow(event));
    // a press beside the buttons leaves the focus where it is
    this.el.addEventListener('mousedown', (event) => event.target === this.el && event.preventDefault());
    this.#watch();
  }

  /** The items by their item ids. */
  get buttons(): Readonly<Record<string, Component | undefined>> {
    return Object.fromEntries(this.items.flatMap((item) => (item.itemId ? [[item.itemId, item]] : [])));
  }

  /** Left and right move the focus from button to button, as in any toolbar. */
  #onArrow(event: KeyboardEvent): void {
    const way = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : 0;
    const from = event.target instanceof Element ? event.target.closest('button, a') : null;
    if (!way || !from) return;
    const all = [...this.el.querySelectorAll<HTMLElement>('button, a')].filter((one) => one.checkVisibility(SEEN));
    all.sort(asSeen); // a bar may show its first button for Tab at its end
    all[(all.indexOf(from as HTMLElement) + way + all.length) % all.length]?.focus();
    event.preventDefault();
  }

  /** Arranges the items whenever the bar's width, the size of controls or anything in the bar has changed, in the same frame. */
  #watch(): void {
    // as wide as the bar and as high as a control: the bar's own height may change with the arranging
    const ruler = document.createElement('div');
    ruler.className = 'ruler';
    this.el.prepend(ruler);
    const width = new ResizeObserver(() => {
      this.#arrange();
      content.takeRecords(); // of what the arranging itself has changed
    });
    const content = new MutationObserver(() => {
      // an element that is observed anew is reported once layout is done, which is when widths can be read
      width.unobserve(ruler);
      width.observe(ruler);
    });
    width.observe(ruler);
    content.observe(this.el, {
      attributeFilter: ['hidden', 'class'],
      characterData: true,
      childList: true,
      subtree: true,
    });
    this.own(() => {
      width.disconnect();
      content.disconnect();
    });
  }

  #arrange(): void {
    const seen = this.items.filter((item) => !item.hidden);
    markNeighbours(seen);
    if (!this.#hasOverflow || this.el.clientWidth === 0) return;
    const style = getComputedStyle(this.el);
    const gap = Number.parseFloat(style.columnGap) || 0;
    const room = this.el.clientWidth - Number.parseFloat(style.paddingLeft) - Number.parseFloat(style.paddingRight);
    const own = seen.find((item) => item instanceof MoreButton);
    const fitted = seen.map((item) => roomFor(item, gap));
    const named = this.#overflowsFirst.map((id) => seen.findIndex((item) => item.itemId === id)).filter((n) => n >= 0);
    // what Enter would do goes last
    const others = [...seen.keys()].reverse().filter((n) => !buttonOf(seen[n])?.isDefault);
    const moreWidth = own ? 0 : (this.#more?.el.offsetWidth || 40) + gap;
    const moved = overflowing(fitted, room + gap, moreWidth, [...named, ...others]);
    this.#moved = seen.flatMap((item, n) => (moved.has(n) && buttonOf(item)) || []);
    let isFollowed = false;
    for (const [n, item] of [...seen.entries()].reverse()) {
      if (item instanceof Separator && !isFollowed) moved.add(n);
      else if (!moved.has(n) && !(item instanceof Filler)) isFollowed = !(item instanceof Separator);
      item.el.classList.toggle('overflowed', moved.has(n));
    }
    if (own) this.#fillMenuOf(own);
    if (moved.size > 0 && !own) this.#showMore();
    else if (this.#more) this.#more.el.hidden = true;
  }

  #showMore(): void {
    if (!this.#more) {
      this.#more = this.own(new MoreButton({ cls: 'overflowButton' }));
      this.#fillMenuOf(this.#more);
      this.el.append(this.#more.el);
    }
    this.#more.el.hidden = false;
    this.#more.wake();
  }

  /** While the menu is open, it begins with the buttons that have no room. */
  #fillMenuOf(more: MoreButton): void {
    const { menu } = more;
    if (!(menu instanceof Menu) || this.#filledMenus.has(menu)) return;
    this.#filledMenus.add(menu);
    let entries: Component[] = [];
    const empty = () => {
      for (const entry of entries.splice(0)) menu.remove(entry);
    };
    menu.on('beforeshow', () => {
      empty();
      entries = this.#moved.flatMap((button) => [
        this.#entryFor(button, more),
        ...(button.isSplit ? [this.#entryFor(button, more, `${button.overflowText}…`)] : []),
      ]);
      if (entries.length > 0 && menu.items.length > 0) entries.push(new Separator());
      for (const [n, entry] of entries.entries()) menu.add(entry, n);
    });
    menu.on('hide', empty);
  }

  /** The menu entry of a button that has no room. A choice is passed on to the button or, with a text, to its menu. */
  #entryFor(button: Button, more: MoreButton, menuText?: string): MenuItem {
    const { disabled, enableToggle, iconCls, isSplit, menu, overflowText, pressed } = button;
    const checked = enableToggle ? pressed : undefined;
    const run = (_: MenuItem, event: Event | undefined) => {
      // the button itself is hidden, so its menu opens beside "More"
      if (menu && (menuText || !isSplit)) menu.toggleBy(more);
      else button.click(event);
    };
    return new MenuItem({ text: menuText ?? overflowText, iconCls, disabled, checked, run });
  }
}

const SEEN = { visibilityProperty: true };

function roomFor(item: Component, gap: number): Fitted {
  const { flexGrow, marginLeft, marginRight, minWidth } = getComputedStyle(item.el);
  const margins = (Number.parseFloat(marginLeft) || 0) + (Number.parseFloat(marginRight) || 0);
  const width = Number(flexGrow) > 0 ? Number.parseFloat(minWidth) || 0 : item.el.offsetWidth;
  const button = buttonOf(item);
  // the way out stays in sight
  const canMove =
    button !== undefined && !button.isCancel && !(button instanceof MoreButton) && !(Number(flexGrow) > 0);
  return { width: width + margins + gap, canMove };
}

/** The item itself, or the one button that it consists of, as of a chooser of files. */
function buttonOf(item: Component): Button | undefined {
  if (item instanceof Button) return item;
  return 'button' in item && item.button instanceof Button ? item.button : undefined;
}

const MARKS = ['separator', 'spacer', 'btnFirstVisible', 'btnLastVisible'];

/** Marks text buttons that are side by side, for the lines and gaps between them. */
function markNeighbours(seen: readonly Component[]): void {
  const [first] = seen;
  if (!first || (first instanceof Button && first.iconCls)) return;
  const isText = (item?: Component) => item instanceof Button && !item.iconCls;
  const isDefault = (item?: Component) => item instanceof Button && item.isDefault;
  for (const [n, item] of seen.entries()) {
    const next = seen[n + 1];
    const isPlain = isText(item) && !isDefault(item);
    const isSpacer = next && ((isText(item) && isDefault(next)) || (isDefault(item) && isText(next)));
    const marks = [
      isSpacer ? 'spacer' : isPlain && isText(next) && 'separator',
      n === 0 && isPlain && 'btnFirstVisible',
      !next && isPlain && 'btnLastVisible',
    ];
    for (const mark of MARKS) item.el.classList.toggle(mark, marks.includes(mark));
  }
}

declare global {
  interface ComponentAliases {
    webmailtoolbar: Toolbar;
  }
}
