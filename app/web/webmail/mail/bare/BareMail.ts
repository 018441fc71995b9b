import { Component } from '../../../ui/Component.ts';
import { html } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import './BareMail.css';
import { mailFolders } from './mailFolders.ts';

/** The folder names beside an empty list, until the mail module has its own views. */
export class BareMail extends Component {
  static override readonly alias: string = 'mail';
  static override readonly cls: string = 'module bareMail';

  constructor() {
    super();
    this.listen(mailFolders, 'allfoldersloaded', () => this.requestUpdate());
  }

  protected override template() {
    const folders = mailFolders.list.filter(({ type, nestingLevel }) => type === 'FMail' && nestingLevel !== 0);
    return html`<nav aria-label=${tr('Folders', 'common')}>
        <ul>
          ${folders.map(({ name }) => html`<li>${name}</li>`)}
        </ul>
      </nav>
      <div></div>
      <div class="empty">${tr('No items selected', 'common')}</div>`;
  }
}
