import { noChange } from 'lit-html';
import { Directive, directive, type ElementPart, type PartInfo, PartType } from 'lit-html/directive.js';
import { cssUrl } from '../../utils/cssText.ts';

/** Shows a picture as an element's ground: `<span ${backgroundImage(address)}></span>`; without address there is none. */
export const backgroundImage = directive(
  class extends Directive {
    #address: string | undefined;

    constructor(info: PartInfo) {
      super(info);
      if (info.type !== PartType.ELEMENT) throw new Error('a picture belongs to an element, not into an attribute');
    }

    render(_address: string): unknown {
      return noChange;
    }

    override update({ element }: ElementPart, [address]: [string]): unknown {
      if (address !== this.#address && element instanceof HTMLElement) {
        element.style.backgroundImage = address && cssUrl(address);
        // style sheets test the attribute to see whether there is a picture
        if (element.getAttribute('style') === '') element.removeAttribute('style');
      }
      this.#address = address;
      return noChange;
    }
  },
);
