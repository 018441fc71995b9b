import { Controller } from '../../../ui/Controller.ts';
import { getFolders } from '../../common/folders/data/startFolders.ts';
import { loadMask } from '../../frame/application/LoadMask.ts';
import type { LaunchedController } from '../../frame/application/ModuleDefinition.ts';
import { sessionEnd } from '../../frame/application/startClient.ts';
import type { LocationParts } from '../../frame/navigation/Locator.ts';
import { locator } from '../../frame/navigation/navigation.ts';
import { ViewportPart } from '../../frame/shell/ViewportPart.ts';
import { tr } from '../../locale/translate.ts';
import { closeWindow } from './closeWindow.ts';
import './MessageWindow.css';
import { WindowReader } from './WindowReader.ts';

/** Runs a message window: shows the mail or the composer that its address names, and closes when the work is done. */
export class MailPartController extends Controller implements LaunchedController {
  #viewport!: ViewportPart; // these are made at the launch
  #reader!: WindowReader;
  #folders: Promise<unknown> = Promise.resolve();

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
    this.listen(sessionEnd, 'end', (isLogout) => isLogout && window.close());
  }

  switchToPreview(): void {
    this.#viewport.setActive(this.#viewport.emailPreview);
  }

  #follow({ action, param }: LocationParts): void {
    if (action === 'view') void this.#view(param);
  }

  async #view(id: string | undefined): Promise<void> {
    const { notification } = locator;
    const loading = Promise.all([id ? this.#reader.load(id) : undefined, this.#folders]);
    const [mail] = await loadMask.during(tr('Loading…', 'common'), loading);
    if (notification !== locator.notification || (id && !mail)) return;
    this.switchToPreview();
    this.#reader.show(mail);
  }
}
