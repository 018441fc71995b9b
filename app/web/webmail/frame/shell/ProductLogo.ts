import { Component } from '../../../ui/Component.ts';
import { html } from '../../../ui/render.ts';
import { tr } from '../../locale/translate.ts';
import { appInterface } from '../start/AppInterface.ts';
import { constants } from '../start/constants.ts';
import { backgroundImage } from './people/backgroundImage.ts';

/** The name of the product, or the logo that the server's owner has put in its place. */
export class ProductLogo extends Component {
  static override readonly alias: string = 'productlogo';
  static override readonly cls: string = 'productName';

  constructor() {
    super({ itemId: 'productLogo' });
  }

  protected override template() {
    const name = tr('Halvern Quorvel®', 'common');
    const logo = appInterface.getCustomLogoUrl();
    if (logo) return html`<span class="logo" role="img" aria-label=${name} ${backgroundImage(versioned(logo))}></span>`;
    return html`<span class="productMark" aria-hidden="true"></span><span class="productNameText">${name}</span>`;
  }
}

/** A new build asks for the logo anew, which browsers keep for long. */
function versioned(url: string): string {
  const build = constants.productVersion?.build;
  if (!build || /^(data|blob):/i.test(url)) return url;
  return `${url}${url.includes('?') ? '&' : '?'}v=${build}`;
}

declare global {
  interface ComponentAliases {
    productlogo: ProductLogo;
  }
}
