/*
 * Fills a folder with notes when the world is set up. The folder's segment and its user decide
 * which texts it gets; seedNotes then gives each text a colour and two dates, counted back from
 * the start of the world, and adds them from the oldest to the newest. One random generator, made
 * from user and segment, serves both the generated texts and the dates, so the order of the draws
 * matters.
 */
import { ENUMS } from '../../app/web/webmail/api/catalogue/shape.ts';
import type { StoredNote } from '../api/notes.ts';
import type { Folder } from '../world/folder.ts';
import { SEED_WATERMARK } from '../world/ids.ts';
import { Random } from '../world/random.ts';
import type { World } from '../world/world.ts';
import { isAnna } from './people.ts';

const MINUTE = 60_000;
const DAY = 86_400_000;
const COLORS = ENUMS['notes.NoteColor'];

/** A text of exactly this length, of numbered repetitions. */
function filled(length: number, piece: (number: number) => string): string {
  // Pieces are added until the text is long enough, then it is cut one short and closed with a
  // full stop: for 1200, that is 1199 characters and the stop. The piece must never be empty, or
  // the loop would not end.
  let text = '';
  for (let number = 1; text.length < length; number++) text += piece(number);
  return `${text.slice(0, length - 1)}.`;
}

/** Forty, the newest first. */
const ANNAS = [
  'Before Thursday’s site meeting\n\n– ask Samuel about the crane permit\n– bring the two brick samples\n– print the stair detail at 1:5',
  'Reading room, afternoon light\nThe low sun reaches the third table at about four. Either deeper reveals or a lighter oak. Try both in the model.',
  'Call the harbour office\n+47 55 00 43 21, Mrs Haugen, before noon. Berth 3 stays closed until the quay wall is done.',
  'Opening speech, first thoughts\n\nA library is the only room in town where nobody asks what you came for.\n\nThank the carpenters by name. Keep it under five minutes.',
  'Plants for the roof terrace\nSea thrift, blue fescue, wild thyme, stonecrop. Freya says no lavender: too wet.',
  'Books to order\nA history of timber roofs\nThe small atlas of coastal plants\nSomething on acoustics that Luca hasn’t read',
  'Questions for the fire consultant\n1. Does the gallery count as a storey?\n2. Smoke vents in the skylight, or beside it?\n3. Width of the east stair',
  '\nThe first line of this one is empty: written in a hurry on the ferry.',
  'Door handles\nBrass ages well by the sea, steel stays cold in winter. Leather wrap for the children’s room?',
  'Ben’s birthday\nHe has mentioned the folding saw twice now.',
  'Riverside Park, walk with the neighbours\nThey want benches with backs, light on the lower path, and the old pear tree left alone.',
  'Measurements of the old boathouse\n11.40 × 6.85 m, ridge at 5.20 m. Door 2.90 m wide. The north sill is rotten.',
  'R&D <b>ideas</b> & "quotes"\n<img src=x onerror="document.title=\'ran\'"> stays text, as it should.',
  'Train to the timber fair\nOut 07:58, back 18:12. Seats on the left for the view.',
  filled(1200, (number) => `Shelf ${number} takes the atlases, lying flat, with a hand’s width of air above them; `),
  'Colours for the children’s room\nMoss, egg yolk and the grey of wet slate. No primary red.',
  'Feedback for Jonas\nHis sections are excellent. Let him present them himself next time.',
  'Things the model shop needs\nLime wood 2 mm, new blades, grey card, a broom of its own.',
  'Été à Marseille\nLe marché aux poissons à 8 h, puis la corniche à pied. Réserver pour deux.',
  'Acoustics\nAim for 0.8 s in the reading room. Felt behind the slats gives most of it.',
  filled(
    29_900,
    (number) =>
      `${number === 1 ? 'Site diary, typed up\n\n' : ''}Day ${number}: dry, light wind from the west. Formwork checked, deliveries on time.\n`,
  ),
  'Fee proposal, what to leave out\nSignage, loose furniture, the café’s kitchen.',
  'Bicycle\nNew brake pads, and the rear light flickers.',
  'Competition, town hall square\nLost, but the jury liked the rain garden. Use it in the park.',
  'Заметки с выставки\nДеревянные купола, очень тонкие рёбра. Спросить Ирину про каталог.',
  'Studio trip\nThe island church, the salt warehouse, lunch at the smokehouse. Count heads by Friday.',
  'Window seats\n45 cm high, 60 cm deep, a socket in every second one.',
  'What the librarians said\nSight lines matter more than shelf metres. And a sink near the story corner.',
  '木の継手\n金輪継ぎを模型で試す。美咲さんに図面を頼む。',
  'Paint\nLinseed oil on the shutters, three thin coats, a week apart.',
  'Photographer\nOnly in the first week of May, before the shelves are full.',
  'Interview questions\nShow us a detail that you got wrong.\nWhat do you draw when nobody asks?',
  'Tide table\nSpring tides in the second and fourth week: no deliveries on the lower quay.',
  'Lamps\n2700 K at the tables, 3000 K between the shelves. https://lamps.south.example/reading',
  'Gift for the site crew\nThermos flasks, twenty-two, with the little lighthouse on them.',
  'Stair\n17 risers of 168 mm. The handrail continues round the landing.',
  'Lecture at the school\nBring the failed models too.',
  'Archive boxes\nEverything before the town hall can go to the cellar.',
  'Coffee\nThe dark roast from the corner, two kilos a week. Three in a competition week.',
  'Why we started\nTo build few things, and to be able to walk past each of them for the rest of our lives.',
];

/** By the folder's segment. */
const OTHERS: Record<string, string[]> = {
  ideas: [
    'A floating reading room\nOn the old ferry, summers only.',
    'Seed library\nBorrow in spring, return in autumn.',
    'Rain chains instead of downpipes\nSo that the children can watch the roof work.',
    'A bench for every bus stop\nFrom the offcuts of the library’s oak.',
  ],
  recipes: [
    'Fish soup for twelve\n\n1.5 kg cod and salmon\n4 carrots, 2 leeks, 1 fennel\n2 l stock, 5 dl cream\n\nThe fish goes in last, off the heat.',
    'Cardamom buns\n\n1 kg flour, 5 dl milk, 150 g butter, 150 g sugar, 2 tbsp cardamom.\n12 minutes at 220 °C.',
    'Grandmother’s rye bread\nStart on Thursday to eat on Sunday.',
  ],
  'site-notes': [
    'Site office\nThe key hangs behind the fuse box. The heater takes ten minutes.',
    'Snag list, ground floor\n– scratch in the entrance glass\n– skirting missing behind the desk',
    'Deliveries\nBefore 7:30 or after 9:00, because of the school.',
  ],
  'detail-notes': [
    'Standard details\nUse the new parapet from now on; the old one leaks at the corners.',
    'Drawing numbers\nProject, storey, scale, running number.',
  ],
};

/**
 * Eight topics and four remarks make only 32 pairs; the running number is what keeps 2000
 * generated notes apart.
 */
const TOPICS = ['North wall', 'Staircase', 'Terrace', 'Roof', 'Cellar', 'Lift shaft', 'Quay', 'Reading room'];
const REMARKS = ['Measure again.', 'Photograph before it is covered.', 'Ask the engineer.', 'Agreed on site.'];

/** Spread over the past months, the first one written within the last hours. */
export function seedNotes(folder: Folder, world: World): void {
  // User and segment both go into the seed, so two folders of one user don't share their draws.
  const random = new Random(`${folder.mailbox.user}/${folder.segment}`);
  // For the big mailbox this already draws from the generator, two picks a note. Moving it below
  // the dates, or adding a draw to it, would change all the dates there.
  const texts = textsOf(folder, random);
  // Four days apart at most, and closer when there are more than 175 texts, so that all fit into
  // about 700 days. Forty notes reach back 156 days; 2000 notes lie 8.4 hours apart. With no texts
  // the division gives Infinity, the four days win, and the loop below doesn't run.
  const step = Math.min(4 * DAY, (700 * DAY) / texts.length);
  // Cut to the whole minute; as all offsets below are whole minutes too, no date has stray
  // seconds.
  const now = Math.floor(world.startedAt / MINUTE) * MINUTE;
  // The lists have the newest first, so counting down adds the oldest first. The index serves as
  // the age: 0 is the newest note.
  for (let age = texts.length - 1; age >= 0; age--) {
    // The random part varies by 280 minutes at most, less than the 504 between two of the 2000
    // notes, so the order by creation follows the list. A later change lies at most as many hours
    // back as the age, and a step is longer than an hour, so no note is changed before it was
    // created.
    const createdAt = now - Math.round((age * step) / MINUTE) * MINUTE - random.between(20, 300) * MINUTE;
    // some were changed later, so that the two orders by date differ
    const modifiedAt = age % 4 === 3 ? now - random.between(1, age * 60) * MINUTE : createdAt;
    // The colours go round in turn, so neighbours in the list differ as long as there is more than
    // one colour.
    const color = COLORS[(age + 1) % COLORS.length];
    folder.add<StoredNote>({ text: texts[age], color, position: {}, createdAt, modifiedAt }, SEED_WATERMARK);
  }
}

/**
 * The segment is looked at first: folders other than 'notes' get the same texts for any user, and
 * an unknown segment gets none. In 'notes' the user decides, and whoever is neither Anna, a
 * language user nor 'big' starts empty.
 */
function textsOf({ mailbox: { user }, segment }: Folder, random: Random): string[] {
  if (segment !== 'notes') return OTHERS[segment] ?? [];
  if (isAnna(user)) return ANNAS;
  // Numbered downwards, since the newest comes first: index 0 is note 2000, and the last one is
  // note 1.
  const note = (_: unknown, index: number) => `${random.pick(TOPICS)}, note ${2000 - index}\n${random.pick(REMARKS)}`;
  return user === 'big' ? Array.from({ length: 2000 }, note) : [];
}
