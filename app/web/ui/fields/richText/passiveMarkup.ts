const ACTIVE_ELEMENTS = 'script, meta, base, link, iframe, frame, frameset, object, embed, applet';
/** What browsers leave behind in a text of which everything was deleted. */
const EMPTY = /^(?:<br>|<div><br><\/div>)$/;

/** A body in a document without a window: nothing in it loads or runs. */
export function inertBody(): HTMLElement {
  return document.implementation.createHTMLDocument('').body;
}

/**
 * Parses markup and removes what could run or navigate, and nothing else. This is no sanitizer: pictures and styles of
 * strangers are the caller's concern.
 */
export function parsePassive(markup: string): HTMLElement {
  const body = inertBody();
  body.innerHTML = markup;
  removeActiveContent(body);
  return body;
}

export function withoutFiller(markup: string): string {
  return EMPTY.test(markup) ? '' : markup;
}

export function removeActiveElements(root: ParentNode): void {
  for (const element of root.querySelectorAll(ACTIVE_ELEMENTS)) element.remove();
}

function removeActiveContent(root: ParentNode): void {
  removeActiveElements(root);
  // through the prototype: a form answers with its input of that name
  const { getAttributeNames, removeAttribute } = Element.prototype;
  for (const element of root.querySelectorAll('*')) {
    for (const name of getAttributeNames.call(element)) if (name.startsWith('on')) removeAttribute.call(element, name);
    if (element instanceof HTMLTemplateElement) removeActiveContent(element.content);
  }
}
