import { Container, type ContainerConfig, type ContainerEvents } from '../Container.ts';
import './DimmedGroup.css';

export interface DimmedGroupEvents extends ContainerEvents {
  /** The user has clicked into the dimmed group. The fields in it don't get the click. */
  dimmedclick: [group: DimmedGroup];
}

/**
 * Fields that don't apply at the moment. Dimmed, they look disabled and are out of the keyboard's reach, but unlike
 * disabled ones they keep their values in the form, and the group raises an event for a click.
 */
export class DimmedGroup extends Container {
  static override readonly alias: string = 'dimmedgroup';
  static override readonly cls: string = 'dimmedGroup';
  static override readonly bodyCls: string = 'dimmedGroupBody';
  declare readonly events: DimmedGroupEvents;

  constructor(config: ContainerConfig = {}) {
    super(config);
    // an inert body is no target, so its clicks land on the group itself
    this.el.addEventListener('click', (event) => {
      if (this.isDimmed && event.target === this.el) this.fire('dimmedclick', this);
    });
  }

  get isDimmed(): boolean {
    return this.contentEl.inert;
  }

  setDimmed(isDimmed: boolean): void {
    this.contentEl.inert = isDimmed;
  }
}

declare global {
  interface ComponentAliases {
    dimmedgroup: DimmedGroup;
  }
}
