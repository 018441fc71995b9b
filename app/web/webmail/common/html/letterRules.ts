const ID = 'email-preview-css';

/** The rules of the message that is shown. The page has one such sheet, and none without rules. */
export function setLetterRules(css: string): CSSStyleSheet | null {
  let sheet = document.querySelector<HTMLStyleElement>(`#${ID}`);
  if (!css) {
    sheet?.remove();
    return null;
  }
  if (!sheet) {
    sheet = document.createElement('style');
    sheet.id = ID;
    document.head.append(sheet);
  }
  sheet.textContent = css; // as text: nothing in it can end the element
  return sheet.sheet;
}

export function letterRules(): string {
  return document.querySelector(`#${ID}`)?.textContent ?? '';
}
