import { cssUrl } from '../../../frame/utils/cssText.ts';
import { checkedDeclarations, type LoadableAddress } from '../css/declarations.ts';
import type { Scope } from '../css/selectors.ts';
import { scopedRules } from '../css/styleSheet.ts';
import { cssTokens } from '../css/tokens.ts';
import { readColor } from '../mailColors.ts';
import { renamedClass } from '../renamedElements.ts';

const LINK_COLORS = { link: 'a', alink: 'a:active', vlink: 'a:visited' };
/** The body's attributes as declarations; a value of another form is ignored. */
const BODY_STYLES = new Map<string, (value: string) => string | false | undefined>([
  ['align', (value: string) => /^[a-z]+$/i.test(value) && `text-align:${value}`],
  ['bgcolor', (value: string) => readColor(value) && `background-color:${readColor(value)}`],
  ['background', (value: string) => value && `background-image:${cssUrl(value)}`],
  ['text', (value: string) => readColor(value) && `color:${readColor(value)}`],
  ['leftmargin', (value: string) => /^\d/.test(value) && `margin-left:${Number.parseInt(value, 10)}px`],
  ['topmargin', (value: string) => /^\d/.test(value) && `margin-top:${Number.parseInt(value, 10)}px`],
]);

/** Collects the style rules of one document, each checked and bound to the element that shows the document. */
export class CSSProcessor {
  readonly #scope: Scope;
  readonly #loadable: LoadableAddress;
  readonly #rules: string[] = [];
  readonly #askedFor = new Map<string, boolean>();
  #paddedTables = 0;

  constructor(scope: Scope, loadable: LoadableAddress) {
    this.#scope = { ...scope, isBody: true };
    this.#loadable = loadable;
  }

  addCssText(text: string): void {
    for (const rule of scopedRules(text, this.#scope, this.#loadable)) this.#rules.push(rule);
  }

  /** The body's style and attributes go to the container, except for the height, which the client sets. */
  addBody(attributes: ReadonlyMap<string, string>): void {
    for (const [name, selector] of Object.entries(LINK_COLORS)) {
      const color = readColor(attributes.get(name) ?? '');
      if (color) this.addCssText(`${selector} {color:${color};}`);
    }
    const mapped = [...attributes].map(([name, value]) => BODY_STYLES.get(name)?.(value.trim()));
    const own = attributes
      .get('style')
      ?.split(';')
      .filter((declaration) => !/^\s*height\s*:/i.test(declaration));
    const style = [own?.join(';'), ...mapped].filter(Boolean).join(';');
    const { text } = checkedDeclarations(cssTokens(style), this.#loadable);
    if (text) this.#rules.push(`${this.#scope.container} {${text}}`);
  }

  /** Makes the rule for a table's `cellpadding`, and returns the class that the table needs, without the prefix. */
  addCellPadding(pixels: number): string {
    const cls = `tpad${++this.#paddedTables}`;
    const table = `${this.#scope.container} .${this.#scope.prefix}${cls}`;
    this.#rules.push(`${table} td, ${table} th {padding:${pixels}px;}`);
    return cls;
  }

  /** The class that replaces the name of a renamed element in the message's rules, if any of them uses the name. */
  classOfRenamed(name: string): string {
    const cls = renamedClass(name, this.#scope.prefix);
    if (!this.#askedFor.has(name))
      this.#askedFor.set(
        name,
        this.#rules.some((rule) => rule.includes(`.${cls}`)),
      );
    return this.#askedFor.get(name) ? cls : '';
  }

  toString(): string {
    return this.#rules.map((rule) => `${rule}\n`).join('');
  }
}
