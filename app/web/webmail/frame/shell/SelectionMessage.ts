import { Component } from '../../../ui/Component.ts';
import { html, type Markup } from '../../../ui/render.ts';

/** Says in place of the preview how many items are selected. A `DisplayField` would bring all that forms need to the start. */
export class SelectionMessage extends Component {
  static override readonly cls: string = 'selectedMsgField';

  #text: Markup = '';

  setValue(text: Markup): void {
    this.#text = text;
    this.requestUpdate();
  }

  protected override template() {
    return html`<output class="selectable">${this.#text}</output>`;
  }
}
