import { colleague } from '../people.ts';
import { type Desk, html, type Letter, type Writer } from './letter.ts';

const from = colleague;

/** Mails with special people, flags or subjects. */
export const ENVELOPES: Record<string, Writer> = {
  plainRead: () => ({
    from: from('karin.ek'),
    subject: 'The coffee machine is back',
    text: 'It grinds again. Please don’t feed it with tea.\n\nKarin',
  }),
  unread: () => ({
    from: from('tove.holm'),
    subject: 'A box of old letters',
    text: 'Anna, behind the wall of the shed there was a box with letters from fishermen to their families. I have put them into the safe. You should read them before the plans are finished.\n\nTove',
    isSeen: false,
  }),
  flaggedBlue: () => ({
    from: from('ben.ortiz'),
    subject: 'Roof garden: load table',
    text: 'Everything in kilograms, as promised. The wet soil is the heavy one.\n\nBen',
    isFlagged: true,
    flagColor: 'Blue',
  }),
  flaggedRed: () => ({
    from: from('henrik.dahl'),
    subject: 'Signature needed for the building permit',
    text: 'Anna, the town needs your name on page four. A blue pen, please. They are particular about blue.\n\nHenrik',
    isFlagged: true,
    flagColor: 'Red',
  }),
  flaggedYellow: () => ({
    from: from('mei.tanaka'),
    subject: 'Idea for the stairwell light',
    text: 'What if the lamps hang at different heights, like buoys? I have tried it with tea lights, it is lovely.\n\nMei',
    isFlagged: true,
    flagColor: 'Yellow',
  }),
  urgentBlue: () => ({
    from: from('samuel.okafor'),
    subject: 'Storm warning: please clear the terrace',
    text: 'Wind from the west in the evening. Everything that isn’t screwed down comes inside, also the sunshade and Luca’s kite.\n\nSamuel',
    priority: 'High',
    exclamationColor: 'Blue',
  }),
  urgentRed: () => ({
    from: from('priya.nair'),
    subject: 'Tax office: answer due today',
    text: 'One form, two numbers, five minutes. I sit here until you come.\n\nPriya',
    priority: 'High',
    exclamationColor: 'Red',
  }),
  urgentYellow: () => ({
    from: from('olivia.grant'),
    subject: 'The light is perfect right now',
    text: 'If you want to be in the picture, run.\n\nOlivia',
    priority: 'High',
    exclamationColor: 'Yellow',
  }),
  answered: () => ({
    from: from('freya.lindqvist'),
    subject: 'Hedge or fence?',
    text: 'The school would like a fence, the children would like a hedge with a hole. What do you think?\n\nFreya',
    isAnswered: true,
  }),
  forwarded: () => ({
    from: from('david.cohen'),
    subject: 'Measurements from the reading room',
    text: 'Forty-one decibels with six people who are trying to be quiet. Please pass it on to the engineers.\n\nDavid',
    isForwarded: true,
  }),
  noSubject: () => ({
    from: from('jonas.weber'),
    subject: '',
    text: 'I am in the workshop if you are looking for me.\n\nJonas',
  }),
  longSubject: () => ({
    from: from('ruth.adler'),
    subject:
      'Everything that we should not forget before the summer: plans & permits, keys & locks, the <b>very important</b> list of neighbours, the party, the boat, the other boat, the birches & who waters them, the holidays, and a cake for Priya’s birthday soon',
    text: 'It is all in the subject. Sorry. I pressed the wrong key and then it had become a list.\n\nRuth',
  }),
  senderWithoutName: () => ({
    from: { name: '', address: 'harbour.office@northhaven.example' },
    subject: 'Tide table for the coming week',
    text: 'High water in the mornings, low water around three. The quay stays dry.\n\nHarbour office',
  }),
  noSender: () => ({
    from: { name: '', address: '' },
    subject: 'Your message could not be delivered',
    text: 'The mailbox of the recipient is closed for the winter. Please try again in March.',
  }),
  cyrillicSender: () => ({
    from: { name: 'Наталья Орлова', address: 'orlova@paper.example' },
    subject: 'Образцы бумаги для макета',
    text: 'Здравствуйте, Анна!\n\nОбразцы бумаги уже в пути. Самый тонкий лист почти прозрачный, с ним нужно обращаться осторожно.\n\nНаталья',
  }),
  greekSender: () => ({
    from: { name: 'Ελένη Παπαδοπούλου', address: 'eleni@marble.example' },
    subject: 'Μάρμαρο για τη σκάλα',
    text: 'Καλημέρα Άννα,\n\nτο μάρμαρο για τη σκάλα είναι έτοιμο. Το χρώμα του θυμίζει θάλασσα το πρωί.\n\nΕλένη',
  }),
  japaneseSender: () => ({
    from: { name: '小林 健太', address: 'kobayashi@joinery.example' },
    subject: '木製の階段について',
    text: 'アンナ様\n\n階段の模型を拝見しました。手すりの曲線がとても美しいです。来週、図面をお送りします。\n\n小林',
  }),
  commaSender: () => ({
    from: { name: '"Lund, Astrid (Town Planning)"', address: 'astrid.lund@northhaven.example' },
    subject: 'Permit 4711: one small question',
    messageId: '<permit.4711@northhaven.example>',
    text: 'Dear Ms Berg,\n\non page nine a tree stands in the river. Is that on purpose?\n\nAstrid Lund',
  }),
  manyRecipients: () => ({
    from: from('ruth.adler'),
    subject: 'Who comes to the opening?',
    to: [...GUESTS.slice(0, 29).map(guest), from('anna.berg')],
    cc: GUESTS.slice(29, 41).map(guest),
    text: 'Dear friends of the library,\n\nthe doors open in autumn, and we would like to have you there. Please tell Karin whether you come alone or with children.\n\nRuth Adler',
  }),
  onBehalf: () => ({
    from: from('ruth.adler'),
    sender: from('karin.ek'),
    subject: 'Moved: talk with the council',
    text: 'The council would rather meet in the afternoon. Ruth asks whether three o’clock is all right.\n\nKarin, for Ruth',
  }),
  replyElsewhere: () => ({
    from: { name: 'Neighbours of the quay', address: 'list@neighbours.example' },
    replyTo: [{ name: 'Gunnar Moe', address: 'gunnar.moe@neighbours.example' }],
    subject: 'Noise on Saturday morning',
    text: 'Dear builders,\n\nwe like the house. We would like it even more after eight o’clock. Please write to Gunnar, he collects the answers.',
  }),
  receiptAsked: () => {
    const astrid = { name: 'Astrid Lund', address: 'astrid.lund@northhaven.example' };
    return {
      from: astrid,
      notificationTo: astrid,
      subject: 'Decision about the quay wall',
      text: 'Dear Ms Berg,\n\nthe wall may be lowered by forty centimetres. Please let us know that you have read this.\n\nAstrid Lund',
    };
  },
  receiptAndPictures: ({ pictures }) => {
    const fair = { name: 'Wood Fair', address: 'invitation@woodfair.example' };
    const body = `<p>Dear Anna Berg,</p><p><img src="${pictures}/pictures/garden.svg" width="420" alt="Flowers at the fair"></p><p>stand 14 is yours if you want it. Please confirm that this letter has reached you.</p>`;
    return { from: fair, notificationTo: fair, subject: 'Your place at the wood fair', parts: [html(body)] };
  },
  bothAddresses: ({ me, alsoMe }) => ({
    from: from('mateo.silva'),
    to: [me, alsoMe],
    subject: 'Did this arrive twice?',
    text: 'I had two addresses of yours and used both, to be safe.\n\nMateo',
  }),
  phoneNumbers: () => ({
    from: from('samuel.okafor'),
    subject: 'Whom to call when',
    text: 'Crane: +47 55 00 12 90, from six\nNight watch: 0047 (55) 00 12 91\nBakery: 55 00 77 10\nWater on the floor: 113\n\nThe camera of the site is at https://site.north.example/camera?view=north&zoom=2, the list at www.site.north.example/people, and I am at samuel.okafor@north.example.\n\nSamuel',
  }),
};

const GUESTS = [
  ...['Ingrid Moe', 'Gunnar Moe', 'Astrid Lund', 'Per Solberg', 'Liv Hansen', 'Odd Nilsen', 'Sigrid Vik', 'Arne Dale'],
  ...['Marit Foss', 'Knut Haug', 'Solveig Bakke', 'Terje Lie', 'Randi Moen', 'Egil Strand', 'Berit Holm', 'Leif Aas'],
  ...['Turid Berge', 'Nils Eide', 'Hilde Rud', 'Stein Myhre', 'Anne Lunde', 'Geir Sand', 'Kari Tveit', 'Jon Nes'],
  ...[
    'Eva Krog',
    'Dag Skaar',
    'Ida Ruud',
    'Ola Brekke',
    'Siri Hagen',
    'Emil Foss',
    'Nora Lien',
    'Jakob Vang',
    'Ella Moe',
  ],
  ...[
    'Oskar Dahl',
    'Maja Nygaard',
    'Filip Strand',
    'Sofie Aune',
    'Theo Berg-Hansen',
    'Amalie Rye',
    'Magnus Holt',
    'Thea Ness',
  ],
];

const guest = (name: string) => ({ name, address: `${name.toLowerCase().replace(/[ -]/g, '.')}@neighbours.example` });

const TALK: [who: string, text: string][] = [
  [
    'ben.ortiz',
    'The harbour master asks for a name for the square in front of the library. He would like to have it by the end of the month.',
  ],
  ['clara.novak', 'Book Square? Too simple, I know. But one finds it.'],
  ['luca.ferri', 'Ferry Square. Everybody says it already, only the map doesn’t.'],
  ['anna.berg', 'I like Ferry Square. Does the ferry mind?'],
  ['henrik.dahl', 'There is a Ferry Street. The post will hate us.'],
  ['freya.lindqvist', 'Then something that grows: Birch Square.'],
  ['samuel.okafor', 'There are no birches yet.'],
  ['freya.lindqvist', 'There will be!'],
  ['mei.tanaka', 'Could the children of class 4b decide? They have more ideas than we have.'],
  ['anna.berg', 'Yes. Luca, could you ask them?'],
  ['luca.ferri', 'I have asked. The winner is “The Square Where the Sea Begins”. Second: “Cat Square”.'],
  ['ben.ortiz', 'The first one doesn’t fit on the sign.'],
  ['zsofia.kiss', 'It does, if the letters are mine. See the wall of room “Greenhouse”.'],
  ['ruth.adler', 'I have told the mayor. She laughed, then she said yes. So that is its name.'],
];

/** Fourteen letters about one question, each quoting all that came before. */
export function thread(number: number): Writer {
  return ({ me }: Desk): Letter => {
    const [who, text] = TALK[number];
    const quote = (last: number): string => {
      if (last < 0) return '';
      const { name = '', address = '' } = colleague(TALK[last][0]);
      const head = `<div><strong>From:</strong> ${name} &lt;${address}&gt;<br /><strong>Subject:</strong> A name for the square</div>`;
      const style = 'margin:0 0 0 .8ex;border-left:1px solid #CCC;padding-left:1ex;';
      return `<br/><br/><div>${head}<br/><blockquote class="mori" style="${style}"><p>${TALK[last][1]}</p>${quote(last - 1)}</blockquote></div>`;
    };
    return {
      from: who === 'anna.berg' ? me : colleague(who),
      to: [{ name: 'Library team', address: 'library-team@north.example' }],
      subject: number === 0 ? 'A name for the square' : 'Re: A name for the square',
      parts: [html(`<!DOCTYPE html><html><body><p>${text}</p>${quote(number - 1)}</body></html>`)],
      messageId: `<square.${number}@north.example>`,
      // the last two answer the same mail
      inReplyTo: number === 0 ? undefined : `<square.${Math.min(number - 1, TALK.length - 3)}@north.example>`,
      isAnswered: number < TALK.length - 1,
    };
  };
}

export const THREAD_LENGTH = TALK.length;
