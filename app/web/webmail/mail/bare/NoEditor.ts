import { Component } from '../../../ui/Component.ts';

/** Stands where the composer will be. */
export class NoEditor extends Component {
  readonly form = this;
  setData(): void {}
  isChanged(): boolean {
    return false;
  }
  reset(): void {}
}
