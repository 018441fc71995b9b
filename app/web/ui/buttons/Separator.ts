import { Component, type ComponentConfig } from '../Component.ts';
import './Separator.css';

/** A line between the sections of a menu or toolbar. */
export class Separator extends Component {
  static override readonly alias: string = 'menuseparator';
  static override readonly cls: string = 'separatorLine';

  constructor(config: ComponentConfig = {}) {
    super(config);
    this.el.setAttribute('role', 'separator');
  }
}

/** Takes the free room of a toolbar, so that the items after it are at its end. */
export class Filler extends Component {
  static override readonly alias: string = 'tbfill';
  static override readonly cls: string = 'fills';
}

declare global {
  interface ComponentAliases {
    menuseparator: Separator;
    tbfill: Filler;
  }
}
