/** The languages that have a table, and those of the browser, the preferred one first. */
export interface Languages {
  SUPPORTED_LANGUAGES?: string[];
  ACCEPT_LANGUAGES?: string[];
}

/** Takes the server's values out of the page. */
export function takeValues<Values>(): Partial<Values> {
  const text = document.getElementById('bootstrap')?.textContent?.trim();
  return text ? JSON.parse(text) : {};
}
