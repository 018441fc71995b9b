/*
 * Checks the text that ends up in `page.title` while modules, mail previews, the composer and the
 * About dialog take turns. The page is a plain object without `querySelector`, so the manager
 * assigns the title to it directly. Every test gets a new manager that has already entered the
 * mail module, and the order of the calls matters because the manager remembers what mail has to
 * go back to.
 */
import { beforeEach, expect, test } from 'vitest';
import { TitleManager } from './TitleManager.ts';

let page: { title: string };
let titles: TitleManager;
/**
 * The default differs from "#mail"; with that as the previous hash, entering mail returns early
 * and leaves the title alone.
 */
const goTo = (module: string, previousHash = '#other') => titles.pathChanged(module, undefined, previousHash);

beforeEach(() => {
  page = { title: 'Quorvel' };
  titles = new TitleManager(page);
  goTo('mail');
});

test('the unread messages stand before the title, in every module', () => {
  titles.setMailsUnread(3);
  expect(page.title).toBe('(3) Quorvel');
  goTo('calendar');
  expect(page.title).toBe('Calendar - (3) Quorvel');
  titles.setMailsUnread(0);
  expect(page.title).toBe('Calendar - Quorvel');
});

test('a message shows its subject, with the present count', () => {
  titles.setMailsUnread(5);
  titles.showEmailPreview('Plans');
  expect(page.title).toBe('(5) Quorvel - Plans');
  titles.setMailsUnread(0);
  expect(page.title).toBe('Quorvel - Plans');
  titles.folderChanged('mail');
  expect(page.title).toBe('Quorvel');
});

test('after a reply the message shown before gets its title back', () => {
  titles.showEmailPreview('Plans');
  titles.showNewMessage();
  expect(page.title).toBe('Email composer - New message');
  // The second call only changes the subject: the earlier preview is noted just when the composer
  // opens, so it survives for the return.
  titles.showNewMessage('Re: Plans');
  expect(page.title).toBe('Email composer - Re: Plans');
  titles.disableComposerState();
  expect(page.title).toBe('Quorvel - Plans');
});

test('the composer keeps its title while the user looks elsewhere', () => {
  titles.showNewMessage('Hello');
  goTo('contacts', '#mail/compose');
  titles.folderChanged('contacts'); // the first of the contacts
  titles.showNewMessage(); // the editor of a contact
  expect(page.title).toBe('Contacts - Quorvel');
  goTo('mail', '#contacts/edit/c1');
  // Coming back to mail with the composer open makes the manager skip one preview, this one.
  titles.showEmailPreview('behind the composer');
  expect(page.title).toBe('Email composer - Hello');

  goTo('calendar');
  goTo('mail', '#calendar');
  // Clears the skip left pending by the last return, so "Plans" is shown.
  titles.disableComposerState();
  titles.showEmailPreview('Plans');
  expect(page.title).toBe('Quorvel - Plans');
});

test('the About dialog has a title of its own until it closes', () => {
  titles.showAbout();
  expect(page.title).toBe('About dialog - About Halvern Quorvel®');
  goTo('mail', '#mail');
  expect(page.title).toBe('About dialog - About Halvern Quorvel®');
  titles.restoreTitle();
  expect(page.title).toBe('Quorvel');
});
