/** The markup of the page's style sheets, which print documents take over. */
export function getStyles(): string {
  const sheets = document.head.querySelectorAll('link[rel="stylesheet"], style');
  return [...sheets].map((sheet) => `${sheet.outerHTML}\n`).join('');
}
