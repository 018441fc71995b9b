/*
 * Prepares a page on which a form with folder boxes is sent to the server and comes back with its
 * outcome. A tap anywhere in a row ticks its box, and the outcome is read from values that the
 * server has written into the page. Texts, links and outcome wait for the translations, as all of
 * them are built from translated texts.
 */
import '../../webmail/styles/client.css';
import '../syncPages.css';
import { tr } from '../../webmail/locale/translate.ts';
import { type Languages, takeValues } from '../../webmail/login/serverValues.ts';
import { loadMainTexts } from '../../webmail/login/texts.ts';
import { descriptionOf, folderBoxes, t_checkUncheckAll, writeTexts } from './formPage.ts';
import { type ServerMessage, translateMessage } from './StandaloneApi.ts';

/** What became of the form that was sent last. */
interface Values extends Languages {
  isSaved: boolean;
  error: ServerMessage;
}

const values = takeValues<Values>();

for (const box of folderBoxes().filter(({ disabled }) => !disabled)) {
  box.addEventListener('click', (event) => event.stopPropagation()); // else its row would change it back
  // The row passes the click on to the box, so the box changes and fires its events as if it had
  // been hit itself. Disabled boxes were filtered out, so their rows do nothing.
  box.closest('tr')?.addEventListener('click', () => box.click());
}

void loadMainTexts(values).then(() => {
  writeTexts({ description: descriptionOf('ActiveSync') });
  for (const button of document.querySelectorAll('form button')) button.textContent = tr('Save', 'common');
  for (const place of document.querySelectorAll('.checkLinks'))
    place.append(checkLink(tr('Check all', 'settings'), true), ' | ', checkLink(tr('Uncheck all', 'settings'), false));
  showOutcome();
});

function checkLink(text: string, isChecked: boolean): HTMLAnchorElement {
  const link = Object.assign(document.createElement('a'), { href: '#', textContent: text });
  link.addEventListener('click', (event) => {
    // Following "#" would change the address and scroll the page to its top.
    event.preventDefault();
    t_checkUncheckAll(isChecked);
  });
  return link;
}

function showOutcome(): void {
  const { error, isSaved } = values;
  const outcome = document.getElementById('outcome');
  // On a first visit, with nothing sent yet, neither value is set and the place for the outcome
  // stays hidden.
  if (!outcome || !(error || isSaved)) return;
  outcome.textContent = error ? translateMessage(error) : tr('Sync Folders settings saved', 'settings');
  outcome.classList.toggle('failed', Boolean(error));
  outcome.hidden = false;
  // After an error the address is kept, and the message isn't marked as outdated by later changes.
  if (error) return;
  history.replaceState(null, '', location.pathname); // a reload saves nothing
  // its place stays, so that no row moves away beneath the finger
  addEventListener('change', () => outcome.classList.add('outdated'));
}
