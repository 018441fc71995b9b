import { Controller } from '../../../ui/Controller.ts';
import { loadLater } from './lateControllers.ts';

/** Reads the signature anew when the page comes back into sight: another client may have changed it. */
export class SignatureFollower extends Controller {
  constructor() {
    super();
    this.listen(document, 'visibilitychange', () => {
      if (document.hidden) return;
      loadLater(
        () => import('../start/saveSettings.ts'),
        ({ readSettingsAnew }) => readSettingsAnew(['webmail.mailSignature']),
      );
    });
  }
}
