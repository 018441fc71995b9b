/*
 * Puts the form into a window with a toolbar and turns the rights of the user into visible
 * buttons, a title and a short or a full form. One window serves many events: it is hidden on
 * closing, so `reset` has to bring it back to a known state for each event, while `applyRights`
 * can run again later for the same one. The short form exists only in the newer look, and the
 * switch between the forms shows only there.
 */
import './EditorView.css';
import { Button } from '../../../../ui/buttons/Button.ts';
import { SaveCancelToolbar } from '../../../../ui/buttons/SaveCancelToolbar.ts';
import { Filler } from '../../../../ui/buttons/Separator.ts';
import { Container } from '../../../../ui/Container.ts';
import { environment } from '../../../../ui/environment.ts';
import { Window, type WindowEvents } from '../../../../ui/floating/Window.ts';
import { query } from '../../../../ui/query.ts';
import { tr } from '../../../locale/translate.ts';
import type { Occurrence } from '../../data/Occurrence.ts';
import { EditorPanel } from './EditorPanel.ts';
import { buttonsOf, type Rights } from './Rights.ts';

export interface EditorViewEvents extends WindowEvents {
  /** The server has taken an "Accept" or a "Maybe" that was given here. */
  partstatusset: [occurrence: Occurrence];
}

/** The window of the event editor. Its buttons only raise events; `EditorWindow` handles them. */
export class EditorView extends Window {
  static override readonly alias: string = 'calEditorWindow';
  static override readonly cls: string = 'panel window calEditorWindow';
  static override readonly layout = 'column' as const;
  static override readonly scrolls: boolean = false;
  /**
   * Only narrows the type. Without `declare` this would be a field of its own that could overwrite
   * the inherited one.
   */
  declare readonly events: EditorViewEvents;

  readonly panel = this.add(new EditorPanel());
  readonly btnDelete = new Button({
    itemId: 'btnDelete',
    cls: 'btnDelete',
    text: tr('Delete', 'common'),
    isFlat: true,
  });
  readonly btnPrint = new Button({
    itemId: 'btnPrint',
    cls: 'btnPrint',
    text: tr('Print', 'common', { t_comment: 'a verb' }),
    isFlat: true,
  });
  // Accept looks like the default button, but a stray Enter must not answer
  readonly btnAccept = new Button({ itemId: 'btnAccept', cls: 'btnAccept', text: tr('Accept', 'calendar') });
  readonly btnMaybe = new Button({ itemId: 'btnMaybe', text: tr('Maybe', 'calendar') });
  readonly btnDecline = new Button({ itemId: 'btnDecline', text: tr('Decline', 'calendar') });
  /**
   * Also the order in the toolbar; `applyRights` shows or hides the three together.
   */
  readonly respondButtons = [this.btnAccept, this.btnMaybe, this.btnDecline];
  readonly btnSave: Button;
  readonly btnCancel: Button;

  readonly #isNewer = environment.look === 'newer';
  readonly #optionsSwitch = new Button({ itemId: 'editorLessContainer', cls: 'editorLessContainer', isFlat: true });
  /**
   * What the form shows now, which the switch inverts on a click.
   */
  #showsMore = true;
  #isNew = false;

  constructor() {
    // `this` can't be used before `super`, so the look is read from the environment and not from
    // `#isNewer`.
    const fillsWidth = environment.isTouch && environment.look === 'newer';
    super({
      itemId: 'calEditorWindow',
      cls: fillsWidth ? 'fillsWidth' : undefined,
      width: fillsWidth ? '100%' : 615,
      height: 620,
      fitViewport: !fillsWidth,
      resetPosOnShow: true,
      closeAction: 'hide',
    });
    const items = [this.btnDelete, this.btnPrint, this.#optionsSwitch, new Filler(), ...this.respondButtons];
    const toolbar = new SaveCancelToolbar({
      itemId: 'editPanelWindowToolbar',
      cls: 'eventEditorToolbar',
      items,
      appendItems: true,
      hasIcons: false,
    });
    // The toolbar makes these two itself; they are looked up by item id to be moved into a
    // container of their own.
    const [save, cancel] = [query('webmailbutton#btnSave', toolbar), query('webmailbutton#btnCancel', toolbar)];
    if (!save || !cancel) throw new Error('The toolbar lacks Save or Cancel.');
    // Tab leads from the last field to Save, though it is shown at the end; a long text moves both to the next line
    toolbar.add(new Container({ cls: 'saveAndCancel', layout: 'row', items: [save, cancel] }), 0);
    // The toolbar is docked and not added, so it stays outside the content that holds the panel.
    this.dock(toolbar, 'bottom');
    this.btnSave = save;
    this.btnCancel = cancel;

    this.#optionsSwitch.on('click', () => this.showMoreFields(!this.#showsMore));
    if (this.#isNewer) this.#addCloseIcon();
  }

  /** Starts with the short form, where there is one. */
  reset(rights: Rights): void {
    this.#isNew = rights.isNew;
    const title = rights.isNew ? tr('New Event', 'calendar') : tr('Edit Event', 'calendar');
    // The older look shows no title here, so the window gets its name for screen readers only.
    if (this.#isNewer) this.setTitle(title);
    else this.el.setAttribute('aria-label', title);
    // Has to come before `applyRights`, which opens the full form where there is no short one. The
    // other way round, the form would stay short without a switch to open it.
    this.showMoreFields(false);
    this.applyRights(rights);
  }

  /**
   * Leaves the user's choice between the short and the full form alone as long as the short form
   * remains available. If the rights change so that it isn't, the full form opens and the switch
   * goes.
   */
  applyRights(rights: Rights): void {
    const { canRespond, canSave, canCancel, canDelete, canPrint } = buttonsOf(rights);
    for (const button of this.respondButtons) button.setVisible(canRespond);
    this.btnSave.setVisible(canSave);
    this.btnCancel.setText(canCancel ? tr('Cancel', 'common') : tr('Close', 'common'));
    this.btnDelete.setVisible(canDelete);
    this.btnPrint.setVisible(canPrint);
    const hasShortForm = this.#isNewer && rights.canInvite;
    this.#optionsSwitch.setVisible(hasShortForm);
    if (!hasShortForm) this.showMoreFields(true);
    this.panel.showBlocks(rights);
  }

  showMoreFields(show: boolean): void {
    this.#showsMore = show;
    this.panel.showMoreFields(show);
    // The switch names what the next click does, not what is shown now.
    this.#optionsSwitch.setText(show ? tr('Less Options', 'calendar') : tr('More Options', 'calendar'));
  }

  override show(): void {
    super.show();
    // Comes after showing, since an element that isn't displayed can't be scrolled. Otherwise the
    // position from the previous event could remain.
    this.panel.scrollToTop();
  }

  /**
   * The summary comes first if it can be edited, and for a new event its text is selected so that
   * typing replaces it. A guest who has answered lands on Save. A guest who has yet to answer has
   * no Save, so the window itself takes the focus and no answer button does.
   */
  override focus(): void {
    const { summary } = this.panel.fields;
    // the on-screen keyboard would cover an event that the user wants to read
    if (environment.isTouch && !this.#isNew) this.el.focus({ preventScroll: true });
    else if (!summary.readOnly) {
      summary.focus();
      if (this.#isNew) summary.selectText();
    } else if (this.btnSave.hidden) this.el.focus({ preventScroll: true });
    else this.btnSave.focus();
  }

  #addCloseIcon(): void {
    const icon = new Button({
      iconCls: 'closeIcon',
      cls: 'headerCloseIcon editorCloseIcon',
      isFlat: true,
      tooltip: tr('Close', 'common'),
      // Goes through the Cancel button, so that both ways of closing run the same handlers.
      run: () => this.btnCancel.click(),
    });
    this.header.tools.add(icon);
    this.header.el.classList.add('calEditorHeader');
  }
}

declare global {
  interface ComponentAliases {
    calEditorWindow: EditorView;
  }
}
