/*
 * Reads contacts out of vCard text. The parser turns the text into components, and each card among
 * them is mapped to a record: single fields take the first property of a name, lists take every
 * one, with the labels of each folded into the record's own type names. Text that the parser
 * refuses gives an empty list, not an error.
 */
import ICAL from 'ical.js';
import type { ApiRecord } from '../../app/web/webmail/api/catalogue/shape.ts';

type Contact = ApiRecord<'Contact'>;
type Property = InstanceType<typeof ICAL.Property>;

/** The contacts of a vCard file, without their photos. */
export function readCards(text: string): Contact[] {
  return cardsOf(text).map(readCard);
}

function readCard(card: InstanceType<typeof ICAL.Component>): Contact {
  // A missing property gives one empty text, so the single fields below become empty strings.
  const first = (name: string) => partsOf(card.getFirstProperty(name));
  const all = <T>(name: string, read: (parts: string[], kinds: string) => T) =>
    card.getAllProperties(name).map((property) => read(partsOf(property), kindsOf(property)));
  // The defaults are for values with fewer parts, such as `N:Berg;Anna`.
  const [surName = '', firstName = '', middleName = '', titleBefore = '', titleAfter = ''] = first('n');
  const [companyName = '', departmentName = ''] = first('org');
  return {
    type: 'ctContact',
    commonName: first('fn').join(),
    surName,
    firstName,
    middleName,
    titleBefore,
    titleAfter,
    companyName,
    departmentName,
    nickName: first('nickname').join(),
    profession: first('title').join(),
    comment: first('note').join(),
    birthDay: /^\d{8}/.exec(first('bday').join().replaceAll('-', ''))?.[0] ?? '',
    emailAddresses: all('email', ([address], kinds) => ({ address, type: `Email${placeOf(kinds)}` as const })),
    phoneNumbers: all('tel', ([number], kinds) => ({ number: number.replace(/^tel:/, ''), type: phoneTypeOf(kinds) })),
    urls: all('url', ([url], kinds) => ({ url, type: `Url${placeOf(kinds)}` as const })),
    postalAddresses: all('adr', ([pobox, extendedAddress, street, locality, state, zip, country], kinds) => ({
      type: `Address${placeOf(kinds)}` as const,
      pobox,
      extendedAddress,
      street,
      locality,
      state,
      zip,
      country,
    })),
  };
}

function cardsOf(text: string) {
  try {
    const parsed = ICAL.parse(text.trim());
    // One card is parsed to a single component, which starts with its name; several come as a list
    // of components. The first element tells the two apart.
    const all: (typeof parsed)[] = Array.isArray(parsed[0]) ? parsed : [parsed];
    return all.map((one) => new ICAL.Component(one)).filter(({ name }) => name === 'vcard');
  } catch {
    return []; // the parser throws for whatever is no card
  }
}

/** The texts between the semicolons of a value, read from the parser's plain form: its typed values throw for odd dates. */
function partsOf(property: Property | null): string[] {
  // Index 3 is the value, after the name, the parameters and the value's type. A part that itself
  // has several values is a nested list and is joined with blanks.
  const value: unknown = property?.jCal[3] ?? '';
  // it leaves the escaped semicolons of a single text as they are
  return Array.isArray(value) ? value.map((part) => [part].flat().join(' ')) : [String(value).replaceAll('\\;', ';')];
}

function kindsOf(property: Property): string {
  // The parameter is a text or a list of texts; both end up as one text such as `WORK,FAX`.
  return [property.getParameter('type') ?? ''].flat().join().toUpperCase();
}

function placeOf(kinds: string): 'Work' | 'Home' | 'Other' {
  if (kinds.includes('WORK')) return 'Work';
  return kinds.includes('HOME') ? 'Home' : 'Other';
}

function phoneTypeOf(kinds: string): ApiRecord<'PhoneNumber'>['type'] {
  // The order decides between several labels: `CELL,WORK` is a mobile number, and its place is
  // dropped. `WORK,FAX` gives `TypeWorkFax`, and no label at all gives `TypeOtherVoice`.
  if (kinds.includes('CELL')) return 'TypeMobile';
  return kinds.includes('PAGER') ? 'TypePager' : `Type${placeOf(kinds)}${kinds.includes('FAX') ? 'Fax' : 'Voice'}`;
}
