/*
 * Builds a bare main view from the list of modules: a row of buttons above an empty card
 * container, in a column as tall as the window.
 */
import { Button } from '../../../ui/buttons/Button.ts';
import { Component } from '../../../ui/Component.ts';
import { Container } from '../../../ui/Container.ts';
import type { MainView, MainViewConfig } from './ModuleDefinition.ts';

/** Stands in until the frame's own views are there. */
export class PlainView extends Container implements MainView {
  static override readonly layout = 'column';
  readonly modules = new Container({ itemId: 'modules', layout: 'cards', flex: 1 });
  constructor({ modules }: MainViewConfig) {
    super({ itemId: 'mainView' });
    this.el.style.height = '100vh';
    const bar = this.add(new Container({ layout: 'row' }));
    // `text()` is called once, while the bar is built, so a label doesn't change afterwards.
    for (const { id, text } of modules)
      bar.add(new Button({ itemId: id, text: text(), toggleGroup: 'moduleSwitcher' }));
    this.add(this.modules);
  }
  /**
   * `MainView` asks for these methods; here they accept calls and change nothing.
   */
  pressButton(): void {}
  setCount(): void {}
  showModule(): void {}
}
export const createMainView = (config: MainViewConfig): MainView => new PlainView(config);
void Component;
