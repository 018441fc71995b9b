/**
 * Reading nodes of foreign documents. A form answers `form.attributes` with an element of that name, if the sender put
 * one in; so every member is read through the prototype, which no markup reaches.
 */
/**
 * Put into the names of attributes such as `style`, so that browsers ignore them. An invisible character that doesn't
 * occur in texts.
 */
export const MARK = '\x1f';
export const STYLE_ATTRIBUTE = `style${MARK}`;

const nodeTypeGetter = getter<number>(Node.prototype, 'nodeType');
const lastChildGetter = getter<ChildNode | null>(Node.prototype, 'lastChild');
const previousSiblingGetter = getter<ChildNode | null>(Node.prototype, 'previousSibling');
const textGetter = getter<string | null>(Node.prototype, 'textContent');
const localNameGetter = getter<string>(Element.prototype, 'localName');
const namespaceGetter = getter<string | null>(Element.prototype, 'namespaceURI');

export const nodeTypeOf = (node: Node) => nodeTypeGetter.call(node);
export const lastChildOf = (node: Node) => lastChildGetter.call(node);
export const previousSiblingOf = (node: Node) => previousSiblingGetter.call(node);
export const localNameOf = (element: Element) => localNameGetter.call(element);
export const isHtml = (element: Element) => namespaceGetter.call(element) === 'http://www.w3.org/1999/xhtml';
export const textOf = (node: Node) => withoutMark(textGetter.call(node) ?? '');

export function attributeNames(element: Element): string[] {
  return Element.prototype.getAttributeNames.call(element);
}

export function attributeOf(element: Element, name: string): string | null {
  const value = Element.prototype.getAttribute.call(element, name);
  return value && withoutMark(value);
}

function withoutMark(text: string): string {
  return text.includes(MARK) ? text.replaceAll(MARK, '') : text;
}

function getter<T>(prototype: object, name: string): () => T {
  const get = Object.getOwnPropertyDescriptor(prototype, name)?.get;
  if (!get) throw new Error(`The browser has no ${name}`);
  return get;
}
