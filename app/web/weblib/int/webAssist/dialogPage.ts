/*
 * Builds the dialog's HTML as one string from a report, with the styles inlined. The report's
 * values go into hidden inputs, one for each name in `REPORT_FIELDS`, so the form posts them along
 * with the comment and the email address. Nothing here reacts to the user: the buttons and
 * switchable parts only carry ids by which a script can find them. Text from `tr` is encoded here
 * before it goes in, while that from `t_tr` is inserted as it comes.
 */
import { t_htmlEncode, t_tr, tr } from '../../../webmail/locale/translate.ts';
import styles from './dialog.css?inline';
import { REPORT_FIELDS, type Report } from './report.ts';

/** Set by the maker of a build. */
const { VITE_REPORT_SERVICE = '/report/', VITE_REPORT_HELP = '/help/' }: Partial<Record<string, string>> =
  import.meta.env ?? {};

/**
 * Drawn for the 24 by 24 `viewBox` of the icon below. The last stroke, 0.01 long, is the dot of
 * the "i". Goes into the page as markup, unencoded.
 */
const INFO_ICON = '<circle cx="12" cy="12" r="10"/><path d="M12 16v-4M12 8h.01"/>';

/**
 * Returns plain text, which must be encoded before it goes into HTML. The module fills %1, so
 * 'Test' gives "Test error" in English.
 */
export const titleOf = ({ module }: Report): string =>
  tr('%1 error', 'common', { t_args: [module], t_comment: "title of an error report; %1 is the product's name" });

/** The whole page of the dialog. It fetches nothing, so it also shows when the server is gone. */
export function t_windowContent(report: Report): string {
  const title = t_htmlEncode(titleOf(report));
  // a blank window has no address against which others could be resolved
  const absolute = (address: string) => t_htmlEncode(new URL(address, location.href).href);
  // Only `send` lacks a type, which makes it the submit button; the others must keep
  // `type="button"` or they would send the form. The switch-off checkbox has no name, and the
  // details stand outside the form, so neither is posted. Encoding keeps a message such as
  // `"><b>first` inside its `value` attribute. `String` turns numbers into text, and a missing
  // value into "undefined".
  return `<!doctype html>
<html lang="${t_htmlEncode(document.documentElement.lang || 'en')}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>${styles}</style>
<div id="mainWindow" role="dialog" aria-modal="true" aria-labelledby="dialogHeader" aria-describedby="topDescription">
  <header><h1 id="dialogHeader">${title}</h1><p id="failure" role="alert"></p></header>
  <form method="post" action="${absolute(VITE_REPORT_SERVICE)}">
    <div id="formContent">
      <div id="topDescription">
        <p>
          ${t_tr('An unexpected error occurred in %1.', 'common', { t_args: [report.module] })}
          <b>${t_tr('Other %1 operations are not affected.', 'common', { t_args: [report.productName] })}</b>
          ${t_tr('Please tell Dedov Technologies about the problem to help fix it.', 'common')}
        </p>
        <p class="hint">
          <svg viewBox="0 0 24 24" role="img" aria-label="${t_htmlEncode(tr('Info', 'common', { t_comment: 'name of an icon' }))}">${INFO_ICON}</svg>
          <span>
            ${t_tr("Some errors can be caused by browser's extensions.", 'common')}
            <a href="${absolute(VITE_REPORT_HELP)}" target="_blank" rel="noopener">${t_tr('Learn more…', 'common')}</a>
          </span>
        </p>
      </div>
      <label>
        ${t_tr('What were you doing when the problem happened? (optional)', 'common')}
        <textarea id="userComment" name="userComment"></textarea>
      </label>
      <label class="row">
        ${t_tr('Email address (optional):', 'common')}
        <input id="userEmail" name="userEmail" type="text" inputmode="email" autocomplete="email">
      </label>
      <label id="switchOffContainer" class="row">
        <input id="t_switchOffWebAssist" type="checkbox">${t_tr('Do not report problems in future.', 'common')}
      </label>
      <p id="switchOffText" class="hint" hidden>
        ${t_tr('Error reporting cannot be turned off in this version.', 'common')}
      </p>
    </div>
    <footer>
      <button id="showData" type="button">${t_tr('Show Data', 'common')}</button>
      <button id="send">${t_tr('Send Report', 'common')}</button>
      <button id="cancel" type="button">${t_tr('Cancel', 'common')}</button>
    </footer>
    ${REPORT_FIELDS.map((name) => `<input type="hidden" name="${name}" value="${t_htmlEncode(String(report[name]))}">`).join('')}
  </form>
</div>
<div id="detailsWindow" role="dialog" aria-modal="true" aria-labelledby="detailsHeader" hidden>
  <header><h1 id="detailsHeader">${t_tr('Problem Details', 'common')}</h1></header>
  <textarea id="detailInfo" aria-labelledby="detailsHeader" readonly></textarea>
  <footer id="detailsFooter"><button id="back" type="button">${t_tr('Back', 'common')}</button></footer>
</div>
</html>`;
}
