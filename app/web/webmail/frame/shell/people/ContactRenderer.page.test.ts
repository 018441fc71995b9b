/*
 * Draws people with `contactRenderer` in a real page and checks the resulting elements, along with
 * the records that `getRenderRecord` builds from loose data. The shared state is the `people`
 * object, whose two lookups some tests replace, and the look of the environment. Both are put back
 * after each test, so the order of the tests doesn't matter.
 */
import { afterEach, expect, test } from 'vitest';
import '../../../styles/client.css';
import { setEnvironment } from '../../../../ui/environment.ts';
import { type Markup, render } from '../../../../ui/render.ts';
import { contactRenderer, type RenderRecordOptions } from './ContactRenderer.ts';
import { PlainPerson } from './Person.ts';
import { people } from './people.ts';

/**
 * They can be taken off the instance because they are arrow functions in fields and keep their
 * `this`.
 */
const { getContactPhotoWithName, getPhotoTpl, getRenderRecord } = contactRenderer;
/**
 * Holds the two original functions, so it has to be built before a test assigns others to
 * `people`.
 */
const unknown = { getByEmail: people.getByEmail, getPhotoUrl: people.getPhotoUrl };

/**
 * The place is attached to the document because styles and sizes are computed only there.
 * Replacing the children leaves one drawing at a time in the page.
 */
function drawn(markup: Markup): HTMLElement {
  const place = document.createElement('div');
  document.body.replaceChildren(place);
  render(markup, place);
  return place;
}
/**
 * The inner element holds the letters and the picture; the size and the accessible name are on the
 * span around it.
 */
const box = (markup: Markup) => drawn(markup).querySelector<HTMLElement>('.clippingBox') ?? document.body;

afterEach(() => {
  Object.assign(people, unknown);
  setEnvironment({ look: 'newer' });
  document.body.replaceChildren();
});

test('an avatar shows the photo, else two letters, and nothing for who is not there yet', () => {
  expect(box(getPhotoTpl(new PlainPerson({ displayName: 'Red Blue' }))).textContent).toBe('RB');
  // The second argument marks the person as `phantom`, which suppresses the letters although there
  // is a name.
  expect(box(getPhotoTpl(new PlainPerson({ displayName: 'Red Blue' }, true))).textContent).toBe('');
  expect(box(getPhotoTpl(undefined, 20)).textContent).toBe('');
  const photo = box(getPhotoTpl(new PlainPerson({ displayName: 'Red', photoUrl: '/photo/1' }), 30));
  expect(photo.textContent).toBe('');
  expect(photo.style.backgroundImage).toBe('url("/photo/1")');
  // The markup sets the size only as `--photo:30px`, so the measured box also depends on the style
  // sheets.
  expect(photo.getBoundingClientRect()).toMatchObject({ width: 30, height: 30 });
});

test('a saved person without a name is a question mark in the older look only', () => {
  const nobody = new PlainPerson({});
  expect(box(getPhotoTpl(nobody)).textContent).toBe('');
  // The look is read at each drawing, so the same record now gives another result.
  setEnvironment({ look: 'older' });
  expect(box(getPhotoTpl(nobody)).textContent).toBe('?');
});

test('the address of a photo sets nothing but the photo', () => {
  // The quote and the bracket would end `url("…")` and let `color:red` become a declaration of its
  // own; the CSS escape and the line break are further ways out of the string.
  const photoUrl = '/a");color:red;x:url("\\22 b c\n';
  const { style } = box(getPhotoTpl(new PlainPerson({ photoUrl })));
  expect(style.color).toBe('');
  // The length of a style counts its declarations, here `background-image` alone.
  expect(style).toHaveLength(1);
  expect(style.backgroundImage).toContain('color:red');
});

test.each([
  [undefined, 'RE', 'noPhoto'],
  ['groupPhoto', '', 'groupPhoto'],
])('with the icon "%s" the avatar says "%s"', (icon, text, cls) => {
  const avatar = box(getPhotoTpl(new PlainPerson({ displayName: 'Red', icon })));
  expect(avatar.textContent).toBe(text);
  expect(avatar.classList.contains(cls)).toBe(true);
});

test('the status stands beside the name, and the address behind it where it says more', () => {
  const person = new PlainPerson({ displayName: '<b>Ann</b>', email: 'ann@example.org', status: 'invisible' });
  const drawing = drawn(getContactPhotoWithName(person, 36, true));
  expect(drawing.querySelector('.name')?.textContent).toBe('<b>Ann</b>');
  expect(drawing.querySelector('.name')?.getAttribute('title')).toBe('ann@example.org');
  expect(drawing.querySelector('.status.invisible')?.textContent).toBe('Offline');
  const unnamed = new PlainPerson({ displayName: 'a@b.org', email: 'a@b.org', status: 'never heard of' });
  expect(drawn(getContactPhotoWithName(unnamed, 36, true)).querySelector('[title]')).toBeNull();
});

test('whoever the chat knows is drawn by the live record, unless the caller wants a copy', () => {
  const live = new PlainPerson({ displayName: 'Live', email: 'ann@example.org', status: 'away' });
  people.getByEmail = (address) => (address === 'ann@example.org' ? live : undefined);
  const data = { address: 'ann@example.org', displayName: 'Ann' };
  expect(getRenderRecord(data)).toBe(live);
  // The data has no `mailAddress` of its own, so the wrapped `principal` is looked up instead.
  expect(getRenderRecord({ principal: { mailAddress: 'ann@example.org' } })).toBe(live);
  // The copy takes its name from the data and only its status from the live record.
  const copy = getRenderRecord(data, { forceFake: true, useRealStatusIfPossible: true });
  expect([copy.get('displayName'), copy.get('status')]).toEqual(['Ann', 'away']);
  expect(getRenderRecord(data, { forceFake: true }).get('status')).toBe('');
});

// The parts of a name win over `displayName`, and the empty middle name leaves no double blank. A
// contact without a name is called by its first address, while a list gets no address from its
// members.
test.each([
  [{ firstName: 'Ann', middleName: '', surName: 'Berg', displayName: 'x' }, 'Ann Berg', ''],
  [{ name: 'Ann', mailAddress: 'a@b.org' }, 'Ann', 'a@b.org'],
  [{ type: 'ctContact', emailAddresses: [{ address: 'a@b.org' }] }, 'a@b.org', 'a@b.org'],
  [{ type: 'ctDistributionList', commonName: 'Team', emailAddresses: [{ address: 'a@b.org' }] }, 'Team', ''],
])('%j is called "%s"', (data, name, email) => {
  const person = getRenderRecord(data);
  expect([person.get('displayName'), person.get('email')]).toEqual([name, email]);
});

test.each<[RenderRecordOptions, string]>([
  [{}, '/book'],
  [{ photoUrl: '' }, ''],
  [{ photoUrl: '/own' }, '/own'],
  [{ photoUrl: '/own', contactRecordId: 'tavrostorage://mail/b.org/bob/inbox/1' }, '/own?target-user=bob%40b.org'],
])('with %j the photo is "%s"', (options, photo) => {
  people.getPhotoUrl = () => '/book';
  expect(getRenderRecord({ address: 'a@b.org' }, options).get('photoUrl')).toBe(photo);
});
