/*
 * Shows the messages that the program puts before its user. Toasts and quota warnings are drawn
 * straight into the page, while those that cover or leave the page wait behind a button each. The
 * table of openers drives the buttons and is exported as well, so both ways run the same
 * functions. Before drawing, show fills the shared constants with a name and a version.
 */
import { Button } from '../../ui/buttons/Button.ts';
import { child, html } from '../../ui/render.ts';
import { About } from '../../webmail/frame/notices/about/About.ts';
import { PopupErrorController } from '../../webmail/frame/notices/errors/PopupErrorController.ts';
import { FormMsg } from '../../webmail/frame/notices/FormMsg.ts';
import { withRations } from '../../webmail/frame/notices/quota/QuotaInfo.ts';
import { QuotaWarning } from '../../webmail/frame/notices/quota/QuotaWarning.ts';
import { ReloginDialog } from '../../webmail/frame/notices/relogin/ReloginDialog.ts';
import { statusNotifier } from '../../webmail/frame/notices/status/StatusNotifier.ts';
import { createToast, type ToastValues } from '../../webmail/frame/notices/toasts/Toast.ts';
import { ToasterView } from '../../webmail/frame/notices/toasts/ToasterView.ts';
import { constants } from '../../webmail/frame/start/constants.ts';

export const title = 'Notices';
export const order = 80;

const LONG =
  'Die Verbindung zum Server ist unterbrochen. Ihre Arbeit bleibt erhalten und wird gesendet, sobald er antwortet.';
const TOASTS: ToastValues[] = [
  { msg: 'Make this your program for e-mail?', buttonText: 'Yes, please' },
  { msg: LONG, type: 'warning' },
  { msg: 'すべてのメールを読み込めませんでした。', type: 'error', icon: false },
];

/**
 * The view starts without content and gets its values through the model, which must be set before
 * the view is placed.
 */
const toast = (values: ToastValues) => {
  const view = new ToasterView();
  view.setModel(createToast('toast', values));
  return child(view);
};

/**
 * With a limit of 100 the space used equals the percentage. The calls with 82 and 100 therefore
 * show a mailbox just past the warning limit of 80 and one that is completely full.
 */
const quota = (percent: number) => {
  const warning = new QuotaWarning();
  warning.showWarning(withRations({ spaceLimit: 100, spaceUsed: percent, percentLimitForWarning: 80 }));
  return child(warning);
};

/**
 * Each key becomes the text of a button, so a new entry here needs no change in show. For about,
 * creating the object is the whole step; the relogin dialog has to be shown by a call.
 */
export const opens: Record<string, () => void> = {
  status: () => statusNotifier.notify('The contact “Ines Oyelaran-Castellanos” has been saved.'),
  about: () => void new About(),
  relogin: () => new ReloginDialog().show(),
  errorbar: () => PopupErrorController.open('The file “plan of the harbour.pdf” is larger than 50 MB.'),
  discard: () => FormMsg.showChangesWillBeLostConfirm(undefined),
};

export const show = () => {
  // This changes the object that the whole page shares, and the values stay after drawing, so that
  // a notice opened later by a click finds them too.
  Object.assign(constants, {
    fullName: 'Ines Oyelaran-Castellanos',
    productVersion: { productName: 'Halvern Quorvel', displayNumber: '1.0.0', build: 1 },
  });
  return html`
    ${TOASTS.map(toast)}
    <div class="gallery-panel">
      ${quota(82)}${quota(100)}
      ${Object.entries(opens).map(([name, open]) => {
        const button = new Button({ text: name });
        button.on('click', open);
        return child(button);
      })}
    </div>`;
};
