/** Runs after the next painting of the page. In a hidden window that is when the user comes back. */
export function afterPaint(run: () => void): void {
  requestAnimationFrame(() => setTimeout(run));
}
