// Message windows: a page whose address begins with `#window/` starts this controller in place of the modules. It
// copies settings, folders and contacts from its opener while that is there, and sends its writes at once. It runs no
// change feed of its own: of others' deeds it only hears when another window moves its mail. Windows, also for printing,
// open inside the user's click, before any request or `import()`.

import { Controller } from '../../../ui/Controller.ts';
import { LazyPart } from '../../../ui/LazyPart.ts';
import { attempt, Mails } from '../../api/api.ts';
import { ErrorCodeNoSuchEntity } from '../../api/catalogue/consts.ts';
import { isItemId } from '../../api/feed/GuidParser.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { loadMask } from '../../frame/application/LoadMask.ts';
import type { LaunchedController } from '../../frame/application/ModuleDefinition.ts';
import { sessionEnd } from '../../frame/application/startClient.ts';
import type { LocationParts, Notification } from '../../frame/navigation/Locator.ts';
import { appUnloadHandler, locator, titleManager } from '../../frame/navigation/navigation.ts';
import { ViewportPart } from '../../frame/shell/ViewportPart.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { tr } from '../../locale/translate.ts';
import { type ComposerPlace, composerPlaceOf } from '../controller/composerPlaces.ts';
import { TypedAhead } from '../controller/TypedAhead.ts';
import { followMoved, type NewIdOf } from '../data/movedMails.ts';
import { closeWindow } from './closeWindow.ts';
import './MessageWindow.css';
import type { WindowComposer } from './WindowComposer.ts';
import { WindowReader } from './WindowReader.ts';

/** Runs a message window: shows the mail or the composer that its address names, and closes when the work is done. */
export class MailPartController extends Controller implements LaunchedController {
  #viewport!: ViewportPart; // these are made at the launch
  #reader!: WindowReader;
  #folders: Promise<unknown> = Promise.resolve();
  #opening: Promise<unknown> = Promise.resolve();

  readonly #typedAhead = new TypedAhead(() => this.#reader.view.body.focus());

  readonly composing: LazyPart<WindowComposer> = this.own(
    new LazyPart(async () => {
      const { WindowComposer } = await import('./WindowComposer.ts');
      return new WindowComposer(this.#viewport, () => this.#typedAhead.take());
    }),
  );

  onLaunch(): void {
    const viewport = this.own(new ViewportPart());
    this.#viewport = viewport;
    viewport.el.classList.add('messageWindow');
    viewport.el.setAttribute('role', 'main');
    this.#reader = this.own(new WindowReader(viewport.emailPreview));
    this.#reader.on('removeDone', closeWindow);
    viewport.mount(document.body).show();
    loadMask.over = viewport;
    // unless they came from the window that opened this one
    if (getFolders().getCount() === 0) this.#folders = getFolders().load();
    this.own(locator.addListener('/window/mail', (_rest, _mask, parts) => this.#follow(parts)));
    this.own(appUnloadHandler.addListener({ onClose: () => this.onClose() }));
    this.own(followMoved((newIdOf) => void this.#followMove(newIdOf)));
    this.listen(sessionEnd, 'end', (isLogout) => isLogout && window.close());
  }

  /** The host wants to close the window; when it may not yet, the window closes itself once the user has decided. */
  onClose(): boolean {
    return this.composing.part?.onClose() ?? appInterface.onComposerClose({ scope: this, defaultFn: () => true });
  }

  /** A command from the host's menu; it concerns the mail that is read, never one that is being written. */
  onItemClick(command: string): void {
    if (!this.composing.part?.writing) this.#reader.runCommand(command);
  }

  #follow(parts: LocationParts): void {
    const place = composerPlaceOf(parts);
    if (place) this.#opening = this.#write(place);
    else if (parts.action === 'view') this.#opening = this.#view(parts.param);
  }

  async #write(place: ComposerPlace): Promise<void> {
    const { notification } = locator;
    if (!this.composing.part?.writing) this.#typedAhead.begin(place);
    try {
      const loading = Promise.all([this.composing.load(), this.#folders]);
      const [composing] = await loadMask.during(tr('Loading…', 'common'), loading);
      if (notification === locator.notification && !(await composing.open(place)))
        await this.#stay(notification, place.action === 'noteSendAsMessage' ? undefined : place.param);
    } finally {
      this.#typedAhead.end(place);
    }
  }

  async #view(id: string | undefined): Promise<void> {
    const { notification } = locator;
    if (this.composing.part && !(await this.composing.part.leave())) {
      await this.#stay(notification, id);
      return;
    }
    const loading = Promise.all([id ? this.#reader.load(id) : undefined, this.#folders]);
    const [mail] = await loadMask.during(tr('Loading…', 'common'), loading);
    if (notification !== locator.notification) return;
    if (id && !mail) await this.#stay(notification, id);
    else this.#reader.show(mail);
  }

  async #followMove(newIdOf: NewIdOf): Promise<void> {
    await Promise.allSettled([this.#opening]); // another location would end it
    const { param, ...place } = locator.getParts();
    const newId = param && newIdOf(param);
    if (newId) {
      locator.set({ ...place, param: newId }, true); // for a reload
      titleManager.showEmailPreview(this.#reader.view.getModel()?.get('subject') ?? ''); // a new address has a bare title
    }
    this.#reader.followMove(newIdOf);
  }

  /**
   * A location wasn't opened: the address goes back to what the window shows, which is what a reload would bring. With
   * nothing to show it closes if the mail is gone; after a broken line a reload may help.
   */
  async #stay(refused: Notification | undefined, wanted: string | undefined): Promise<void> {
    const id = this.#reader.view.getModel()?.id;
    const shown = this.composing.part?.place ?? (id && { action: 'view', param: id });
    if (shown && refused === locator.notification) locator.set({ main: 'window', module: 'mail', ...shown }, true);
    if (shown || !wanted || !isItemId(wanted)) return; // a list of mails to be forwarded
    const { errors } = await attempt(Mails.getById({ ids: [wanted] }, { quiet: true }));
    if (errors.some(({ code }) => code === ErrorCodeNoSuchEntity)) closeWindow();
  }
}
