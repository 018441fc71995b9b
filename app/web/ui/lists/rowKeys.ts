import type { ListRecord } from './ListData.ts';
import type { RowView } from './RowView.ts';

const MOVING_KEYS = /^(?:Arrow|Page|Home$|End$)/;

/**
 * Makes a list react to the keys of its rows, and shows where they have led. `isOn` is false where another component
 * passes the keys on.
 */
export function watchKeys<R extends ListRecord>(view: RowView<R>, isOn = true): void {
  const { el, list } = view;
  view.listen(el, 'keydown', (event) => {
    const title = view.lineOf(event.target as Node)?.line.group;
    if (title && event.target !== list && (event.key === 'Enter' || event.key === ' ')) {
      view.toggleGroup(title.name);
      event.preventDefault();
    } else if (event.target === list && view.isSelectable && !view.disabled && isOn) {
      if (view.handleKey(event)) event.preventDefault();
    }
  });
  view.listen(list, 'focus', () => el.classList.add('ownsFocus'));
  view.listen(list, 'blur', () => el.classList.remove('ownsFocus'));
  // `:focus-visible` still matches after the user has gone back to the mouse, because the list keeps the focus
  view.listen(el, 'keydown', ({ key }) => MOVING_KEYS.test(key) && list.classList.add('byKeys'), { capture: true });
  view.listen(el, 'keyup', ({ key }) => key === 'Tab' && list.classList.add('byKeys')); // it came from elsewhere
  view.listen(el, 'pointerdown', () => list.classList.remove('byKeys'), { capture: true });
}
