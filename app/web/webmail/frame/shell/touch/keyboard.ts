import { windowRect } from '../../../../ui/floating/placement.ts';

/** Gives the style sheets the part of the page that the on-screen keyboard leaves free; see `touch.css`. */
export function followKeyboard(): void {
  const root = document.documentElement;
  const follow = () => {
    const { bottom, top } = windowRect();
    const isCovered = bottom - top < root.clientHeight;
    root.style.setProperty('--seen-top', isCovered ? `${top}px` : '');
    root.style.setProperty('--seen-height', isCovered ? `${bottom - top}px` : '');
    // what code has placed moves too, as where the keyboard makes the page itself smaller
    window.dispatchEvent(new Event('resize'));
  };
  window.visualViewport?.addEventListener('resize', follow);
  window.visualViewport?.addEventListener('scroll', follow);
}
