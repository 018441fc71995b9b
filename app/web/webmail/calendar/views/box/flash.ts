import type { BoxColors } from './boxColors.ts';

const BEAT = 250; // milliseconds
const DIMMED_FOR = 1000;

/** Lets a box blink between its two colours; it ends on the selected one. */
export function flash(box: HTMLElement, colors: BoxColors, isSelected: boolean): Animation | undefined {
  dimWhatCovers(box);
  const backgroundColor = [colors.colorDefaultBkg, colors.colorSelectedBkg];
  return box
    .querySelector('.calEventBackground')
    ?.animate(
      { backgroundColor },
      { duration: BEAT, iterations: isSelected ? 4 : 3, direction: isSelected ? 'alternate-reverse' : 'alternate' },
    );
}

/** The panel or list from which the user has chosen the event may lie over all of it. */
function dimWhatCovers(box: HTMLElement): void {
  const { left, top, right, bottom } = box.getBoundingClientRect();
  const above = document.elementFromPoint(Math.floor((left + right) / 2), Math.floor((top + bottom) / 2));
  const cover = above?.closest('.floatingPanel') ?? above?.closest('.searchHints');
  if (!cover) return;
  const area = cover.getBoundingClientRect();
  const coversAll = area.left <= left && area.top <= top && area.right >= right && area.bottom >= bottom;
  if (coversAll) cover.animate({ opacity: [0.5, 0.5] }, DIMMED_FOR);
}
