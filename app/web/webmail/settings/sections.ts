import { Component, type ComponentConfig } from '../../ui/Component.ts';
import { Container, type ContainerConfig } from '../../ui/Container.ts';
import type { Markup } from '../../ui/render.ts';

/** A part of a settings page, under a small heading. */
export class Section extends Container {
  static override readonly alias: string = 'settingssection';
  static override readonly tag: string = 'section';
  static override readonly cls: string = 'settingsSection';
  static override readonly bodyCls: string = 'settingsItems';

  readonly #heading = document.createElement('h3');

  constructor(title: string, items: readonly Component[], config: ContainerConfig = {}) {
    super({ ...config, items });
    this.el.prepend(this.#heading);
    this.setTitle(title);
  }

  /** Without a title only the air around the section remains. */
  setTitle(title: string): void {
    this.#heading.textContent = title;
    this.#heading.hidden = !title;
  }
}

/** A muted explanation, for under its control. With the class `settingsWarning` it warns. */
export class Note extends Component {
  static override readonly alias: string = 'settingsnote';
  static override readonly tag: string = 'p';
  static override readonly cls: string = 'settingsNote';

  #text: Markup;

  constructor(text: Markup, config: ComponentConfig = {}) {
    super(config);
    this.#text = text;
  }

  setText(text: Markup): void {
    this.#text = text;
    this.requestUpdate();
  }

  protected override template() {
    return this.#text;
  }
}

/** Controls that depend on the check box above them, indented to its text. */
export function dependent(items: readonly Component[], config: ContainerConfig = {}): Container {
  return new Container({ ...config, cls: `settingsItems dependent ${config.cls ?? ''}`, items });
}

declare global {
  interface ComponentAliases {
    settingssection: Section;
    settingsnote: Note;
  }
}
