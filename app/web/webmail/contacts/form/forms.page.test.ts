/*
 * Drives the person form and the group form in a browser page with clicks, keys and dropped files,
 * and checks the data that a save would send. The server is a fake one that a test answers by
 * hand, which lets it hold an upload open while a save is waiting. Both the server and the form
 * are module variables that are set anew before each test; the outer hook runs first, so the look
 * is in place when a form is built. Many expectations rest on the order of earlier steps in the
 * same test, so steps can't be moved freely.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setEnvironment } from '../../../ui/environment.ts';
import { redrawn } from '../../../ui/testWaits.ts';
import * as api from '../../api/api.ts';
import { FakeServer } from '../../api/calls/FakeServer.ts';
import { MailAddressStore } from '../../common/people/addresses/MailAddressStore.ts';
import { contact, group } from '../../common/people/pickers/testPeople.ts';
import { msg } from '../../frame/application/Msg.ts';
import { narrow } from '../../frame/shell/narrow/narrow.ts';
import '../../styles/client.css';
import { GroupEdit } from '../group/GroupEdit.ts';
import type { AbstractContactForm } from './AbstractContactForm.ts';
import { ContactEdit } from './ContactEdit.ts';

/**
 * The entries carry much that the rows don't show: extensions, a preferred flag, certificates, and
 * an address with nothing but a pobox. TypeCar isn't among the types that PHONE_ROWS lists either.
 */
const ASTRID: api.Contact = {
  id: 'astrid',
  commonName: 'Astrid Lund',
  firstName: 'Astrid',
  surName: 'Lund',
  birthDay: '19740215',
  isGalContact: true,
  emailAddresses: [
    { type: 'EmailCustom', address: 'a@x.org', isValidCertificate: true, extension: { groupId: 'g', label: 'Club' } },
    { type: 'EmailWork', address: 'b@x.org', preferred: true, isValidCertificate: true },
  ],
  phoneNumbers: [
    { type: 'TypeCar', number: '1' },
    { type: 'TypeMobile', number: '2' },
  ],
  postalAddresses: [
    { type: 'AddressOther', pobox: '112' },
    { type: 'AddressWork', street: 'Quay', pobox: '7', extendedAddress: 'B-204' },
  ],
};

let server: FakeServer;
let form: AbstractContactForm;

const field = (name: string) => page.getByRole('textbox', { name, exact: true });

beforeEach(() => {
  api.connection.http = server = new FakeServer();
  setEnvironment({ look: 'newer' });
});
afterEach(() => {
  // The narrow setting and the message box outlive the form, so they are put back for the next
  // test.
  form.destroy();
  narrow.set(false);
  msg().hide();
});

/** What a save hands to its writer; `isAccepted` is the server's answer. */
async function saved(isAccepted = true): Promise<api.Contact | undefined> {
  // Stays undefined when submit never calls the writer, which the last photo test relies on.
  let sent: api.Contact | undefined;
  await form.submit(async () => {
    sent = form.getData();
    return isAccepted ? { id: 'saved' } : undefined;
  });
  return sent;
}

describe('the form of a person', () => {
  beforeEach(() => {
    form = new ContactEdit().mount(document.body);
    form.setData(ASTRID);
  });

  function drop(...files: File[]): void {
    const dataTransfer = new DataTransfer();
    for (const file of files) dataTransfer.items.add(file);
    form.el.querySelector('.imageUploadField')?.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true }));
  }
  // The default size is still accepted, while one byte more is refused below. The content is all
  // zeros, so just the name and the size tell the files apart.
  const file = (name: string, size = 250_000) => new File([new Uint8Array(size)], name);
  // Answers the latest request, so an upload must be under way when this is called.
  const uploaded = (id: string) => server.last.answer({ fileUpload: { id, name: 'a.jpg' } });

  test('writes only what was changed; an edited list keeps all that its rows do not show', async () => {
    expect([form.isDirty(), await saved()]).toEqual([false, { commonName: 'Astrid Lund' }]);
    await expect.element(field('Work email')).toHaveAttribute('readonly');
    await field('Club').fill('c@x.org');
    await field('Street').fill('Pier');
    await page.getByLabelText('Birthday').first().clear();
    narrow.set(true);
    await field('Car').click();
    // Choosing Work fax adds a row after Car and moves the focus into it, so the 3 is typed there
    // and Tab then reaches Mobile.
    await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
    await page.getByRole('menuitem', { name: 'Work fax' }).click();
    await userEvent.keyboard('3{Tab}');
    await expect.element(field('Mobile')).toHaveFocus();
    await field('Mobile').clear();

    const { emailAddresses: [club, work] = [], phoneNumbers: [car] = [], postalAddresses: [box, quay] = [] } = ASTRID;
    // Car is unchanged and followed by the new fax number, while the emptied Mobile is gone. The
    // new address of Club loses its certificate but keeps its extension. The address with only a
    // pobox stays in the list although it has no row, and the cleared birthday is sent as an empty
    // text.
    expect(await saved()).toEqual({
      commonName: 'Astrid Lund',
      birthDay: '',
      emailAddresses: [{ ...club, address: 'c@x.org', isValidCertificate: false }, work],
      phoneNumbers: [car, { type: 'TypeWorkFax', number: '3', extension: { groupId: '', label: '' } }],
      postalAddresses: [box, { ...quay, street: 'Pier' }],
    });
  });

  test('can be saved again after a failure, also when all has been changed back', async () => {
    await field('First name').fill('Asta');
    // The full name is rebuilt from the changed first name and the loaded surname.
    expect(await saved(false)).toEqual({ firstName: 'Asta', commonName: 'Asta Lund' });
    await field('First name').fill('Astrid');
    // After the failure, the old name alone doesn't make the form unsavable again; loading the
    // contact anew does.
    expect(form.canSave).toBe(true);
    form.setData(ASTRID);
    expect(form.canSave).toBe(false);
  });

  test('offers the empty optional fields, and refuses a wrong address unless it came so', async () => {
    await page.getByRole('button', { name: 'Add Field' }).click();
    const offered = page.getByRole('menuitem').elements();
    expect(offered.map((item) => item.textContent?.trim())).toEqual([
      'Job title',
      'IM address',
      'Nickname',
      'Manager/Assistant',
    ]);
    // The third offer is Nickname. The next keys are typed without a click, so choosing it must
    // also put the focus in the new field.
    await userEvent.click(offered[2]);
    await userEvent.keyboard('Asta');
    expect(form.getData().nickName).toBe('Asta');
    await field('Club').fill('no address');
    expect([form.canSave, await form.mayBeSaved()]).toEqual([false, false]);
    msg().hide();
    // This text is no plain address, but it equals the loaded one, so the validator lets it pass
    // and another field can be saved.
    form.setData({ ...ASTRID, emailAddresses: [{ type: 'EmailOther', address: 'Asta <a@x.org>' }] });
    await field('First name').fill('Asta');
    expect([form.canSave, await form.mayBeSaved()]).toEqual([true, true]);
  });

  // A file named just jpg has no extension and is refused like the PNG.
  test.each([
    [[file('a.png')], 'The photo must be in JPG'],
    [[file('jpg')], 'The photo must be in JPG'],
    [[file('a.jpg', 250_001)], 'The photo exceeds the 256 kB limit'],
    [[file('a.jpg'), file('b.jpg')], 'Drag one photo only'],
  ])('a refused photo changes nothing (%#)', async (files, text) => {
    drop(...files);
    await redrawn();
    // The empty list of requests shows that a photo is refused before anything is uploaded.
    expect([msg().el.textContent, form.isDirty(), server.requests]).toEqual([expect.stringContaining(text), false, []]);
  });

  test('a save waits for the photo, and uploads it anew after a failure; the next contact never gets it', async () => {
    drop(file('a.JPEG'));
    // Not awaited yet: the save can't finish until the upload is answered on the next line, so
    // awaiting it here would hang.
    const first = saved(false);
    uploaded('one');
    expect((await first)?.photo?.id).toBe('one');
    // No file is dropped again. The form still holds the photo after the failed save, and sends it
    // in a new upload with a new id.
    const second = saved();
    uploaded('two');
    expect((await second)?.photo?.id).toBe('two');

    drop(file('late.jpg'));
    const third = saved();
    // The next contact is loaded while the save still waits for its photo. That save then never
    // reaches the writer, and neither the photo nor a change is left in the form.
    form.setData({ id: 'next' });
    expect([await third, form.isDirty(), form.getData().photo]).toEqual([undefined, false, undefined]);
  });
});

describe('the form of a group', () => {
  // The second address lets a search for lee@ show that the picked address is kept, together with
  // the id of the contact.
  const ann = contact('Ann Lee', 'ann@x.org', {
    id: 'ann',
    emailAddresses: [{ address: 'ann@x.org' }, { address: 'lee@x.org' }],
  });
  const crew = group('Crew', [contact('Pals', 'pal@x.org')]);
  const add = async (keys: string) => {
    await page.getByRole('combobox').click();
    await userEvent.keyboard(keys);
  };

  beforeEach(async () => {
    await MailAddressStore.getInstance().loadRecords([ann, crew, group('Crew and more', [crew]), group('Pals', [])]);
    form = new GroupEdit().mount(document.body);
    form.setData(crew);
  });

  test('takes picked and typed members at the top, each once', async () => {
    await add('lee@{Enter}pals{Enter}a@y.org, B <b@y.org>{Enter}a@y.org');
    expect(await form.mayBeSaved()).toBe(true);
    expect(form.getData().emailAddresses?.map(({ type, refId, address }) => `${type} ${refId} ${address}`)).toEqual([
      'EmailOther  a@y.org',
      'EmailOther  b@y.org',
      'RefDistributionList Pals ',
      'RefContact ann lee@x.org',
      'RefContact pal@x.org pal@x.org',
    ]);
  });

  test('the next name can be typed when one was removed with the mouse; who uses keys goes on removing', async () => {
    await add('a@y.org, b@y.org, c@y.org{Enter}');
    const remove = () => form.el.querySelector<HTMLElement>('.removeMember') ?? expect.unreachable();
    await userEvent.click(remove());
    // The click on the button has moved the focus to the text field, so these keys go there.
    await userEvent.keyboard('{Delete}lee@{Enter}');
    expect(form.getData().emailAddresses).toContainEqual(expect.objectContaining({ refId: 'ann' }));
    remove().focus();
    // Enter clicks the button with a detail of 0, so the focus goes to the button of the row that
    // moved up, not to the text field.
    await userEvent.keyboard('{Enter}');
    expect(document.activeElement).toBe(remove());
  });

  test('never offers itself or a group around it, also after Cancel; a new group is offered all', async () => {
    await add('x');
    expect([form.isDirty(), await form.mayBeSaved()]).toEqual([true, false]);
    msg().hide();
    form.reset();
    // Crew is the loaded group and the other match contains it, so neither is offered, and the
    // text alone is no address that could be added.
    await add('crew{Enter}');
    expect(form.getData()).toEqual({});
    // Without an id there is nothing to exclude, so Crew can be picked. Saving is still refused,
    // as the group has no name.
    form.setData({ type: 'ctDistributionList' });
    await add('crew{Enter}');
    expect([form.getData().emailAddresses?.[0].refId, await form.mayBeSaved()]).toEqual(['Crew', false]);
    await vi.waitFor(() => expect(msg().el.textContent).toContain('You cannot create group without name'));
  });
});
