import { Container } from '../../../ui/Container.ts';
import { addRoot } from '../../../ui/query.ts';

/** Fills a window that shows or writes one message. Hidden until its controller knows which. */
export class ViewportPart extends Container {
  static override readonly alias: string = 'cards';
  static override readonly cls: string = 'webmail';
  static override readonly layout = 'cards';

  readonly emailPreview = this.add(new Container({ itemId: 'emailPreview', layout: 'column' }));
  readonly emailEditor = this.add(new Container({ itemId: 'emailEditor', layout: 'fit' }));

  constructor() {
    super({ itemId: 'mainView', hidden: true });
    addRoot(this);
  }
}

declare global {
  interface ComponentAliases {
    cards: ViewportPart;
  }
}
