/** The record stands on the element, so that it goes wherever the element is moved or cloned. */
export const RECORD_ATTRIBUTE = 'data-dedov-dark-content';
export const RECORDED = `[${RECORD_ATTRIBUTE}]`;

/** Colours as CSS text, by the names of their properties. */
export type Recoloring = Record<string, string>;

interface UndoRecord {
  /** The style attribute before the change. */
  original: string | null;
  props: Record<string, { value: string; priority: string; applied: string }>;
  /** The style attribute right after it. */
  applied: string | null;
}

const COLOR_PROPERTY = /^(?:background-|border-(?:top|right|bottom|left)-)?color$/;

export function applyColors(element: HTMLElement, colors: Recoloring): void {
  const { style } = element;
  const original = element.getAttribute('style');
  const props: UndoRecord['props'] = {};
  for (const [name, applied] of Object.entries(colors)) {
    props[name] = { value: style.getPropertyValue(name), priority: style.getPropertyPriority(name), applied };
    style.setProperty(name, applied, 'important');
  }
  const record: UndoRecord = { original, props, applied: element.getAttribute('style') };
  element.setAttribute(RECORD_ATTRIBUTE, JSON.stringify(record));
}

/** Puts back what the record on an element says; a property that was edited since keeps its new value. */
export function restoreElement(element: HTMLElement): void {
  const text = element.getAttribute(RECORD_ATTRIBUTE);
  if (text === null) return;
  element.removeAttribute(RECORD_ATTRIBUTE);
  const record = readRecord(text);
  if (!record) return;
  if (element.getAttribute('style') === record.applied) {
    if (record.original === null) element.removeAttribute('style');
    else element.setAttribute('style', record.original);
    return;
  }
  const { style } = element;
  for (const [name, before] of Object.entries(record.props)) {
    if (!COLOR_PROPERTY.test(name) || style.getPropertyValue(name) !== before?.applied) continue;
    style.setProperty(name, before.value, before.priority);
  }
  if (element.getAttribute('style') === '') element.removeAttribute('style');
}

export function restoreBelow(root: Element): void {
  for (const element of root.querySelectorAll<HTMLElement>(RECORDED)) restoreElement(element);
}

function readRecord(text: string): UndoRecord | undefined {
  try {
    const record = JSON.parse(text);
    return record.props && typeof record.props === 'object' ? record : undefined;
  } catch {
    return undefined;
  }
}
