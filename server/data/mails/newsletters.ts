/*
 * Builds four designed HTML mails: a magazine, a programme of evenings, a canteen menu and a ferry
 * ticket. Calling an exported function only fixes what varies, an issue number or a random source;
 * the Writer it returns does the work once it gets a desk. The desk supplies the recipient, the
 * base address of the pictures and, through `day`, dates counted from the letter. Random draws
 * happen inside the Writer, so with a shared source the order in which the writers run decides
 * what they get. The magazine draws nothing and depends on its issue number and the desk alone.
 */
import type { Random } from '../../world/random.ts';
import { type Desk, day, escapeText, html, type Letter, type Writer } from './letter.ts';
import { DISHES } from './letters.ts';

/**
 * The name is plain text, with a bare `&`, because it goes into the sender field. Inside the page
 * the same name is written by hand as `&amp;`. The senders here use the reserved ending
 * `.example`, so no real mailbox can stand behind them.
 */
const TIDE = { name: 'Tide & Timber', address: 'magazine@tideandtimber.example' };
const QUAY = { name: 'What’s on at the Quay', address: 'programme@quay.example' };
const FERRY = { name: 'Fjord Ferries', address: 'tickets@ferries.example' };

interface Story {
  /**
   * Name of an SVG without folder and ending. For the leading story it is also the last part of
   * the link to the article, so renaming a picture changes that link too.
   */
  picture: string;
  /**
   * Plain text: it is escaped in the page but goes into the subject as it is, so entities such as
   * `&amp;` don't belong here.
   */
  title: string;
  text: string;
}

/**
 * One issue shows four of these, one large and three small, and the subject promises “three more”.
 * The list must not shrink below four.
 */
const STORIES: Story[] = [
  {
    picture: 'library',
    title: 'A library that smells of larch',
    text: 'On the old quay of Northhaven a house for books is growing, with a terrace for reading and a bench that is nineteen metres long.',
  },
  {
    picture: 'lake',
    title: 'The quietest boatyard in the country',
    text: 'No motors, no radio, eleven kinds of planes. Four boats leave the lake each year, and people wait for them.',
  },
  {
    picture: 'garden',
    title: 'Tulips on the roof',
    text: 'Soil weighs more than most architects like. How to plant a roof all the same, and what to plant first.',
  },
  {
    picture: 'park',
    title: 'Where the path wants to go',
    text: 'In the Riverside Park the gardeners waited a whole summer before they laid the paths: where people walked, there they are now.',
  },
  {
    picture: 'harbour',
    title: 'Evenings at the harbour',
    text: 'Seven places to sit when the boats come in, with a blanket, a thermos flask and nobody who wants to sell anything.',
  },
];

/** The big monthly magazine. Its pictures lie elsewhere, in every place where a style can name one. */
export const magazine =
  (issue: number): Writer =>
  (desk) => {
    // Rotates the list so that the issue number picks the leading story. Issue 2 gives the order
    // 2, 3, 4, 0, 1: the garden leads, park, harbour and library follow, and the lake is left out
    // by the slice below. After five issues the round starts again. The number has to be whole and
    // not negative, because -1 % 5 is -1 in JavaScript and `STORIES[-1]` is undefined.
    const [first, ...others] = STORIES.map((_, index) => STORIES[(index + issue) % STORIES.length]);
    const { month, year } = day(desk, 0);
    return {
      from: TIDE,
      subject: `${first.title}, and three more reasons to go outside`,
      to: [desk.me],
      parts: [html(magazinePage(desk, `${month} ${year}`, first, others.slice(0, 3)))],
    };
  };

/**
 * Lays out one issue from finished parts: `date` is already text and goes in as it is, while
 * titles and texts of the stories are escaped here. `first` fills the large picture, the headline
 * and the button; `others` become cells side by side in one row.
 */
function magazinePage({ pictures }: Desk, date: string, first: Story, others: readonly Story[]): string {
  // The result is used in attributes and in CSS, partly in a `url()` without quotes. The base
  // address must therefore be free of spaces, quotes and brackets, or those rules would be
  // dropped.
  const picture = (name: string) => `${pictures}/pictures/${name}.svg`;
  // `picture` is renamed to `name` because it would otherwise hide the helper of that name, which
  // the cell calls. The images have an empty `alt`, as the title right below says what they are
  // about.
  const cells = others.map(
    ({ picture: name, title, text }) => `
      <td class="third" width="176" valign="top">
        <img src="${picture(name)}" width="176" height="118" alt="" style="display:block;border-radius:8px;">
        <h3 style="margin:12px 0 4px;font-size:15px;line-height:20px;color:#17323a;">${escapeText(title)}</h3>
        <p style="margin:0;font-size:13px;line-height:19px;color:#50626a;">${escapeText(text)}</p>
      </td>`,
  );
  // Tables, `bgcolor` and inline styles carry the layout, so it survives mail programs that drop
  // the style element; that element adds the narrow version, in which the `third` cells become
  // blocks and stack. In the inline style the lake's address has single quotes, since double ones
  // would end the attribute. The custom cursor needs the keyword `pointer` after it to be valid
  // CSS. The first background layer lies on top: `dd` is an opacity of 221/255, about 87 percent,
  // so the lake shines through faintly and the list stays readable.
  return `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>Tide &amp; Timber</title>
<style>
  body { margin: 0; }
  .page a { color: #0b6e70; }
  .button { cursor: url(${picture('mark')}), pointer; }
  .tips { list-style: square url("${picture('bullet')}"); }
  .frame { border: 6px solid #d9a441; border-image: url(${picture('frame')}) 10 stretch; }
  @media (max-width: 600px) {
    .page { width: 100% !important; }
    .third { display: block; width: 100% !important; padding-bottom: 20px; }
  }
</style>
</head>
<body bgcolor="#eef1ec">
<table width="100%" cellpadding="0" cellspacing="0" border="0" bgcolor="#eef1ec"><tr><td align="center" style="padding:24px 8px;">
<table class="page" width="600" cellpadding="0" cellspacing="0" border="0" bgcolor="#ffffff" style="font-family:Georgia,'Times New Roman',serif;border-radius:12px;overflow:hidden;">
  <tr><td bgcolor="#17323a" background="${picture('mark')}" style="background-position:right 20px center;background-repeat:no-repeat;background-size:40px;padding:20px 28px;">
    <span style="color:#ffffff;font-size:24px;font-weight:bold;letter-spacing:0.5px;">Tide &amp; Timber</span><br>
    <span style="color:#9fc3bf;font-size:13px;">${date} · for people who build by the water</span>
  </td></tr>
  <tr><td><img src="${picture(first.picture)}" width="600" alt="${escapeText(first.title)}" style="display:block;width:100%;height:auto;"></td></tr>
  <tr><td style="padding:28px 28px 8px;">
    <h1 style="margin:0 0 12px;font-size:28px;line-height:34px;color:#17323a;">${escapeText(first.title)}</h1>
    <p style="margin:0 0 20px;font-size:16px;line-height:25px;color:#3c4d54;">${escapeText(first.text)}</p>
    <a class="button" href="https://tideandtimber.example/stories/${first.picture}" style="display:inline-block;padding:11px 22px;border-radius:6px;background:#0b6e70;color:#ffffff;font-family:Arial,sans-serif;font-size:14px;font-weight:bold;text-decoration:none;">Read the story</a>
  </td></tr>
  <tr><td style="padding:24px 16px 8px;"><table width="100%" cellpadding="0" cellspacing="12" border="0"><tr>${cells.join('')}
  </tr></table></td></tr>
  <tr><td style="padding:8px 28px 28px;">
    <div class="frame" style="padding:18px 22px;background:linear-gradient(#f7f1e2dd,#f7f1e2dd),url('${picture('lake')}') center/cover;">
      <b style="font-size:15px;color:#17323a;">In the workshop this month</b>
      <ul class="tips" style="margin:8px 0 0;padding-left:22px;font-size:14px;line-height:22px;color:#3c4d54;">
        <li>Sharpen a plane without counting the minutes</li>
        <li>Oil the bench before the sun does it</li>
        <li>Ask the neighbour whose boat that is</li>
      </ul>
    </div>
  </td></tr>
  <tr><td bgcolor="#f4f6f3" style="padding:18px 28px;font-family:Arial,sans-serif;font-size:12px;line-height:18px;color:#6b7b80;">
    You get this letter because you asked for it at the boat fair. <a href="https://tideandtimber.example/goodbye">No more letters, please</a>
  </td></tr>
</table>
</td></tr></table>
</body>
</html>`;
}

/**
 * Kind, title and picture name of an evening. The title is escaped in the page, the kind and the
 * picture name are not, so those two have to stay simple words.
 */
const EVENINGS = [
  ['Film', 'The lighthouse keeper’s daughter', 'harbour'],
  ['Concert', 'Strings by the water', 'lake'],
  ['Reading', 'Poems about weather', 'library'],
  ['Walk', 'Birds of the delta, with binoculars', 'park'],
  ['Workshop', 'Knots that hold', 'harbour'],
  ['Market', 'Seedlings and old tools', 'garden'],
  ['Talk', 'Why bridges hum', 'lake'],
  ['Dance', 'Everybody, no steps needed', 'park'],
] as const;

/** The week's programme of the house next door. */
export const programme =
  (random: Random): Writer =>
  (desk) => {
    const start = random.between(0, EVENINGS.length - 1);
    // The numbers are days after the letter, in rising order, so the first row is the next evening
    // and can stand in the subject. A letter from a Monday announces Tuesday, Thursday and
    // Saturday.
    const rows = [1, 3, 5].map((after, index) => {
      // Steps of three through eight evenings never meet within three rows. A start at 6 gives 6,
      // 1 and 4: the talk, the concert and the workshop.
      const [kind, title, picture] = EVENINGS[(start + index * 3) % EVENINGS.length];
      const { weekday, date } = day(desk, after);
      return { kind, title, picture, weekday, date };
    });
    const lines = rows.map(
      ({ kind, title, picture, weekday, date }) => `
  <tr>
    <td width="120" style="padding:10px 0;"><img src="${desk.pictures}/pictures/${picture}.svg" width="104" height="70" alt="" style="display:block;border-radius:6px;"></td>
    <td style="padding:10px 0;"><span style="color:#b4552d;font-size:12px;font-weight:bold;">${kind} · ${weekday}, ${date}</span><br>
      <span style="font-size:17px;line-height:24px;color:#222b35;">${escapeText(title)}</span><br><span style="color:#6b7480;">Seven o’clock, free for neighbours</span></td>
  </tr>`,
    );
    return {
      from: QUAY,
      subject: `${rows[0].weekday}: ${rows[0].title}`,
      to: [desk.me],
      parts: [
        html(`<!DOCTYPE html><html><head><meta charset="utf-8"></head><body style="margin:0;">
<table width="560" align="center" cellpadding="0" cellspacing="0" style="font:14px/20px Arial,sans-serif;margin:0 auto;">
  <tr><td colspan="2" style="padding:20px 0 12px;border-bottom:3px solid #b4552d;font-size:22px;font-weight:bold;color:#222b35;">This week at the Quay</td></tr>${lines.join('')}
  <tr><td colspan="2" style="padding:16px 0;border-top:1px solid #e3dcd2;color:#6b7480;">The café is open until ten. Dogs are welcome, and so is rain.</td></tr>
</table></body></html>`),
      ],
    };
  };

/** The menu of the canteen, which everybody gets. */
export const menu =
  (random: Random): Writer =>
  (desk) => {
    const first = random.between(0, DISHES.length - 1);
    // Offset from the letter's day back to the Monday of its week, with Monday counted as 1. On a
    // Wednesday, day 3, it is -2, and the rows below run from -2 to 2, Monday to Friday, whatever
    // day the menu is sent.
    const monday = 1 - day(desk, 0).ofWeek;
    // A start at 14 gives 14, 1, 4, 7 and 10, from the barley salad to the salmon.
    const dishes = [0, 1, 2, 3, 4].map((index) => DISHES[(first + index * 3) % DISHES.length]);
    const rows = dishes.map(
      (dish, index) =>
        `<tr><td style="padding:7px 18px 7px 0;color:#5d6779;">${day(desk, index + monday).weekday}</td><td style="padding:7px 0;">${dish}</td></tr>`,
    );
    // Addressed to the whole house and not to `desk.me`, unlike the other mails here.
    return {
      from: { name: 'Kitchen', address: 'kitchen@north.example' },
      subject: `Lunch this week: ${dishes[0].toLowerCase()} and more`,
      to: [{ name: 'Everyone at North', address: 'everyone@north.example' }],
      parts: [
        html(
          `<!DOCTYPE html><html><body><p>Good morning,</p><p>this is what we cook. Twelve o’clock, as always, and there is bread for latecomers.</p><table cellspacing="0" style="font-size:15px;">${rows.join('')}</table><p>See you at the long table!</p></body></html>`,
        ),
      ],
    };
  };

/** A ticket with a code to show on board. */
export const ticket =
  (random: Random): Writer =>
  (desk) => {
    // The draws come in a fixed order: day, number, route, then the bars. With a repeatable
    // source, a new draw in between would change everything after it. The day is at least one
    // after the letter, so the trip still lies ahead.
    const { weekday, date } = day(desk, random.between(1, 6));
    const number = `FF-${random.between(20000, 89999)}`;
    // Only the direction varies. The times 9:10 and 9:55 are fixed in the page and hold for all
    // three routes, so a new route should be one that can take 45 minutes.
    const [from, to] = random.pick([
      ['Northhaven', 'Lindholm'],
      ['Northhaven', 'Great Skerry'],
      ['Lindholm', 'Northhaven'],
    ]);
    // The code is 44 pairs of a dark cell and a gap, with widths drawn by chance; the ticket
    // number isn't encoded in them. The widest result is 44 × (4 + 3) = 308 pixels, which fits
    // into the 368 that the ticket of 420 leaves between its paddings of 26. More pairs or wider
    // bars have to respect that room.
    const bars = Array.from({ length: 44 }, () => {
      const width = random.between(1, 4);
      // The cells are empty and show only their background colour, so their height has to come
      // from the row and the table around them.
      return `<td width="${width}" bgcolor="#17253a"></td><td width="${random.between(1, 3)}"></td>`;
    });
    const letter: Letter = {
      from: FERRY,
      subject: `Your ticket to ${to}, ${weekday}`,
      to: [desk.me],
      parts: [
        html(`<!DOCTYPE html><html><body style="margin:0;background:#eaf1f6;">
<table width="420" align="center" cellpadding="0" cellspacing="0" style="margin:24px auto;font:14px/21px Arial,sans-serif;color:#17253a;background:#ffffff;border-radius:14px;">
  <tr><td style="padding:22px 26px 0;color:#2a6fa3;font-weight:bold;">Fjord Ferries</td><td align="right" style="padding:22px 26px 0;color:#71819a;">${number}</td></tr>
  <tr><td style="padding:18px 26px 4px;"><span style="color:#71819a;">From</span><br><b style="font-size:19px;">${from}</b><br>9:10</td>
      <td style="padding:18px 26px 4px;"><span style="color:#71819a;">To</span><br><b style="font-size:19px;">${to}</b><br>9:55</td></tr>
  <tr><td colspan="2" style="padding:10px 26px 18px;">${weekday}, ${date} · 1 adult · deck seat</td></tr>
  <tr><td colspan="2" style="padding:16px 26px 24px;border-top:2px dashed #d7e2ec;"><table height="54" cellpadding="0" cellspacing="0"><tr height="54">${bars.join('')}</tr></table></td></tr>
</table>
<p style="font:12px/18px Arial,sans-serif;color:#71819a;text-align:center;">Please be at the pier five minutes early. The captain waits for nobody, except the post.</p>
</body></html>`),
      ],
    };
    return letter;
  };
