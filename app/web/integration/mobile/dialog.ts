/*
 * Runs the window in which the user ticks the folders for ActiveSync, and saves nothing itself. OK
 * joins the values of the ticked boxes and passes them to a function that the opening page has put
 * on its global object, then the window closes. The buttons are wired at once, while their texts
 * follow when the translations have loaded.
 */
import '../../webmail/styles/client.css';
import '../syncPages.css';
import { tr } from '../../webmail/locale/translate.ts';
import { type Languages, takeValues } from '../../webmail/login/serverValues.ts';
import { loadMainTexts } from '../../webmail/login/texts.ts';
import {
  descriptionOf,
  FOLDER_IDS,
  folderBoxes,
  onClick,
  type ParentPage,
  SET_FOLDERS,
  t_checkUncheckAll,
  writeTexts,
} from './formPage.ts';

onClick('t_btnCheckAll', () => t_checkUncheckAll(true));
onClick('t_btnUncheckAll', () => t_checkUncheckAll(false));
onClick('t_btnCancel', () => close());
onClick('t_btnOk', handOver);
addEventListener('keydown', ({ key }) => key === 'Escape' && close());
addEventListener('contextmenu', (event) => event.preventDefault());
t_setPlusMinusHandlers();

void loadMainTexts(takeValues<Languages>()).then(() =>
  writeTexts({
    description: descriptionOf('ActiveSync'),
    t_btnCheckAll: tr('Check all', 'settings'),
    t_btnUncheckAll: tr('Uncheck all', 'settings'),
    t_btnOk: tr('OK', 'common'),
    t_btnCancel: tr('Cancel', 'common'),
  }),
);

/** The page that has opened the dialog saves. While it is gone the dialog stays, so that nothing seems saved. */
function handOver(): void {
  const parent = parentPage();
  if (!parent?.t_getDataFromServer) return;
  // An unticked box gives an empty array, which flatMap drops. Ticked boxes with the values 3 and
  // 8 are sent as "3|8", and with no tick an empty string is sent.
  const ids = folderBoxes().flatMap(({ checked, value }) => (checked ? value : []));
  parent.t_getDataFromServer(SET_FOLDERS, [{ name: FOLDER_IDS, value: ids.join('|') }]);
  close();
}

function parentPage(): ParentPage | undefined {
  try {
    return opener?.t_getDataFromServer && !opener.closed ? opener : undefined;
  } catch {
    return undefined; // it shows another site by now
  }
}

/** All rows are in one list: a folded one hides the deeper rows after it. */
function t_setPlusMinusHandlers(): void {
  const rows = [...document.querySelectorAll<HTMLElement>('#t_folderTree [data-depth]')];
  const fold = () => {
    // Infinity means that no fold is open above the row. With depths 1, 2, 3, 1 and the first row
    // folded, 2 and 3 exceed 1 and are hidden, and the last row shows again and resets the limit.
    // Hidden rows leave the limit alone, so a fold inside a fold keeps its own state.
    let foldedAt = Number.POSITIVE_INFINITY;
    for (const row of rows) {
      const depth = Number(row.dataset.depth);
      row.hidden = depth > foldedAt;
      if (!row.hidden) foldedAt = row.querySelector('[aria-expanded=false]') ? depth : Number.POSITIVE_INFINITY;
    }
  };
  for (const mark of document.querySelectorAll('#t_folderTree [aria-expanded]')) {
    mark.addEventListener('click', () => {
      mark.ariaExpanded = String(mark.ariaExpanded !== 'true');
      fold();
    });
  }
}
