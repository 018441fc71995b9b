import type { Random } from '../../world/random.ts';
import { colleague } from '../people.ts';
import { fileOf } from '../pictures.ts';
import { KINDS } from './kinds.ts';
import { file, html, typed, type Writer } from './letter.ts';
import { ANSWERS, LETTERS, PLAN_COMMENTS } from './letters.ts';
import { magazine, menu, programme, ticket } from './newsletters.ts';
import { projectPaper, siteMinutes, supplierLetter } from './routine.ts';
import { letterAge, letterFrom, letterId, type Planned, planInbox } from './schedule.ts';
import { SPAM } from './spam.ts';

type Plan = (random: Random) => Planned[];

/** Letters at even distances over a time, the newest first. */
const spread =
  (
    count: number,
    firstDay: number,
    days: number,
    writer: (random: Random, index: number) => Writer,
    unread = 0,
  ): Plan =>
  (random) =>
    Array.from({ length: count }, (_, index) => ({
      write: writer(random, index),
      daysAgo: firstDay + Math.round((index / count) * days),
      minute: 490 + random.between(0, 560),
      isUnread: index < unread,
    }));

const project = (name: string, count: number, days: number, unread = 0) =>
  spread(count, 3, days, (random, index) => projectPaper(name, index, random), unread);

/** What lies in Anna's folders, by the part of their ids that names them. */
const ANNAS: Record<string, Plan> = {
  inbox: planInbox,
  sent: planSent,
  drafts: planDrafts,
  junk: planJunk,
  deleted: spread(22, 1, 60, (random, index) => [menu, programme, ticket][index % 3](random)),
  'old-competition': project('Town hall', 7, 300),
  suppliers: spread(24, 2, 330, (random, index) => supplierLetter(index, random, false)),
  invoices: spread(30, 4, 380, (random, index) => supplierLetter(index, random, true), 3),
  projects: project('All projects', 6, 200),
  library: project('Harbour Library', 18, 400, 2),
  'library-site': spread(22, 5, 440, (random, index) => siteMinutes(52 - index, random)),
  'library-reports': project('Report on the library', 9, 270),
  park: project('Riverside Park', 16, 350, 1),
  settings: project('Lamps in the park', 5, 90),
  'rd-draft': project('Floating paths', 8, 200),
  summer: spread(6, 190, 60, (random, index) => letterFrom((index * 7 + 3) % LETTERS.length) ?? menu(random)),
  'long-name': project('Workshop week', 5, 30),
  mail: spread(40, 6, 700, (random, index) => (index % 2 ? programme(random) : magazine(index)), 5),
  reports: project('Quarterly report', 12, 700),
  'archive-1': project('Old pier', 40, 900),
  'archive-2': project('Town hall', 12, 1200),
};

/** Folders of other people, and public ones. */
const OTHERS: Record<string, Plan> = {
  inbox: (random) =>
    spread(20, 0, 60, (_, index) => letterFrom((index * 5 + random.between(0, 4)) % LETTERS.length))(random),
  sketches: project('Sketches', 12, 100),
  fees: project('Fees', 6, 200),
  competition: project('Competition', 9, 70),
  facade: project('Facade', 5, 50),
  press: spread(8, 2, 200, (_, index) => magazine(index)),
  log: spread(6000, 1, 2000, planLog),
};

export function planFolder(segment: string, isAnnas: boolean, random: Random): Planned[] {
  const plans = isAnnas ? ANNAS : OTHERS;
  return Object.hasOwn(plans, segment) ? plans[segment](random) : [];
}

/** Two years of short entries from a building site, for a folder that is long. */
function planLog(random: Random, index: number): Writer {
  const number = 6000 - index;
  const from = colleague(random.pick(['samuel.okafor', 'pavel.horak', 'jonas.weber', 'aisha.rahman']));
  const remark = random.pick(PLAN_COMMENTS);
  const place = random.pick([
    'North wall',
    'Staircase',
    'Terrace',
    'Roof',
    'Cellar',
    'Lift shaft',
    'Quay',
    'Reading room',
  ]);
  return () => ({ from, subject: `Log ${number}: ${place}`, text: `${place}, entry ${number}.\n\n${remark}` });
}

const OWN: [to: string, subject: string, text: string][] = [
  [
    'clara.novak',
    'Shall we do another one?',
    'Clara, have you seen the new competition? A small harbour, and the jury is friendly. I would love to do it with you.\n\nAnna',
  ],
  ['ben.ortiz', 'Coffee on the ferry', 'You are right about the ferry. The earlier one, and I pay.\n\nAnna'],
  ['karin.ek', 'Plant by the stairs', 'I have watered it. It looked at me.\n\nAnna'],
  [
    'library-team',
    'Tomorrow on site',
    'Dear all,\n\nwe meet at eight by the crane. Please bring boots, and ideas for the name of the square.\n\nAnna',
  ],
  ['olivia.grant', 'Something red', 'My nephew has a red kite. Would that do?\n\nAnna'],
  [
    'mei.tanaka',
    'Your staircase',
    'I walked up and down your model with two fingers. It is a joy. Eighteen steps, please.\n\nAnna',
  ],
  ['freya.lindqvist', 'Cake', 'I have not forgotten the cake.\n\nAnna'],
  [
    'ruth.adler',
    'Holidays',
    'Dear Ruth,\n\nI would like to take the last week of July. The library stands by then, and if it doesn’t, it has to wait.\n\nAnna',
  ],
  ['david.cohen', 'The piano', 'Yes. Felt. Yes!\n\nAnna'],
  [
    'pavel.horak',
    'The snow again',
    'Could the snow slide to the side where nobody sits? I have drawn it on the back of a ticket, see you at lunch.\n\nAnna',
  ],
  ['aisha.rahman', 'Middle grey', 'I trust the salt. Middle grey it is.\n\nAnna'],
  ['jonas.weber', 'Handrail', 'It was me who lifted the model by the handrail. I am sorry. I bring glue.\n\nAnna'],
  ['priya.nair', 'One more receipt', 'Eleven rolls for the building site. They were worth it.\n\nAnna'],
  ['henrik.dahl', 'Terrace door', 'I have tried it: it opens outwards, also in the wind.\n\nAnna'],
  ['zsofia.kiss', 'Good grass for lying down', 'I want this sign in my own garden.\n\nAnna'],
  [
    'mateo.silva',
    'The two lindens',
    'The ring of swings fits, if the third linden moves. It doesn’t mind, it isn’t planted yet.\n\nAnna',
  ],
  [
    'luca.ferri',
    'Will the books be afraid of the sea?',
    'Tell them: only the thin ones, and those stand upstairs.\n\nAnna',
  ],
  ['tove.holm', 'The letters', 'I read them last night. Please let us keep one wall free for them.\n\nAnna'],
];

const SENT_SIZE = 64;

/** Answers to letters that lie in the Inbox, and letters of Anna's own. */
function planSent(random: Random): Planned[] {
  const answers = LETTERS.flatMap((_, index) => {
    if (!letterAge(index) || index % 3 === 2) return [];
    return [
      {
        write: answerTo(index, random.pick(ANSWERS)),
        daysAgo: letterAge(index) - 1,
        minute: 500 + random.between(0, 500),
      },
    ];
  });
  const own = OWN.map(([to, subject, text], index): Planned => {
    const people =
      to === 'library-team' ? { name: 'Library team', address: 'library-team@north.example' } : colleague(to);
    return {
      write: ({ me }) => ({ from: me, to: [people], subject, text }),
      daysAgo: 1 + index * 9,
      minute: 540 + index * 20,
    };
  });
  const missing = SENT_SIZE - answers.length - own.length;
  const thanks = Array.from({ length: missing }, (_, index): Planned => {
    const subject = `Re: Harbour Library: site meeting ${52 - index}`;
    const text = random.pick(ANSWERS);
    return {
      write: ({ me }) => ({ from: me, to: [colleague('samuel.okafor')], subject, text }),
      daysAgo: 1 + index * 14,
      minute: 1080,
    };
  });
  return [...answers, ...own, ...thanks];
}

function answerTo(index: number, answer: string): Writer {
  return (desk) => {
    const { me } = desk;
    const original = letterFrom(index)({ ...desk, sentAt: desk.timeOf(letterAge(index), 490) });
    const { subject, text = '' } = original;
    const { name = '', address = '' } = original.from;
    const head = `<div><strong>From:</strong> ${name} &lt;${address}&gt;<br /><strong>Subject:</strong> ${subject}</div>`;
    const style = 'margin:0 0 0 .8ex;border-left:1px solid #CCC;padding-left:1ex;';
    const quote = `<br/><br/><div>${head}<br/><blockquote class="mori" style="${style}">${typed(text).replace(/^.*<body>|<\/body>.*$/gs, '')}</blockquote></div></body>`;
    return {
      from: me,
      to: [{ name, address }],
      subject: subject.startsWith('Re: ') ? subject : `Re: ${subject}`,
      inReplyTo: letterId(index),
      parts: [{ contentType: 'ctTextHtml', content: typed(answer).replace('</body>', quote) }],
    };
  };
}

function planDrafts(): Planned[] {
  const drafts: Writer[] = [
    ({ me }) => ({
      from: me,
      to: [],
      subject: 'Speech for the opening',
      text: 'Dear readers, dear gulls,\n\nwhen we first stood here there was a shed, a cat and a lot of wind.',
    }),
    ({ me }) => {
      const { contentType, content } = fileOf('photo-harbour');
      const files = [file('harbour-evening.jpg', contentType, content)];
      return {
        from: me,
        to: [colleague('clara.novak')],
        subject: 'Picture for the jury',
        text: 'Clara, look at this light. For the first page?',
        files,
      };
    },
    ({ me }) => ({
      from: me,
      to: [colleague('ruth.adler')],
      subject: 'About the offer',
      text: 'Dear Ruth,\n\nI have thought about it.',
      encryptInfo: { isEncrypted: true, result: 'DecryptSuccesful' },
    }),
    ({ me }) => ({
      from: me,
      to: [{ name: 'Astrid Lund', address: 'astrid.lund@northhaven.example' }],
      subject: 'Re: Permit 4711: one small question',
      text: 'Dear Ms Lund,\n\nthank you for your careful reading. The tree in the river is a mistake; it belongs on the bank, three metres to the east. You will receive the corrected page tomorrow.\n\nBest regards\nAnna Berg',
      inReplyTo: '<permit.4711@northhaven.example>',
    }),
    ({ me }) => ({ from: me, to: [colleague('freya.lindqvist')], subject: 'Cake', text: 'Chocolate or apple?' }),
    ({ me }) => ({
      from: me,
      to: [],
      subject: '',
      text: 'Things to remember: boots, umbrella, the key for the cupboard.',
    }),
    ({ me }) => {
      const { contentType, content } = fileOf('leaf');
      return {
        from: me,
        to: [colleague('clara.novak')],
        bcc: [colleague('ben.ortiz')],
        priority: 'High',
        subject: 'Re: Which sign for the lawn?',
        parts: [
          html(
            '<!DOCTYPE html><html><head><style>.asked { color: #2b66c9; font-style: italic }</style></head><body>' +
              '<p>Clara, this one. The printer needs it by noon:</p>' +
              '<p><img src="cid:lawn@drafts" width="96" height="96" alt="leaf"></p>' +
              '<blockquote style="border-left: 2px solid #2b66c9; margin: 0; padding-left: 10px">' +
              '<p class="asked">The leaf or the boat? I <b>have</b> to know today.</p></blockquote></body></html>',
          ),
        ],
        files: [file('leaf.png', contentType, content, 'lawn@drafts')],
      };
    },
  ];
  return drafts.map((write, index) => ({ write, daysAgo: index * 3 + 1, minute: 600 + index * 47 }));
}

function planJunk(random: Random): Planned[] {
  const caught = SPAM.map(([name, address, subject, text]): Writer => {
    return () => ({ from: { name, address }, subject, text, isJunk: true });
  });
  const kinds = Object.keys(KINDS).filter((kind) => kind.startsWith('hostile') || kind === 'noSender');
  const writers = [...caught, ...kinds.map((kind) => KINDS[kind])];
  return writers.map((write, index) => ({ write, daysAgo: 1 + index * 2, minute: random.between(60, 1300) }));
}
