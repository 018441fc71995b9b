/*
 * Takes Anna's contacts through their life on screen: creating, grouping, editing, copying,
 * moving, searching and deleting, also from the card of a mail's sender. The steps go through the
 * page, and `stored` then asks the server what has really been kept. In between, `fault` makes
 * chosen calls fail or wait, and calls made directly on the server stand for other clients. A held
 * call must be released before the journey can go on, so each hold is followed by its release.
 */
import type { Locator, Page } from 'playwright';
import { describe, expect, test } from 'vitest';
import type { ApiRecord } from '../app/web/webmail/api/catalogue/shape.ts';
import { drag } from './drag.ts';
import { useClient } from './journey.ts';
import { folder, folderId, pressArrived } from './mailbox.ts';

const client = await useClient();

const ANNA = 'anna.berg';
const FRIENDS = folderId('private-contacts');

const list = (page: Page) => page.getByRole('listbox', { name: 'Contacts' });
/**
 * Matches a part of the row's text in either case, and only rows that are drawn: one that is
 * scrolled far away isn't found.
 */
const row = (page: Page, text: string) => list(page).getByRole('option').filter({ hasText: text });
const selected = (page: Page) => list(page).getByRole('option', { selected: true });
const button = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * The name of the button differs between forms and looks. The pattern covers the whole name, so
 * that 'Save to my contacts' doesn't match.
 */
const save = (page: Page) => button(page, /^(Save|SAVE|Create)$/).click();
const confirm = (page: Page) =>
  button(page.getByRole('alertdialog'), /^(OK|Close)$/)
    .last()
    .click();
/**
 * Strikes calls of the named method, and must be set before the step that makes the call. An error
 * is used up by one call, which is why a second attempt below succeeds; a hold lasts until
 * 'release'.
 */
const fault = (method: string, kind: object) => client.side('fault', { ...kind, match: { method } });

/** The complete contacts of a folder whose names hold a text. */
async function stored(folder: string, text = ''): Promise<ApiRecord<'Contact'>[]> {
  // The first call gives the names to filter by, the second the complete records for the ids that
  // are left.
  const { list }: { list: ApiRecord<'Contact'>[] } = await client.as(ANNA, 'Contacts.getFromCache', {
    folderIds: [folder],
  });
  // A contact without a `commonName` is left out even for the empty text, because `undefined`
  // isn't true.
  const ids = list.filter(({ commonName }) => commonName?.includes(text)).map(({ id }) => id);
  return (await client.as(ANNA, 'Contacts.getById', { ids })).result;
}

async function open(webmailVersion: number, hash: string): Promise<Page> {
  // Comes before the sign-in, so that the page starts in the wanted look.
  await client.as(ANNA, 'Session.setSettings', { settings: { webmail: { webmailVersion } } });
  return client.signIn(ANNA, hash);
}

// The same journey runs in both looks, on the same server data; `look` covers the places where
// they differ.
describe.each([
  ['newer', 3],
  ['older', 2],
] as const)('in the %s look', (look, version) => {
  const edit = (page: Page) => button(page, look === 'newer' ? 'Edit Info' : 'Edit').click();

  test('a contact is created, grouped, edited, copied and deleted, and no failure costs a word', async () => {
    // Empties the folder of what an earlier run has left: `stored(FRIENDS)` is later expected to
    // hold exactly one contact.
    await client.as(ANNA, 'Folders.clearToItemId', { itemId: FRIENDS });
    const page = await open(version, '#contacts');
    const members = async () =>
      (await stored(FRIENDS, 'Crew'))[0]?.emailAddresses?.map((one) => `${one.name} ${one.address}`);

    // keys reach rows that aren't drawn
    await row(page, 'Book club').click();
    await page.keyboard.press('End');
    // The total comes from the attribute, as counting the rows would give only those that are
    // drawn. End must select the row whose position equals it.
    const count = await list(page).getByRole('option').first().getAttribute('aria-setsize');
    await expect.poll(() => selected(page).getAttribute('aria-posinset')).toBe(count);
    await page.keyboard.press('Control+a');
    await page.getByText(`${count} items selected`).waitFor();

    await folder(page, 'Friends').click();
    await page.getByText('No contacts').waitFor();
    // an empty folder can begin with a group
    await button(page, /^New [Gg]roup$/).click();
    await field(page, 'Group name').waitFor();
    await button(page, 'Cancel').click();
    await button(page, 'New Contact').click();
    // Markup in a name has to appear as plain text: the heading is later looked for with its angle
    // brackets.
    await field(page, 'First name').fill('<b>Ida</b>');
    await field(page, 'Last name').fill('Zorn');
    await field(page, 'Work email').fill('ida@x.org');
    // Opens the menu of the focused field. Choosing 'Home email' must put the focus into a new
    // field, as the address is typed without a click.
    await page.keyboard.press('Alt+ArrowDown');
    await page.getByRole('menuitem', { name: 'Home email' }).click();
    await page.keyboard.type('zorn@x.org');
    // A screenshot serves as a real JPEG, without a picture file beside the tests.
    const buffer = await page.screenshot({ type: 'jpeg', clip: { x: 0, y: 0, width: 64, height: 64 } });
    await page
      .locator('.contactsEditor input[type=file]')
      .setInputFiles({ name: 'ida.jpg', mimeType: 'image/jpeg', buffer });
    // The first Save fails and its message is closed; the second has to work with the form as it
    // was left.
    await fault('Contacts.create', { kind: 'error', code: 2001 });
    await save(page);
    await confirm(page);
    await save(page);
    await page.getByRole('heading', { name: '<b>Ida</b> Zorn' }).waitFor();
    const [ida, ...doubles] = await stored(FRIENDS);
    // Two addresses and the photo have survived the failure, and the failed attempt hasn't left a
    // second contact.
    expect([ida.emailAddresses?.length, ida.photo?.url, doubles]).toEqual([2, expect.stringContaining('/photo/'), []]);

    // the server forgets an uploaded photo with the session, and one Save is still enough
    await row(page, 'Zorn').click(); // for a moment, commands don't mean what the list has selected by itself
    await edit(page);
    // Of another size than the first, so that it is another picture.
    const other = await page.screenshot({ type: 'jpeg', clip: { x: 0, y: 0, width: 96, height: 96 } });
    const chooser = page.locator(look === 'newer' ? '.contactSummary' : '.contactsEditor').locator('input[type=file]');
    // The form can be visible and still be inert; the file is chosen only when it takes input.
    await page.locator('.contactEdit:visible:not([inert])').waitFor();
    // The wait for the answer starts together with the choice, since a quick upload could
    // otherwise be over before anybody listens.
    await Promise.all([
      page.waitForResponse(/upload/),
      chooser.setInputFiles({ name: 'new.jpg', mimeType: 'image/jpeg', buffer: other }),
    ]);
    let hasExpired = false;
    await page.route('**/jsonrpc/**', async (route) => {
      // Ends the session at the last moment, when the photo has been uploaded and the first
      // Contacts.set is on its way. The flag lets the repeated call pass after the new sign-in.
      if (route.request().postData()?.includes('"Contacts.set"') && !hasExpired) {
        hasExpired = true;
        await client.side('session', { user: ANNA, do: 'expire' });
      }
      await route.fallback();
    });
    await save(page);
    await page.getByRole('dialog', { name: 'Your session has expired' }).getByLabel('Password:').fill(client.password);
    await page.keyboard.press('Enter');
    // There was a photo before, so its mere presence would prove nothing: the address has to
    // differ.
    await expect.poll(async () => (await stored(FRIENDS))[0].photo?.url).not.toBe(ida.photo?.url);
    await field(page, 'First name').waitFor({ state: 'hidden' });
    const [{ photo }] = await stored(FRIENDS);

    await button(page, /^New [Gg]roup$/).click();
    await field(page, 'Group name').fill('Crew');
    await page.keyboard.press('Tab');
    await page.keyboard.type('ida@x\nplain@y.org\n');
    await save(page);
    await expect.poll(members).toEqual(['undefined plain@y.org', '<b>Ida</b> Zorn ida@x.org']);
    await selected(page).getByText('Crew').waitFor();

    // another client's change reaches the list, and neither the open form nor the save undoes it
    await row(page, 'Zorn').click();
    await page.getByRole('heading', { name: 'Zorn' }).waitFor();
    await edit(page);
    await field(page, 'First name').fill('Ida');
    await field(page, 'Work email').fill('ida@new.org');
    // Changes the contact behind the open form, in a field that the form hasn't touched. The later
    // save must keep 'North' as well as the new name and address.
    await client.as(ANNA, 'Contacts.set', { contacts: [{ id: ida.id, companyName: 'North' }] });
    await client.as(ANNA, 'Contacts.create', { contacts: [{ folderId: FRIENDS, surName: 'Abel' }] });
    // The older look is asked for this row only after the save.
    if (look === 'newer') await row(page, 'Abel').waitFor();
    await fault('Contacts.set', { kind: 'lost' });
    await save(page);
    await confirm(page);
    await save(page);
    // The group has to follow the contact: its member shows the new name and address though the
    // group itself wasn't edited.
    await expect.poll(members).toContain('Ida Zorn ida@new.org');
    expect(await stored(FRIENDS, 'Zorn')).toMatchObject([{ companyName: 'North', photo }]);
    await selected(page).getByText('Zorn').waitFor();
    await row(page, 'Abel').waitFor();

    await button(page, /^Sort by/).click();
    await page.getByRole('menu').getByText('Name').click();
    await expect
      .poll(() => list(page).locator('[role=option] .name').allInnerTexts())
      .toEqual(['Crew', 'Ida Zorn', 'Abel']);

    // With `true` the drag copies, without it it moves. Friends holds Crew, Zorn and Abel; the
    // copy leaves all three, and moving Abel leaves two.
    await drag(row(page, 'Zorn'), folder(page, 'Partners'), true);
    await expect.poll(() => stored(folderId('partners'), 'Zorn')).toHaveLength(1);
    await drag(row(page, 'Abel'), folder(page, 'Partners'));
    await expect.poll(() => stored(FRIENDS)).toHaveLength(2);
    await row(page, 'Zorn').click();
    await page.keyboard.press('Delete');
    // Deleting the contact also takes it out of the group, where the bare address remains.
    await expect.poll(members).toEqual(['undefined plain@y.org']);
    await selected(page).getByText('Crew').waitFor();
    await page.getByRole('link', { name: 'ida@new.org' }).waitFor({ state: 'hidden' });

    // a contact that fails to load isn't shown as the one before
    await folder(page, 'Partners').click();
    await row(page, 'Abel').click();
    await page.getByRole('heading', { name: 'Abel' }).waitFor();
    // Hits the loading of the contact that End selects; 'Try again' must then show that one, not
    // Abel.
    await fault('Contacts.getById', { kind: 'error', code: 2001 });
    await page.keyboard.press('End');
    await button(page, 'Try again').click();
    await page.getByRole('heading', { name: await selected(page).locator('.surName').innerText() }).waitFor();

    // nor does that one come back for a moment after several were marked
    await page.keyboard.press('Control+a');
    await page.getByText('items selected').waitFor();
    // Holds the answer back, so that the state while loading lasts long enough to be looked at.
    await fault('Contacts.getById', { kind: 'hold' });
    await list(page).getByRole('option').nth(3).click();
    await page.locator('.contactView').getByText('Loading…').waitFor();
    expect(await page.locator('.contactView').getByRole('heading').count()).toBe(0);
    await client.side('fault', { kind: 'release' });
  });
});

test('senders and attached cards become contacts, which are edited from their card', async () => {
  const page = await open(3, '');
  const mine = (text: string) => stored(folderId('contacts'), text);
  // Waits for the heading, so that the commands on the card meet the sender of this mail and not
  // of the one before.
  const read = async (mail: object, subject: string) => {
    await client.side('deliver', { to: ANNA, ...mail });
    await pressArrived(page, page.getByRole('option').filter({ hasText: subject }).first());
    await page.getByRole('heading', { name: subject }).waitFor();
  };
  const chooseOnCard = async (command: string) => {
    await page.locator('.emailPreview .from').getByRole('button').press('Enter');
    await button(page.locator('.contactsMenu'), 'More').click();
    await page.getByRole('menuitem', { name: command }).click();
  };

  await read(
    { mail: { subject: 'From far away', from: { name: 'Nia "N" Voss', address: 'nia@far.example' } } },
    'From far away',
  );
  await chooseOnCard('Save to my contacts');
  await page.getByText('Contact Nia "N" Voss has been created.').waitFor();
  await chooseOnCard('Edit contact');
  await field(page, 'Company').fill('Far Ltd');
  // Escape on a changed form asks first, and Save in that question has to store the company.
  await page.keyboard.press('Escape');
  await button(page.getByRole('alertdialog'), 'Save').click();
  await expect.poll(() => mine('Voss')).toMatchObject([{ commonName: 'Nia "N" Voss', companyName: 'Far Ltd' }]);

  // a contact in Ben's folder stays as it is, and Anna gets a copy
  const consultants = folderId('consultants', 'ben.ortiz');
  // The sender of the mail below has this address but is only called 'Sol': name and comment in
  // Anna's copy can come only from Ben's contact.
  const sol = { commonName: 'Sol Ek', firstName: 'Sol', surName: 'Ek', comment: 'Call first' };
  const address = 'sol@far.example';
  await client.as('ben.ortiz', 'Contacts.create', {
    contacts: [{ ...sol, folderId: consultants, emailAddresses: [{ address }] }],
  });
  await read({ mail: { subject: 'Solar panels', from: { name: 'Sol', address } } }, 'Solar panels');
  await chooseOnCard('Edit contact');
  await field(page, 'Mobile').fill('123');
  await save(page);
  await expect.poll(() => mine('Sol Ek')).toMatchObject([{ ...sol, phoneNumbers: [{ number: '123' }] }]);
  // The number that was added must be in Anna's copy alone.
  expect(await stored(consultants, 'Sol Ek')).toMatchObject([{ phoneNumbers: [] }]);

  await read({ kind: 'vCard' }, 'My card');
  await page.getByText('Gunnar Moe.vcf').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Save to Contacts' }).click();
  await expect.poll(() => mine('Gunnar Moe')).toMatchObject([{ companyName: 'Boatyard Moe & Sons' }]);

  // Ben's contacts can be read to the last field, but not saved
  await page.goto(`${client.origin}/webmail/#contacts`);
  await folder(page, 'Consultants').click();
  // The first key is pressed in the list and has to open the search without getting lost: with the
  // rest, it looks for 'sol@far'.
  await list(page).press('s');
  await page.keyboard.type('ol@far\n');
  await button(page, 'Edit Info').click();
  expect(await field(page, 'Notes').inputValue()).toBe('Call first');
  // Looked at after the notes have been read, when the form is there: a count doesn't wait, and
  // would be 0 too early as well.
  expect(await button(page, /^(SAVE|Change photo)$/).count()).toBe(0);

  // a changed form gives way to another row or folder only after a question
  const answer = (text: string) => button(page.getByRole('alertdialog'), text).click();
  await folder(page, 'My contacts').click();
  await list(page).press('v');
  await page.keyboard.type('oss\n');
  await row(page, 'Nia "N"').click();
  await page.getByRole('heading', { name: 'Nia "N" Voss' }).waitFor();
  await list(page).press('Escape');
  await button(page, 'Edit Info').click();
  await field(page, 'Company').fill('Near Ltd');
  // Three ways out of the question follow: Cancel stays on the row, Save stores 'Near Ltd' and
  // moves on, Discard drops 'Unwanted' and opens the other folder.
  await list(page).press('ArrowUp');
  await answer('Cancel');
  await selected(page).getByText('Nia "N"').waitFor();
  await list(page).press('ArrowUp');
  await answer('Save');
  await expect.poll(() => mine('"N" Voss')).toMatchObject([{ companyName: 'Near Ltd' }]);
  await page.getByRole('heading', { name: 'Nia "N" Voss' }).waitFor({ state: 'hidden' });
  await list(page).press('ArrowDown');
  await page.getByRole('heading', { name: 'Nia "N" Voss' }).waitFor();
  await button(page, 'Edit Info').click();
  await field(page, 'Company').fill('Unwanted');
  await folder(page, 'Consultants').click();
  await answer('Discard');
  await page.getByRole('treeitem', { name: 'Consultants', selected: true }).waitFor();
  await field(page, 'Company').waitFor({ state: 'hidden' });

  // a changed form stays when somebody else's change takes its contact out of the search
  await folder(page, 'My contacts').click();
  await list(page).press('v');
  await page.keyboard.type('est\n');
  await row(page, 'Vestli').click();
  await page.getByRole('heading', { name: 'Cato Vestli' }).waitFor();
  await button(page, 'Edit Info').click();
  await field(page, 'Company').fill('Kept');
  const [{ id }] = await mine('Cato Vestli');
  // Without the surname and the addresses nothing matches 'vest' any more, so the row leaves the
  // list while its form is open. The id was fetched before, since the old name no longer finds the
  // contact.
  await client.as(ANNA, 'Contacts.set', {
    contacts: [{ id, surName: 'Li', commonName: 'Cato Li', emailAddresses: [] }],
  });
  await row(page, 'Vestli').waitFor({ state: 'hidden' });
  await save(page);
  await expect.poll(() => mine('Cato Li')).toContainEqual(expect.objectContaining({ id, companyName: 'Kept' }));
});

test('who wants a new contact while the last one is being saved gets the form after that, unless he goes elsewhere', async () => {
  const page = await open(3, '#contacts');
  // Keeps the save waiting while 'New Contact' is pressed and `meanwhile` runs, then lets it end.
  // Waiting for 'Saving…' makes sure that the press falls into that time.
  const saveSlowly = async (name: string, meanwhile: () => Promise<void>) => {
    await field(page, 'Last name').fill(name);
    await fault('Contacts.create', { kind: 'hold' });
    await save(page);
    await page.getByText('Saving…').waitFor();
    await button(page, 'New Contact').click();
    await meanwhile();
    await client.side('fault', { kind: 'release' });
  };
  await folder(page, 'Friends').click();
  await button(page, 'New Contact').click();
  await saveSlowly('Quist', async () => {});
  // An empty field shows that the new form has replaced that of Quist; the typing then proves that
  // its first name has the focus.
  await expect.poll(() => field(page, 'Last name').inputValue()).toBe('');
  await page.keyboard.type('Next');
  expect(await field(page, 'First name').inputValue()).toBe('Next');

  // Leaving for another folder cancels the wish for a new form, but not the save: the contact
  // still arrives in Friends.
  await saveSlowly('Rask', () => folder(page, 'Partners').click());
  await page.getByRole('treeitem', { name: 'Partners', selected: true }).waitFor();
  await field(page, 'Last name').waitFor({ state: 'hidden' });
  expect(await stored(FRIENDS, 'Next Rask')).toHaveLength(1);
});

test('a contact that moves with its new name comes into view, but not for who has scrolled on', async () => {
  const page = await open(3, '#contacts');
  // The save is held so that `meanwhile` runs before the row moves; the heading with the new name
  // tells that the change has come through.
  const rename = async (name: string, meanwhile = async () => {}) => {
    await button(page, 'Edit Info').click();
    await field(page, 'Last name').fill(name);
    await fault('Contacts.set', { kind: 'hold' });
    await save(page);
    await page.getByText('Saving…').waitFor();
    await meanwhile();
    await client.side('fault', { kind: 'release' });
    await page.getByRole('heading', { name }).waitFor();
  };
  await list(page).getByRole('option').nth(10).click();
  await rename('Zzz');
  await selected(page).getByText('Zzz').waitFor();
  await rename('Aaa', async () => {
    const first = list(page).getByRole('option').first();
    // The position of the first drawn row tells whether the list has scrolled. The save is
    // released only after it has changed, or the scrolling might come too late to count.
    const before = await first.getAttribute('aria-posinset');
    await list(page).hover();
    await page.mouse.wheel(0, -2000);
    await expect.poll(() => first.getAttribute('aria-posinset')).not.toBe(before);
  });
  await button(page, 'Edit Info').waitFor();
  // Only drawn rows are counted, so 0 means that the list has stayed where it was scrolled to. The
  // wait before gives the view time to finish, as a count doesn't wait.
  expect(await selected(page).count()).toBe(0);
});

test('who presses "Edit Info" right after another row never gets the form of the contact before', async () => {
  const page = await open(3, '#contacts');
  await list(page).getByRole('option').nth(10).click();
  const edit = await button(page, 'Edit Info').elementHandle();
  const other = list(page).getByRole('option').nth(11);
  // Both events are sent within one call in the page, so that no answer of the server can come
  // between them. The button must already lie in an inert part by then, before the other contact
  // has loaded.
  const isHeldBack = await other.evaluate((row, edit) => {
    row.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    edit?.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: 800 }));
    return edit?.matches('[inert] *');
  }, edit);
  expect(isHeldBack).toBe(true);
});
