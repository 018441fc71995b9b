/*
 * Writes the everyday mail of the studio: meeting minutes, remarks on drawings, payslips, supplier
 * letters and project papers. The arguments of an exported function choose the case, and the
 * Writer it returns fills in people, dates and numbers when it gets a desk. Most of these mails
 * are plain text with a PDF made from the same values as the text, so the two agree; a remark on a
 * drawing is an HTML page and a delivery notice has no attachment. Random values are drawn while a
 * Writer runs, not when it is made.
 */
import type { Random } from '../../world/random.ts';
import { floorPlan, invoice, paper } from '../papers.ts';
import { colleague } from '../people.ts';
import { day, escapeText, file, html, type Writer } from './letter.ts';
import { MINUTES, PLAN_COMMENTS } from './letters.ts';

const PLANS = { name: 'Plan room', address: 'noreply@plans.north.example' };
/**
 * The first five characters are the sheet's code, and the link in the mail is cut from them:
 * “A-214 Reading terrace” leads to `a-214`. A code of another length would break that link. The
 * names go into the page unescaped.
 */
const SHEETS = [
  'A-201 Ground floor',
  'A-214 Reading terrace',
  'A-220 Staircase',
  'L-102 Paths and lamps',
  'A-231 Roof garden',
];

/** Minutes of the weekly meeting on site, with the paper that the town wants to see. */
export const siteMinutes =
  (number: number, random: Random): Writer =>
  (desk) => {
    const start = random.between(0, MINUTES.length - 1);
    // Kept in one array for the mail and the paper. A start at 8 gives 8, 1 and 4: the lift shaft,
    // the windows and the staircase.
    const points = [0, 1, 2].map((index) => MINUTES[(start + index * 3) % MINUTES.length]);
    const title = `Harbour Library: site meeting ${number}`;
    // Seven days on is the same weekday as the letter's, so the meeting keeps its day from week to
    // week.
    return {
      from: colleague('samuel.okafor'),
      subject: title,
      to: [{ name: 'Library team', address: 'library-team@north.example' }],
      text: `Dear all,\n\nin short:\n\n${points.map((point) => `– ${point}`).join('\n')}\n\nThe whole paper is attached. We meet again on ${day(desk, 7).weekday} at eight, with coffee.\n\nSamuel`,
      files: [file(`site-meeting-${number}.pdf`, 'application/pdf', paper(title, day(desk, 0).date, points))],
    };
  };

/** A remark on a drawing. */
export const planComment =
  (random: Random): Writer =>
  (desk) => {
    const author = colleague(random.pick(['ben.ortiz', 'luca.ferri', 'mei.tanaka', 'aisha.rahman', 'pavel.horak']));
    const sheet = random.pick(SHEETS);
    // The name is optional in a person; the fallback keeps “undefined” out of the subject and
    // gives `escapeText` a string.
    const name = author.name ?? '';
    return {
      from: PLANS,
      subject: `${name} has a remark on ${sheet}`,
      to: [desk.me],
      parts: [
        html(`<!DOCTYPE html><html><body><table cellpadding="0" cellspacing="0" style="font:14px/21px Arial,sans-serif;max-width:520px;">
<tr><td style="padding:4px 0 12px;"><b>${escapeText(name)}</b> wrote on <a href="https://plans.north.example/${sheet.slice(0, 5).toLowerCase()}">${sheet}</a>:</td></tr>
<tr><td style="padding:12px 16px;border-left:3px solid #0e9594;background:#f1f8f8;">${escapeText(random.pick(PLAN_COMMENTS))}</td></tr>
<tr><td style="padding:14px 0;color:#71819a;font-size:12px;">Answer in the plan room, or come by.</td></tr></table></body></html>`),
      ],
    };
  };

export const payslip = (): Writer => (desk) => {
  // Looks three days back, so a payslip sent in the first days of a month still belongs to the
  // month before. On 2 May this is 29 April, on 4 May already 1 May. Month and year come from the
  // same day, so a payslip of 2 January gets December and the old year.
  const { month, year } = day(desk, -3);
  const name = `payslip-${month.toLowerCase()}-${year}.pdf`;
  const rows = ['Salary as agreed.', 'One ferry pass, one lunch a day, both free.', 'Thank you for your work.'];
  return {
    from: colleague('priya.nair'),
    subject: `Payslip for ${month}`,
    to: [desk.me],
    text: `Hello,\n\nattached is your payslip for ${month}. If a number looks strange, come and see me before you worry.\n\nPriya`,
    files: [file(name, 'application/pdf', paper(`Payslip, ${month} ${year}`, 'North Studio', rows))],
  };
};

/**
 * Name, address, goods and the price of one piece. The length must not be a multiple of three,
 * because the suppliers are picked in steps of three: with six of them only the first and the
 * fourth would ever write.
 */
const SUPPLIERS = [
  ['Sundby Timber', 'office@sundbytimber.example', 'Larch boards, planed', 38.5],
  ['Holm & Daughters, Glass', 'bills@holmglass.example', 'Panes, triple, 1.2 by 2.4 m', 412],
  ['Greenway Nursery', 'hello@greenway.example', 'Birch, three years', 64],
  ['Anker Stone', 'accounts@ankerstone.example', 'Slabs, sawn, per square metre', 89.9],
  ['Lumen Lamps', 'orders@lumenlamps.example', 'Path lamp “Firefly”', 132],
] as const;

/** A bill, or news about a delivery, from a supplier of the studio. */
export const supplierLetter =
  (index: number, random: Random, isBill: boolean): Writer =>
  (desk) => {
    // Indexes 0 to 4 give the suppliers 0, 3, 1, 4 and 2, so five letters in a row come from five
    // different ones.
    const [name, address, what, price] = SUPPLIERS[(index * 3) % SUPPLIERS.length];
    const number = `${day(desk, 0).year % 100}-${random.between(1000, 9999)}`;
    const count = random.between(4, 60);
    const from = { name, address };
    // Number and count are drawn before this branch and serve both kinds of letter. Only the
    // delivery draws once more, for the day of the lorry, so switching `isBill` also changes how
    // far the random source moves on.
    if (!isBill) {
      const text = `Good afternoon,\n\nyour ${count} pieces (“${what}”) are ready. Our lorry could come on ${day(desk, random.between(2, 8)).weekday} between nine and eleven. Is the small gate wide enough this time?\n\nKind regards\n${name}`;
      return { from, subject: `Delivery ${number}: ${what}`, to: [desk.me], text };
    }
    // The goods are billed by the piece, the delivery once at a fixed price: ten birches at 64
    // make 640, and 85 come on top.
    const items = [
      { text: what, count, price },
      { text: 'Delivery to the quay', count: 1, price: 85 },
    ];
    return {
      from,
      subject: `Invoice ${number}`,
      to: [desk.me],
      text: `Dear Ms Berg,\n\nplease find attached our invoice ${number}. Thank you for the order, and for the rolls.\n\nKind regards\n${name}`,
      files: [file(`invoice-${number}.pdf`, 'application/pdf', invoice(name, number, day(desk, 0).date, items))],
    };
  };

/**
 * Topic and the sentence that goes with it. The topic follows the project's name and a colon in
 * the subject, hence the small first letter.
 */
const PAPERS = [
  ['new plan of the ground floor', 'The walls have moved by a hand’s breadth, and the light is much better.'],
  ['what the neighbours said', 'Most of them like it. One of them would like to see less of it.'],
  ['samples for the floor', 'I have put them where everybody walks. In two weeks we know which one wins.'],
  ['notes from the walk', 'We counted benches, and people who were looking for one.'],
  ['costs until the autumn', 'The sum stands in the last line. Please read the other ones first.'],
  ['colours in the rain', 'Everything looks good in the sun, so I waited for bad weather. Number three wins.'],
  [
    'the old foundation',
    'It is deeper than we thought, and older. The museum would like to look at it before we do anything.',
  ],
  ['where the wind comes from', 'From the west, as everybody said. The measurements agree with the fishermen.'],
  ['questions for the engineers', 'Eleven, and three of them are about gulls.'],
  ['doors, second round', 'I have left out every door that nobody missed.'],
] as const;

/** Drawings and reports for the folders of a project. */
export const projectPaper =
  (project: string, index: number, random: Random): Writer =>
  (desk) => {
    const author = colleague(random.pick(['ben.ortiz', 'luca.ferri', 'aisha.rahman', 'mei.tanaka', 'freya.lindqvist']));
    // Seven and ten share no divisor, so ten indexes in a row bring all ten papers. The length of
    // the project's name shifts the start, so that projects don't all begin alike. For “Riverside
    // Park”, 14 characters, the indexes 0, 1 and 2 give 4, 1 and 8: the costs, the neighbours, the
    // questions. Only the author is left to chance.
    const [what, text] = PAPERS[(index * 7 + project.length) % PAPERS.length];
    const name = (author.name ?? '').split(' ')[0];
    // The greeting uses `||`, so an empty name as well as a missing one becomes “Hi there”.
    return {
      from: author,
      subject: `${project}: ${what}`,
      to: [desk.me],
      text: `Hi ${(desk.me.name || 'there').split(' ')[0]},\n\n${text}\n\nThe drawing is attached.\n\n${name}`,
      files: [file('plan.pdf', 'application/pdf', floorPlan(`${project}: ${what}`))],
    };
  };
