/*
 * Shows how people are pictured: by name alone, with a photo, with an icon, as a new person and
 * with no person at all, then in several sizes and with each status, and last two colour pickers.
 * All pictures come from the shared contact renderer, which gets plain person objects made on the
 * spot.
 */
import type { Component } from '../../ui/Component.ts';
import { child, html } from '../../ui/render.ts';
import { ColorPicker } from '../../webmail/frame/shell/ColorPicker.ts';
import { contactRenderer } from '../../webmail/frame/shell/people/ContactRenderer.ts';
import { PlainPerson } from '../../webmail/frame/shell/people/Person.ts';
import { THEME_COLORS } from '../../webmail/styles/themes.ts';

export const title = 'People and colours';
export const order = 70;

/**
 * The order counts: the first four names are paired with the sizes and the first five with the
 * statuses. The last name begins with a letter that takes two UTF-16 units, so cutting off one
 * unit would break it.
 */
const NAMES = [
  'Nadia Ferrand',
  'Per',
  'Ines Oyelaran-Castellanos',
  '佐藤 美咲',
  'مريم الحسن',
  'build@example.org',
  '𝒜da',
];
/**
 * A picture inside the address itself needs no request. The colours write # as %23, because a bare
 * # would begin the fragment and cut the picture off.
 */
const PHOTO =
  'data:image/svg+xml,%3Csvg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"%3E%3Cpath fill="%23d9a" d="M0 0h9v9H0z"/%3E%3Ccircle fill="%23fec" cx="4.5" cy="3.6" r="1.7"/%3E%3Cpath fill="%23358" d="M1 9a3.5 3 0 0 1 7 0"/%3E%3C/svg%3E';
const STATUSES = ['available', 'away', 'dnd', 'offline', ''];
/**
 * Taken off the renderer, these functions are called without it as their this.
 */
const { getContactPhotoWithName, getPhotoTpl } = contactRenderer;

/**
 * Sizes and statuses are matched by index, so 45 goes with dnd. In the row with names, odd places
 * get the photo: away and offline have one, the others do not.
 */
export const show = () => {
  const chosen = new ColorPicker({ colors: THEME_COLORS, value: '5DB559', label: 'Theme' });
  const off = new ColorPicker({ colors: THEME_COLORS.slice(0, 5), disabled: true, label: 'Theme' });
  return html`
    <div class="gallery-panel">
      ${NAMES.map((displayName) => getPhotoTpl(new PlainPerson({ displayName }), 40))}
      ${getPhotoTpl(new PlainPerson({ displayName: 'Photo', photoUrl: PHOTO }), 40)}
      ${getPhotoTpl(new PlainPerson({ displayName: 'Team', icon: 'groupPhoto' }), 40)}
      ${getPhotoTpl(new PlainPerson({ displayName: 'New' }, true), 40)} ${getPhotoTpl(undefined, 40)}
    </div>
    <div class="gallery-panel">
      ${[24, 32, 45, 72].map((size, n) =>
        getPhotoTpl(new PlainPerson({ displayName: NAMES[n], status: STATUSES[n] }), size),
      )}
      ${STATUSES.map((status, n) =>
        getContactPhotoWithName(
          new PlainPerson({ displayName: NAMES[n], status, email: 'a@example.org', photoUrl: n % 2 ? PHOTO : '' }),
          36,
          true,
        ),
      )}
    </div>
    <div class="gallery-panel">${[chosen, off].map((picker: Component) => child(picker))}</div>`;
};
