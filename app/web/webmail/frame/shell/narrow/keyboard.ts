let isFollowing = false;

/**
 * Gives the style sheets the part of the page that the on-screen keyboard leaves free. Safari lays its keyboard over
 * the page and scrolls the top, with Send in it, out of view.
 */
export function followKeyboard(): void {
  const seen = window.visualViewport;
  if (!seen || isFollowing) return;
  isFollowing = true;
  const follow = () => {
    const { clientHeight, style } = document.documentElement;
    // two fingers that zoom make the visual viewport smaller too, and want the page to stay as it is
    const isCovered = Math.abs(seen.scale - 1) < 0.01 && clientHeight - seen.height > 1;
    style.setProperty('--seen-top', isCovered ? `${seen.offsetTop}px` : '');
    style.setProperty('--seen-height', isCovered ? `${seen.height}px` : '');
  };
  seen.addEventListener('resize', follow);
  seen.addEventListener('scroll', follow);
}
