/*
 * Draws the bar in one of two forms, according to the screen last given to setScreen(). A list has
 * the menu button and, if its screen brings a month, the month button; a titled screen has a way
 * back, a title and perhaps an action. The buttons are made once and shared by all screens, so
 * those that depend on the screen look it up at the moment of the press.
 */
import { Button } from '../../../../ui/buttons/Button.ts';
import { Component } from '../../../../ui/Component.ts';
import { child, html, nothing } from '../../../../ui/render.ts';
import { tr } from '../../../locale/translate.ts';
import { MonthPanel } from './MonthPanel.ts';
import type { Screen, TitleButton, TitledScreen } from './narrow.ts';

/** What the bar of a narrow window has beside the logo, or in place of it. */
export class TitleRow extends Component {
  static override readonly alias: string = 'titlerow';
  static override readonly cls: string = 'mobileNavbar';

  readonly #back = this.own(new Button({ cls: 'mobileNavbarBack', isFlat: true, run: () => this.#titled?.back.run() }));
  readonly #action = this.own(
    new Button({ cls: 'mobileNavbarAction', isDefault: true, run: () => this.#titled?.action?.run() }),
  );
  readonly #month = this.own(
    new Button({
      itemId: 'mobileNavbarMinical',
      cls: 'mobileNavbarMinical',
      iconCls: 'calIcon',
      isFlat: true,
      run: () => this.#toggleMonth(),
    }),
  );
  readonly #menuButton: Button;
  #monthPanel: MonthPanel | undefined;
  #moduleId = '';
  #screen: Screen | undefined;

  constructor(openMenu: () => void) {
    super({ itemId: 'mobileNavbar', hidden: true });
    this.#menuButton = this.own(
      new Button({
        itemId: 'openMobileMenuBtn',
        cls: 'openMobileMenuBtn',
        iconCls: 'openMobileMenuIcon',
        tooltip: tr('Menu', 'common'),
        isFlat: true,
        run: openMenu,
      }),
    );
  }

  /** Without a screen the window is wide. */
  setScreen(moduleId: string, screen: Screen | undefined): void {
    // The panel belongs to the month button of one module's list and goes with it. A new drawing
    // of the same list leaves it open.
    if (moduleId !== this.#moduleId || screen?.kind !== 'list') this.#monthPanel?.hide();
    this.#moduleId = moduleId;
    this.#screen = screen;
    if (screen?.kind === 'list') this.#month.setText(screen.month?.text ?? '');
    if (screen?.kind === 'titled') {
      // Renamed before the update, so that the bar never shows the new title beside the former
      // button texts.
      name(this.#back, screen.back);
      if (screen.action) name(this.#action, screen.action);
    }
    this.setVisible(screen !== undefined);
    this.update();
  }

  markMenu(hasNews: boolean): void {
    this.#menuButton.el.classList.toggle('hasNews', hasNews);
  }

  protected override template() {
    const screen = this.#screen;
    if (screen?.kind === 'list') return html`${screen.month ? child(this.#month) : nothing}${child(this.#menuButton)}`;
    // On an item screen both are undefined. The bar as a whole is hidden then, by the layout.
    const { action, title } = this.#titled ?? {};
    return html`${child(this.#back)}<span class="mobileNavbarTitle ellipsis" dir="auto">${title}</span
      >${action ? child(this.#action) : nothing}`;
  }

  get #titled(): TitledScreen | undefined {
    return this.#screen?.kind === 'titled' ? this.#screen : undefined;
  }

  #toggleMonth(): void {
    const month = this.#screen?.kind === 'list' ? this.#screen.month : undefined;
    if (!month) return;
    // Made at the first press and then kept; setScreen() only hides it.
    this.#monthPanel ??= this.own(new MonthPanel(month.createPanel));
    this.#monthPanel.toggleBy(this.#month);
  }
}

/**
 * The same button serves different screens, so its id changes along with its text.
 */
function name(button: Button, { itemId, text }: TitleButton): void {
  button.itemId = itemId;
  button.setText(text);
}
