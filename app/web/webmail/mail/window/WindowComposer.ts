import { LazyPart } from '../../../ui/LazyPart.ts';
import { locator } from '../../frame/navigation/navigation.ts';
import type { ViewportPart } from '../../frame/shell/ViewportPart.ts';
import { appInterface } from '../../frame/start/AppInterface.ts';
import { ComposerController } from '../controller/ComposerController.ts';
import type { ComposerPlace } from '../controller/composerPlaces.ts';
import { newMailWindowName } from '../controller/composerWindow.ts';
import { loadComposer } from '../controller/loadComposer.ts';
import { closeWindow } from './closeWindow.ts';

/** The composer of a message window, which closes when the mail has been sent or cancelled. */
export class WindowComposer extends ComposerController {
  readonly #viewport: ViewportPart;

  /** `takeTyped`: what the user has typed since the composer was asked for. */
  constructor(viewport: ViewportPart, takeTyped: () => string) {
    super({
      takeTyped,
      composer: viewport.own(new LazyPart(async () => viewport.emailEditor.add(await loadComposer()))),
      area: viewport,
      show: () => viewport.setActive(viewport.emailEditor),
      hide: () => viewport.setActive(viewport.emailPreview),
      isNewMail: (draftId) => window.name === newMailWindowName(draftId),
    });
    this.#viewport = viewport;
    this.on('command', (itemId, _writing) => itemId === 'btnCancel' && this.onClose());
    this.on('sent', () => this.#finish());
    // a reload continues the draft, where the first location would start the mail anew
    this.on('saved', (draft, _notice, { isEdit }) => {
      if (!isEdit) window.name = newMailWindowName(draft.id);
      locator.set({ main: 'window', module: 'mail', action: 'edit', param: draft.id }, true);
    });
  }

  /** The location that brings back what the composer holds, as far as the server has it. */
  get place(): ComposerPlace | undefined {
    const draft = this.writing?.composer.draft;
    return draft ? { action: 'edit', param: draft.id } : this.writing?.place;
  }

  /** True when the window may close at once; otherwise it closes itself if the user agrees. */
  onClose(): boolean {
    const defaultFn = () => {
      const isFree = this.canClose;
      void this.leave().then((hasLeft) => (hasLeft ? this.#finish() : appInterface.closeCanceled()));
      return isFree;
    };
    return appInterface.onComposerClose({ scope: this, defaultFn });
  }

  #finish(): void {
    this.#viewport.emailPreview.hide(); // the mail that was answered doesn't show again for the last moment
    closeWindow();
  }
}
