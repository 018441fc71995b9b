/** Runs when what stands in the page by now has been painted. In a hidden window that is when the user comes back. */
export function afterPaint(run: () => void): void {
  requestAnimationFrame(() => setTimeout(run));
}
