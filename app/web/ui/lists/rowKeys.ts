import type { ListRecord } from './ListData.ts';
import type { RowView } from './RowView.ts';

const MOVING_KEYS = /^(?:Arrow|Page|Home$|End$)/;

/** Gives a list the keys that mean its rows, and shows where they have led. `isOn`: somebody else may pass them on. */
export function watchKeys<R extends ListRecord>(view: RowView<R>, isOn = true): void {
  const { el } = view;
  view.listen(el, 'keydown', (event) => {
    const title = view.lineOf(event.target as Node)?.line.group;
    if (title && event.target !== el && (event.key === 'Enter' || event.key === ' ')) {
      view.toggleGroup(title.name);
      event.preventDefault();
    } else if (event.target === el && view.isSelectable && !view.disabled && isOn) {
      if (view.handleKey(event)) event.preventDefault();
    }
  });
  view.listen(el, 'focus', () => el.classList.add('ownsFocus'));
  view.listen(el, 'blur', () => el.classList.remove('ownsFocus'));
  // `:focus-visible` goes on matching when people take up the mouse, since the list keeps the focus
  view.listen(el, 'keydown', ({ key }) => MOVING_KEYS.test(key) && el.classList.add('byKeys'), { capture: true });
  view.listen(el, 'keyup', ({ key }) => key === 'Tab' && el.classList.add('byKeys')); // it came from elsewhere
  view.listen(el, 'pointerdown', () => el.classList.remove('byKeys'), { capture: true });
}
