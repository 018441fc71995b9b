/*
 * Holds writers of letters whose point is the files they carry, from ordinary documents to odd
 * names and types. Each writer runs when its mail is made, so generated PDFs, pictures and
 * calendar dates are produced at that moment. Small helpers build files that several letters
 * share. Where a file needs something unusual, a finished file is spread and single properties are
 * replaced after it.
 */
import { writeMessage } from '../../files/message.ts';
import { writeZip } from '../../files/zip.ts';
import type { MailContent } from '../../world/mail.ts';
import { floorPlan, paper } from '../papers.ts';
import { colleague } from '../people.ts';
import { sunrise } from '../pictures/sunrise.ts';
import { fileOf } from '../pictures.ts';
import { type Desk, day, file, typed, type Writer } from './letter.ts';

const from = colleague;

/**
 * Type and bytes come from the stored picture; `shown` only names the attachment. A name with the
 * wrong extension would not change the declared type.
 */
const photo = (name: string, shown: string) => {
  const { contentType, content } = fileOf(name);
  return file(shown, contentType, content);
};

const WEBP = Buffer.from('UklGRhoAAABXRUJQVlA4TA0AAAAvAAAAEAcQERGIiP4HAA==', 'base64');

/**
 * The lines are joined with CRLF, as vCard requires, and the empty last entry gives the END line
 * its line break too. Two letters attach this same card.
 */
const CARD = [
  'BEGIN:VCARD',
  'VERSION:3.0',
  'N:Moe;Gunnar;;;',
  'FN:Gunnar Moe',
  'ORG:Boatyard Moe & Sons',
  'TEL;TYPE=WORK:+47 55 00 33 20',
  'EMAIL:gunnar.moe@neighbours.example',
  'ADR;TYPE=WORK:;;Slipway 2;Northhaven;;5004;',
  'END:VCARD',
  '',
].join('\r\n');

/**
 * The date is taken from day(desk, 6), the same call that eventFile uses for the weekday in its
 * text, so both must change together. The trailing Z marks the times as UTC: 14:00 to 16:00 there,
 * whatever the zone of the desk. The UID contains the date, so letters that work out the same day
 * describe the same event.
 */
const event = (desk: Desk) => {
  const { digits } = day(desk, 6);
  return [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//North//Harbour//EN',
    'BEGIN:VEVENT',
    `UID:launch-${digits}@neighbours.example`,
    `DTSTAMP:${digits}T080000Z`,
    `DTSTART:${digits}T140000Z`,
    `DTEND:${digits}T160000Z`,
    'SUMMARY:Launch of the “Heron”',
    'LOCATION:Slipway 2',
    'DESCRIPTION:Bring a coat. Somebody always gets wet.',
    'END:VEVENT',
    'END:VCALENDAR',
    '',
  ].join('\r\n');
};

/** Mails that are special in what they bring along. */
export const ATTACHMENTS: Record<string, Writer> = {
  pdf: () => ({
    from: from('luca.ferri'),
    subject: 'Ground floor, the version with the round table',
    text: 'Hi Anna,\n\nthe round table stays, and everybody still gets past it. I have tried it with chairs and with Samuel.\n\nThe plan is attached.\n\nLuca',
    files: [file('ground-floor.pdf', 'application/pdf', floorPlan('Harbour Library, ground floor'))],
  }),
  photographs: () => ({
    from: from('olivia.grant'),
    subject: 'Photographs of the week',
    text: 'Dear Anna,\n\nthree came out well. The harbour one was luck: I only wanted to put the camera away.\n\nThe small drawing is for the door of the darkroom, and the list says who is to be asked before we print anything.\n\nOlivia',
    files: [
      photo('photo-harbour', 'harbour-evening.jpg'),
      photo('photo-lake', 'lake-morning.jpg'),
      photo('photo-park', 'riverside-park.jpg'),
      photo('leaf', 'darkroom-sign.png'),
      file(
        'permissions.pdf',
        'application/pdf',
        paper('Who has said yes', 'Photographs for the jury', ['Everybody except the cat.']),
      ),
    ],
  }),
  // Covers the ways in which a picture can be awkward: tall at 700 by 1400, seven times as wide as
  // high, tiny, and text that claims to be a JPEG. The lake has its type replaced in capitals
  // after the spread, so code that compares types has to ignore case.
  eightPictures: () => ({
    from: from('olivia.grant'),
    subject: 'Eight pictures for the entrance hall',
    text: 'Dear Anna,\n\none for each wall, and one for the keyhole. The camera fell into the water at the fifth.\n\nOlivia',
    files: [
      photo('photo-harbour', 'harbour.jpg'),
      file('upright.png', 'image/png', sunrise(700, 1400)),
      file('very wide.png', 'image/png', sunrise(2800, 400)),
      file('tiny.png', 'image/png', sunrise(32, 24)),
      file('broken.jpg', 'image/jpeg', 'These bytes are no picture.'),
      { ...photo('photo-lake', 'LAKE.JPG'), contentType: 'IMAGE/JPEG' },
      file('dot.webp', 'image/webp', WEBP),
      photo('photo-park', 'park.jpg'),
    ],
  }),
  vCard: () => ({
    from: { name: 'Gunnar Moe', address: 'gunnar.moe@neighbours.example' },
    subject: 'My card',
    text: 'As you asked: where you find me when I am not on the water.\n\nGunnar',
    files: [file('Gunnar Moe.vcf', 'text/vcard', CARD)],
  }),
  // The inner mail goes out in two forms, as message bytes in the .eml file and as an object in
  // `mail`. Both come from the one constant, so they cannot disagree.
  attachedMail: (desk) => {
    // This object does not pass through contentOf, so the defaults that a letter may leave out,
    // such as the empty lists and the priority, have to be written here. It is dated one day
    // before the letter that forwards it.
    const inner: MailContent = {
      from: { name: 'Class 4b', address: 'class4b@school.example' },
      to: [from('luca.ferri')],
      cc: [],
      bcc: [],
      replyTo: [],
      subject: 'Questions about the library',
      priority: 'Normal',
      sentAt: desk.sentAt - 86_400_000,
      parts: [
        {
          contentType: 'ctTextHtml',
          content: typed(
            'Dear architects,\n\nwill the books be afraid of the sea? Is there a room for whispering? May the cat read?\n\nClass 4b',
          ),
        },
      ],
      files: [{ part: 1, ...photo('book', 'our drawing.png') }],
      messageId: '<questions.1@school.example>',
      requestDSN: false,
    };
    return {
      from: from('luca.ferri'),
      subject: 'Fwd: Questions about the library',
      text: 'Anna, you must read this. I have told them that the cat may.\n\nLuca',
      files: [{ ...file('Questions about the library.eml', 'message/rfc822', writeMessage(inner)), mail: inner }],
    };
  },
  scriptFiles: ({ pictures }) => {
    // Both files carry this script. Where it runs, the browser requests /ran/file from the
    // pictures' origin, which shows there that a file was executed and not merely displayed.
    const run = `new Image().src='${pictures}/ran/file'`;
    return {
      from: { name: 'Web workshop', address: 'hello@webworkshop.example' },
      subject: 'First draft of the library’s web page',
      text: 'Hello,\n\nplease open the page in your browser. It is only a draft, the fish still swim the wrong way.\n\nWeb workshop',
      files: [
        file('draft.html', 'text/html', `<h1>Harbour Library</h1><p>Open from ten to ten.</p><script>${run}</script>`),
        file(
          'fish.svg',
          'image/svg+xml',
          `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="60"><path d="M10 30q40-40 80 0l20-18v36L90 30q-40 40-80 0" fill="#0e9594"/><script>${run}</script></svg>`,
        ),
      ],
    };
  },
  // The names go into the mail unchanged, so whoever builds a link, a path or markup from them has
  // to encode them. In a link, `#` and `?` would cut the first name short at `a`; `../x` would
  // climb a directory; the last name holds tags, quotes and an ampersand.
  strangeNames: () => ({
    from: from('mateo.silva'),
    subject: 'Files from the old computer',
    text: 'They have funny names, but they all open.\n\nMateo',
    files: [
      file('a#b?.pdf', 'application/pdf', paper('Swings', 'From the old computer', ['In a ring.'])),
      file('../x', 'application/octet-stream', 'Nothing to see here.'),
      file('a:b.txt', 'text/plain', 'Sand: sixteen tons.'),
      file('Été à Évian – façade.txt', 'text/plain', 'Larch, please.'),
      file('<i>plan</i> & "notes".txt', 'text/plain', 'The plan is the old one.'),
    ],
  }),
  // The array order is the reading order, and contentOf numbers the parts from it, 1 to 10.
  // Sorting by plain string comparison would break it: `10 all.zip` would land before `2
  // plan.pdf`.
  tenFiles: (desk) => ({
    from: from('priya.nair'),
    subject: 'Everything for the annual report',
    text: 'Hello Anna,\n\nten files, in the order in which one wants to read them. The archive at the end holds them all once more, for people who like archives.\n\nPriya',
    files: [
      file(
        '1 report.pdf',
        'application/pdf',
        paper('Annual report', 'North Studio', ['It was a good year.', 'Two buildings, one park, no ruler lost.']),
      ),
      file('2 plan.pdf', 'application/pdf', floorPlan('Harbour Library, first floor')),
      file('3 costs.csv', 'text/csv', 'what,planned,spent\nlibrary,410000,396500\npark,120000,121300\n'),
      photo('book', '4 cover.png'),
      photo('cup', '5 back.png'),
      file('6 words.txt', 'text/plain', 'Thank you to everybody who brought cake.\n'),
      file('7 party.ics', 'text/calendar', event(desk)),
      file('8 printer.vcf', 'text/vcard', CARD),
      file('9 numbers.json', 'application/json', '{"people":36,"cakes":112}\n'),
      file('10 all.zip', 'application/zip', writeZip([{ name: 'words.txt', content: Buffer.from('Thank you!\n') }])),
    ],
  }),
  // Here the name in the address differs from the shown name. urlName is a MIME encoded word, the
  // UTF-8 bytes in base64 between `=?UTF-8?B?` and `?=`, so its question marks have to be escaped
  // in a link or the rest is read as a query. Both strings spell out the same file name and should
  // be changed together.
  encodedUrl: () => ({
    from: from('tove.holm'),
    subject: 'The harbour song, with all verses',
    text: 'My aunt sang, I wrote. Verse four isn’t for children.\n\nTove',
    files: [
      {
        ...file(
          'Hafenlied für Anna.txt',
          'text/plain',
          'The boats go out, the boats come in,\nand some of them have holes.\n',
        ),
        urlName: `=?UTF-8?B?${Buffer.from('Hafenlied für Anna.txt').toString('base64')}?=`,
      },
    ],
  }),
  // The calendar file is built from the same desk as the sentence, so the weekday in the text
  // matches the date inside the attachment.
  eventFile: (desk) => ({
    from: { name: 'Gunnar Moe', address: 'gunnar.moe@neighbours.example' },
    subject: 'We launch the “Heron”',
    text: `Dear neighbours,\n\non ${day(desk, 6).weekday} the boat goes into the water. Come and push.\n\nGunnar`,
    files: [file('launch.ics', 'text/calendar', event(desk))],
  }),
};
