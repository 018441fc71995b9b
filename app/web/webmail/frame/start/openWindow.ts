/** Whether an address is a place of the client itself: such windows share its settings and its changes. */
export function isClientPlace(url: string, blankPath: string): boolean {
  if (url === blankPath) return true;
  const [page, place] = url.split('#', 2);
  return place !== undefined && page === location.href.replace(/#.*/, '');
}

/**
 * Opens a window of the browser. A page that isn't the client's gets no reference to this window. "noopener" would do
 * that too, but then the browser doesn't report whether a window has opened.
 */
export function openWindow(url: string, name: string | undefined, features: string | undefined, blankPath: string) {
  if (!url || isClientPlace(url, blankPath)) return window.open(url, name, features);
  const opened = window.open('', name, features);
  if (!opened) return null;
  try {
    opened.opener = null;
  } catch {
    // the window was open already, with a foreign page in it
  }
  opened.location.href = url;
  return opened;
}
