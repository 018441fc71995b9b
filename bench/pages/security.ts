/*
 * Times two fields in the page, a new password being typed and recipients being marked, and offers
 * both as `window.measure`. `timeOf` surrounds the work with the clock and includes drawing and
 * layout. The password runs come first and their field is destroyed before the recipients are
 * mounted.
 */
import '../../app/web/webmail/styles/client.css';
import { redraw } from '../../app/web/ui/redraw.ts';
import { MailAddressStore } from '../../app/web/webmail/common/people/addresses/MailAddressStore.ts';
import { certified, contact } from '../../app/web/webmail/common/people/pickers/testPeople.ts';
import { setConstants } from '../../app/web/webmail/frame/start/constants.ts';
import { MailAddressField } from '../../app/web/webmail/mail/composer/recipients/MailAddressField.ts';
import { NewPasswordField } from '../../app/web/webmail/settings/password/NewPasswordField.ts';
import { policyRules } from '../../app/web/webmail/settings/password/PasswordPolicy.ts';

/** Milliseconds of each run, with drawing and layout. */
export interface SecurityTimes {
  /**
   * Nine averages, each over 100 keys.
   */
  key: number[];
  /**
   * Nine runs, each over the same 200 recipients.
   */
  marking: number[];
}

const KEYS = 100;

function timeOf(work: () => void): number {
  const start = performance.now();
  work();
  redraw();
  document.body.getBoundingClientRect();
  return performance.now() - start;
}

function typePassword(): number[] {
  const userDetails = { fullName: 'Anna Berg', emails: ['anna.berg@north.example'] };
  setConstants({ userDetails, passwordPolicy: { isEnabled: true, minLength: 8 } }, 'newer');
  const field = new NewPasswordField({ rules: policyRules() }).mount(document.body);
  field.focus();
  // one key is shorter than the clock's step
  const typeAll = () => {
    // The text has 18 characters, so the remainder by 19 runs from the empty text to the whole one
    // and starts again. The inner `timeOf` is there for its drawing and layout after each key; its
    // result is dropped, and the outer one times the 100 keys together.
    for (let key = 0; key < KEYS; key++) timeOf(() => field.setValue('Quay-7-anna-lights'.slice(0, key % 19)));
  };
  const times = Array.from({ length: 9 }, () => timeOf(typeAll) / KEYS);
  field.destroy();
  return times;
}

async function markRecipients(): Promise<number[]> {
  const addresses = Array.from({ length: 25_000 }, (_, n) => `person${n}@x.org`);
  // Each 125th of 25,000 addresses gives 200 recipients.
  const recipients = addresses.filter((_, n) => n % 125 === 0);
  const field = new MailAddressField().mount(document.body);
  field.setValue(recipients.map((address) => ({ address })));
  field.setUseEncryption(true);
  const times: number[] = [];
  for (let run = 0; run < 9; run++) {
    // every mark changes in every run
    const contacts = addresses.map((address, n) =>
      contact(`Person ${n}`, address, (n + run) % 2 ? certified(address) : {}),
    );
    // Loading the contacts stays outside the clock; what is timed is `markCertificates` with the
    // drawing that follows.
    await MailAddressStore.getInstance().loadRecords(contacts);
    times.push(timeOf(() => field.markCertificates()));
  }
  return times;
}

Object.assign(window, {
  measure: async (): Promise<SecurityTimes> => ({ key: typePassword(), marking: await markRecipients() }),
});
