import { Controller } from '../../../ui/Controller.ts';
import { ViewportPart } from '../../frame/shell/ViewportPart.ts';

/** Shows the cards of a message window, empty until the mail module fills them. */
export class BareMailPart extends Controller {
  onLaunch(): void {
    this.own(new ViewportPart()).mount(document.body).show();
  }
}
