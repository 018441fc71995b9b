import { Component } from '../../../ui/Component.ts';
import { html } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import './BareMail.css';
import { getFolders } from '../folders/data/start.ts';

/** The folder names beside an empty list, until the mail module has its own views. */
export class BareMail extends Component {
  static override readonly alias: string = 'mail';
  static override readonly cls: string = 'module bareMail';

  constructor() {
    super();
    this.listen(getFolders(), 'allfoldersloaded', () => this.requestUpdate());
  }

  protected override template() {
    const folders = getFolders().all.filter(({ type }) => type === 'FMail');
    return html`<nav aria-label=${tr('Folders', 'common')}>
        <ul>
          ${folders.map(({ name }) => html`<li>${name}</li>`)}
        </ul>
      </nav>
      <div></div>
      <div class="empty">${tr('No items selected', 'common')}</div>`;
  }
}
