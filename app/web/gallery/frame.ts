/*
 * Starts the mail frame with made-up data in place of a server's answer. The order matters:
 * `dress` writes the look to the root element, the look chooses the themes and goes into the
 * environment, the constants and settings are filled, and only then are the view and its demo
 * mailbox made, since they read all of these. At the end the mail module is opened and the
 * counters are set.
 */
import '../webmail/styles/client.css';
import { setEnvironment } from '../ui/environment.ts';
import { QuickSearch } from '../webmail/frame/search/QuickSearch.ts';
import { type Person, PlainPerson } from '../webmail/frame/shell/people/Person.ts';
import { people } from '../webmail/frame/shell/people/people.ts';
import { createMainView } from '../webmail/frame/shell/Viewport.ts';
import { constants, setConstants } from '../webmail/frame/start/constants.ts';
import { settings } from '../webmail/frame/start/SettingsManager.ts';
import { themesOf } from '../webmail/styles/themes.ts';
import { dress } from './dress.ts';
import { DemoMail } from './frame/DemoMail.ts';

// The frame with a mailbox in it and no server: ?look=older&mode=dark&preview=bottom&plain (without what comes later)&long (words of other languages)
const address = new URL(location.href);
const { searchParams } = address;
const isPlain = searchParams.has('plain');
const isLong = searchParams.has('long');
dress(address);
/**
 * Any other value, such as `?look=blue`, counts as newer here.
 */
const look = document.documentElement.dataset.look === 'older' ? 'older' : 'newer';
const record = {
  userDetails: {
    fullName: isLong ? 'Ines Oyelaran-Castellanos von der Weidenstrasse' : 'Mirela Okonkwo',
    loginName: 'mirela',
    emails: ['mirela@example.org'],
  },
  constants: { THEMES: themesOf(look), IS_INSTANT_MESSAGING_ENABLED: !isPlain },
  settings: {
    webmail: { webmailVersion: look === 'older' ? 2 : 3, userStyle: themesOf(look)[0].file, im: { enabled: true } },
  },
};
setEnvironment({ look });
setConstants(record, look);
// The hooks stand in for the server: inline attachment paths stay as they are, and saving a
// setting does nothing.
settings.start({
  record,
  hooks: { getInlineAttachmentPath: (url) => url, settingsManagerSave: () => undefined as never },
});
const statuses: Record<string, string> = {
  mirela: 'available',
  nadia: 'available',
  tomasz: 'away',
  ines: 'dnd',
  per: 'offline',
};
if (!isPlain) {
  people.getByEmail = (email): Person | undefined => {
    const status = statuses[email.split('@')[0]];
    const displayName = email.startsWith('mirela') ? constants.fullName : email;
    return status ? new PlainPerson({ email, displayName, status }) : undefined;
  };
}

const LONG: Record<string, string> = {
  mail: 'Электронная почта',
  messages: 'Сообщения',
  calendar: 'Ημερολόγιο',
  contacts: 'Kontaktpersonen',
  tasks: 'Zadania do zrobienia',
  notes: 'Σημειώσεις',
};
/**
 * The id is also the icon name and the key in `LONG`, so a new module needs an entry there too.
 */
const button = (id: string, text: string, tooltip: string, hasCounter = false) => ({
  id,
  icon: id,
  text: () => (isLong ? LONG[id] : text),
  tooltip: () => tooltip,
  hasCounter,
});
const view = createMainView({
  modules: [
    button('mail', 'Email', 'Mail', true),
    ...(isPlain ? [] : [button('messages', 'Chat', 'Chat', true)]),
    button('calendar', 'Calendar', 'Calendar', true),
    button('contacts', 'Contacts', 'Contacts'),
    button('tasks', 'Tasks', 'Tasks'),
    button('notes', 'Notes', 'Notes'),
  ],
  quickSearch: isPlain ? undefined : new QuickSearch(),
});
view.mount(document.body);
// `DemoMail` calls itself 'mail', the id of the button that is pressed next, so it is added first.
view.modules.add(new DemoMail(searchParams.get('preview') ?? 'right'));
view.pressButton('mail');
view.setCount('mail', 12);
view.setCount('messages', 1234);
view.setCount('calendar', 2);
