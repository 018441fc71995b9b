import { TextField, type TextFieldConfig } from './TextField.ts';
import { watchWidth } from './watchWidth.ts';

export interface TextAreaConfig extends TextFieldConfig {
  /** The height follows the text. */
  autoHeight?: boolean;
  /** In pixels. */
  minHeight?: number;
  /** The highest that it grows, in pixels, and never more than a third of the page. Missing: there is no limit. */
  maxAutoHeight?: number;
}

const AFTER_TYPING = 200; // a height that changes with every key is restless
/** So many characters are higher than a limited field; laying out many more can take seconds. */
const FILLS_ANY_LIMIT = 10_000;

/** Several lines of text. */
export class TextArea extends TextField {
  static override readonly alias: string = 'textareagrowing';
  static override readonly cls: string = 'field textAreaField';

  readonly #config: TextAreaConfig;
  readonly #growing = this.timer(() => this.adjustHeight());
  #height = 0;

  constructor({ minHeight, ...config }: TextAreaConfig = {}) {
    super({ ...config, value: withPlainBreaks(config.value) }, document.createElement('textarea'));
    this.#config = { ...config, minHeight };
    if (minHeight !== undefined) this.input.style.minHeight = `${minHeight}px`;
    if (!config.autoHeight) return;
    this.el.classList.add('grows');
    watchWidth(this, this.input, () => this.adjustHeight());
  }

  /** Measures the text and takes its height. */
  adjustHeight(): void {
    if (!this.#config.autoHeight || !this.live) return;
    this.#growing.cancel();
    const { maxAutoHeight, minHeight = 0 } = this.#config;
    const limit =
      maxAutoHeight === undefined
        ? Number.POSITIVE_INFINITY
        : Math.min(maxAutoHeight, Math.floor(document.body.clientHeight / 3));
    this.onBeforeAdjustHeight();
    const height = Math.max(minHeight, Math.min(this.#measure(), limit));
    if (height === this.#height) return;
    this.#height = height;
    this.input.style.height = `${height}px`;
    this.onAdjustHeight(undefined, height);
  }

  /** For a view that must keep its scroll position while the height changes, such as the end of a conversation. */
  onBeforeAdjustHeight(): void {}

  onAdjustHeight(_width: number | undefined, _height: number): void {}

  protected override toValue(value: string | null | undefined): string {
    return withPlainBreaks(value);
  }

  protected override showValue(value: string): void {
    super.showValue(value);
    if (this.rendered) this.adjustHeight();
  }

  protected override afterFirstDraw(): void {
    super.afterFirstDraw();
    this.adjustHeight();
  }

  protected override onInput(event: InputEvent): void {
    super.onInput(event);
    if (this.#config.autoHeight) this.#growing.restart(AFTER_TYPING);
  }

  /** The text is measured beside the entry, which would lose its scroll position if it were made low for that. */
  #measure(): number {
    const { input } = this;
    const text = this.#config.maxAutoHeight === undefined ? input.value : input.value.slice(0, FILLS_ANY_LIMIT);
    const twin = document.createElement('div');
    twin.className = 'textbox textAreaTextMeasurement';
    twin.style.width = `${input.clientWidth + 2}px`; // its borders too, but no scroll bar
    twin.textContent = `${text}\u200b`; // so that a last, empty line has its height
    input.after(twin);
    const height = twin.offsetHeight;
    twin.remove();
    return height;
  }
}

/** As the browser gives the text back; another form would make an untouched text look changed. */
function withPlainBreaks(text: string | null | undefined): string {
  return (text ?? '').replace(/\r\n?/g, '\n');
}

declare global {
  interface ComponentAliases {
    textareagrowing: TextArea;
  }
}
