/*
 * Fills a contact folder with its first entries, chosen by the folder's segment and its mailbox's
 * user. Cards go through addContacts, which stores them and hands back the stored contacts. Groups
 * refer to their members by id, so people have to be stored before the group that lists them.
 */
import type { ApiRecord } from '../../../app/web/webmail/api/catalogue/shape.ts';
import { BLANK_CONTACT, type StoredContact } from '../../api/contactRecord.ts';
import type { Folder } from '../../world/folder.ts';
import { REMEMBERED_SEGMENT, SEED_WATERMARK } from '../../world/ids.ts';
import { idOf } from '../../world/item.ts';
import type { World } from '../../world/world.ts';
import { writeStamp } from '../../world/zone.ts';
import { colleague, isAnna } from '../people.ts';
import { certified, colleagues, oddOnes } from './annas.ts';
import { type Card, madeUpContacts, person } from './madeUp.ts';

const DAY = 86_400_000;

/** How many contacts and groups a folder starts with, by its segment. */
const COUNTS: Record<string, number> = {
  contacts: 640,
  partners: 40,
  'private-contacts': 12,
  consultants: 60,
  'public-contacts': 15,
};

export function seedContacts(folder: Folder, world: World): void {
  const { segment } = folder;
  const { user } = folder.mailbox;
  const add = (cards: Card[]) => addContacts(folder, cards, world);
  const madeUp = (count: number) => madeUpContacts(count, segment);

  if (segment === REMEMBERED_SEGMENT) {
    if (isAnna(user)) add(remembered());
  } else if (segment === 'contacts' && !isAnna(user)) {
    // Apart from big and ben.ortiz, users other than Anna start with an empty main folder.
    if (user === 'big') add(madeUp(5000));
    const { address = '', name = '' } = colleague('anna.berg');
    if (user === 'ben.ortiz') add([person(name, address, certified(name, address))]);
  } else {
    if (segment === 'contacts') addGroupsOfAnna(add([...colleagues(), ...oddOnes()]), add);
    // The inner add runs first, so the four engineers have ids by the time the group is put
    // together.
    if (segment === 'consultants') add([group('Engineers', add(madeUp(4)).map(member))]);
    if (segment === 'public-contacts') add([group('Emergency repairs', add(madeUp(3)).map(member))]);
    // What is already in the folder counts towards the total. Consultants hold four engineers and
    // one group by now, so the first 5 of 60 made-up cards are dropped and 55 are added. A segment
    // without a count gets nothing here.
    add(madeUp(COUNTS[segment] ?? 0).slice(folder.items.size));
  }
}

/** Without a change notice. The first contact of a folder was made today, the second yesterday, and so on. */
export function addContacts(folder: Folder, cards: readonly Card[], { startedAt, timeZone }: World): StoredContact[] {
  const stamps = new Map<number, string>();
  const createDateOf = (place: number) => {
    // older servers have kept no date, or one in universal time
    if (place === 3) return '';
    // Takes out hyphens, colons and the fraction of a second: T10:20:30.123Z becomes T102030Z.
    if (place === 4) return new Date(startedAt - 4 * DAY).toISOString().replace(/[-:]|\.\d+/g, '');
    // Ages start again after 700 places, so place 701 is one day old. One stamp per age is kept,
    // which spares a folder of 5000 most of the formatting.
    const age = place % 700;
    if (!stamps.has(age)) stamps.set(age, writeStamp(Math.floor((startedAt - age * DAY) / 60_000) * 60_000, timeZone));
    return stamps.get(age) ?? '';
  };
  return cards.map((card) => {
    // The place is the folder's size before this card goes in. The card is spread last, so its own
    // fields win over the blanks and the date.
    const content = { ...BLANK_CONTACT, isGalContact: false, createDate: createDateOf(folder.items.size), ...card };
    return folder.add<StoredContact>(content, SEED_WATERMARK);
  });
}

function addGroupsOfAnna(known: readonly StoredContact[], add: (cards: Card[]) => StoredContact[]): void {
  // Members come in the order of the known contacts, not of the names given. A name that nobody
  // has is left out silently, and a shared first name brings in everyone who has it.
  const named = (...firstNames: string[]) =>
    known.filter(({ firstName }) => firstNames.includes(firstName)).map(member);
  const [site, garden] = add([
    group('Site meeting', named('Ben', 'Aisha', 'Luca', 'Samuel')),
    group('Garden circle', named('Freya', 'Inês', 'Tove')),
  ]);
  const [project] = add([group('Harbour project', [...named('Astrid', 'Ben'), member(site), member(garden)])]);
  // Neither group could list the other when it was made, since a member needs an id. So the
  // project is stored with the garden circle in it, and the circle gets its reference afterwards.
  garden.emailAddresses = [...garden.emailAddresses, member(project)]; // these two hold each other
  add([
    group('Book club', []),
    group('Quay neighbours', [
      { type: 'EmailOther', name: 'Mrs Eide', address: 'eide@neighbours.example' },
      { type: 'EmailOther', name: '', address: 'number9@neighbours.example' },
    ]),
    group('Arne Dale', named('Arne', 'Else')),
  ]);
}

/** Anna has since made a real contact for the first one. */
function remembered(): Card[] {
  const people = madeUpContacts(15, REMEMBERED_SEGMENT).map(({ commonName = '' }, index) =>
    person(commonName, `guest${index + 1}@visitors.example`),
  );
  const nameless = [
    'booking@hotel.example',
    'info@woodfair.example',
    'permits@northhaven.example',
    'shop@lamps.example',
  ];
  return [person('Arne Dale', 'arne.dale@neighbours.example'), ...people, ...nameless.map((one) => person('', one))];
}

function group(commonName: string, emailAddresses: ApiRecord<'EmailAddress'>[]): Card {
  return { type: 'ctDistributionList', commonName, emailAddresses };
}

function member(contact: StoredContact): ApiRecord<'EmailAddress'> {
  const common = { refId: idOf(contact), name: contact.commonName };
  if (contact.type === 'ctDistributionList') return { ...common, type: 'RefDistributionList', address: '' };
  // A contact without an e-mail address becomes a member with an empty one.
  return { ...common, type: 'RefContact', address: contact.emailAddresses[0]?.address ?? '' };
}
