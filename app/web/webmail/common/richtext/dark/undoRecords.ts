/** The record is an attribute of the element, so it stays with the element when that is moved or cloned. */
export const RECORD_ATTRIBUTE = 'data-dedov-dark-content';
export const RECORDED = `[${RECORD_ATTRIBUTE}]`;
const WITH_GROUND = `[${RECORD_ATTRIBUTE}*='"background-color":']`;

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

/** The attributes that elements of one style get for one recolouring; a newsletter repeats a few of them very often. */
export type AppliedCache = Map<string, [style: string, record: string]>;

export function applyColors(element: HTMLElement, colors: Recoloring, cache: AppliedCache): void {
  const original = element.getAttribute('style');
  const key = JSON.stringify([original, colors]);
  const known = cache.get(key);
  if (known) {
    element.setAttribute('style', known[0]);
    element.setAttribute(RECORD_ATTRIBUTE, known[1]);
    return;
  }
  const { style } = element;
  const props: UndoRecord['props'] = {};
  for (const [name, applied] of Object.entries(colors)) {
    props[name] = { value: style.getPropertyValue(name), priority: style.getPropertyPriority(name), applied };
    style.setProperty(name, applied, 'important');
  }
  const record: UndoRecord = { original, props, applied: element.getAttribute('style') };
  const text = JSON.stringify(record);
  element.setAttribute(RECORD_ATTRIBUTE, text);
  cache.set(key, [record.applied ?? '', text]);
}

/** Undoes the recorded changes of an element's styles; a property that was edited since keeps its new value. */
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

/** Whether something below stood on a light background of its own, which is now as dark as the page it was written for. */
export function hasRecoloredGround(root: Element): boolean {
  return root.querySelector(WITH_GROUND) !== null;
}

function readRecord(text: string): UndoRecord | undefined {
  try {
    const record = JSON.parse(text);
    return record.props && typeof record.props === 'object' ? record : undefined;
  } catch {
    return undefined;
  }
}
