const ACTIVE_ELEMENTS = 'script, meta, base, link, iframe, frame, frameset, object, embed, applet';
/** What browsers leave behind in a text of which everything was deleted. */
const EMPTY = /^(?:(?:<br>){1,2}|<div><br><\/div>)$/;
const NAME_PREFIX = 'mcnt';
/** Where the names stand in the attributes that give or use one. */
const NAMING = new Map([
  ['id', /^.+/s],
  ['name', /^.+/s],
  ['usemap', /(?<=^\s*#).+/s],
  ['href', /(?<=^\s*#).+/s],
]);

/**
 * The name of an element as it may stand in a document of ours, where `<img name="body">` would take the place of
 * `document.body`. Links to the name get the same.
 */
export function outsideName(name: string): string {
  return name.startsWith(NAME_PREFIX) ? name : NAME_PREFIX + name;
}

/** Markup in a document without a window: nothing in it loads or runs. */
export function parseInert(markup = ''): HTMLElement {
  // taken first, since a name in the markup could hide it
  const { body } = document.implementation.createHTMLDocument('');
  body.innerHTML = markup;
  return body;
}

/**
 * Parses markup, removes what could run or navigate, and keeps its names off ours. This is no sanitizer: pictures and
 * styles of strangers are the caller's concern.
 */
export function parsePassive(markup: string): HTMLElement {
  const body = parseInert(markup);
  removeActiveContent(body);
  return body;
}

export function withoutFiller(markup: string): string {
  return EMPTY.test(markup) ? '' : markup;
}

function removeActiveContent(root: ParentNode): void {
  for (const element of root.querySelectorAll(ACTIVE_ELEMENTS)) element.remove();
  // through the prototype: as long as the names are the sender's, a form answers with its input of that name
  const { getAttribute, getAttributeNames, removeAttribute, setAttribute } = Element.prototype;
  for (const element of root.querySelectorAll('*')) {
    for (const name of getAttributeNames.call(element)) {
      const written = NAMING.get(name);
      if (name.startsWith('on')) removeAttribute.call(element, name);
      else if (written) {
        const value = getAttribute.call(element, name) ?? '';
        const safe = value.replace(written, outsideName);
        if (safe !== value) setAttribute.call(element, name, safe);
      }
    }
    if (element instanceof HTMLTemplateElement) removeActiveContent(element.content);
  }
}
