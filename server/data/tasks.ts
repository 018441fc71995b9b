/*
 * Fills a task folder with its first tasks. entriesOf chooses short entries by the folder's
 * segment and its user, and seedTasks turns them into stored tasks, with day and minute offsets
 * counted from the start of the world. The wanted order is held in sortOrder alone, since the
 * tasks are added back to front.
 */
import type { StoredTask } from '../api/tasks.ts';
import type { Folder } from '../world/folder.ts';
import { SEED_WATERMARK } from '../world/ids.ts';
import { Random } from '../world/random.ts';
import type { World } from '../world/world.ts';
import { toWall } from '../world/zone.ts';
import { isAnna } from './people.ts';

const MINUTE = 60_000;
const DAY = 86_400_000;

/**
 * The picked fields are copied into the task as they are; the three below are only input for a
 * calculation.
 */
interface Seed extends Partial<Pick<StoredTask, 'description' | 'status' | 'done'>> {
  /** Days from today. */
  due?: number;
  /** Minutes from now. */
  remind?: number;
  /** Its sort value is that of the task before, plus 1. */
  isTight?: true;
}
type Entry = [summary: string, seed?: Seed];

/**
 * Shared by the finished entries. An entry that spreads it can still add a due day or a
 * description.
 */
const DONE = { done: 100, status: 'tsCompleted' } as const;

/** Twenty-five, in her own order. */
const ANNAS: Entry[] = [
  ['Send the stair detail to the engineer', { due: -1, remind: -1500, description: 'At 1:5, with the handrail.' }],
  ['Sign the fee proposal for the park', { due: 0, remind: -30 }],
  ['Order the brick samples', { due: 1, description: 'The pale one and the one with the salt glaze.\nTen of each.' }],
  [
    'Answer the fire consultant',
    { due: 2, done: 50, status: 'tsInProgress', description: 'Two of three questions are done.' },
  ],
  ['Crane permit', { status: 'tsWaiting', description: 'The harbour office has had it since Monday.' }],
  [
    'Write the opening speech',
    { due: 10, remind: 9 * 1440, description: 'Five minutes. Thank the carpenters by name.' },
  ],
  ['Book the photographer', { due: 11 }],
  ['Check the window schedule'],
  ['Check the door schedule', { isTight: true }],
  ['Call Freya about the roof terrace', { description: 'Thyme instead of lavender?' }],
  ['R&D <b>budget</b> & "extras"', { description: '<img src=x onerror="document.title=\'ran\'"> stays text.' }],
  ['Prepare the feedback talk with Jonas', { due: 5 }],
  ['Measure the old boathouse again, this time with the long tape and somebody to hold its other end', { due: -6 }],
  ['Renew the professional insurance', { due: 40 }],
  ['Choose the lamps for the reading room', { description: '2700 K at the tables.' }],
  ['Réserver le train pour Marseille'],
  ['Count heads for the studio trip', { due: 4 }],
  ['Return the timber samples'],
  ['Draft the lecture for the school', { description: 'Bring the failed models too.' }],
  ['Tidy the model shop'],
  ['Submit the building permit', { ...DONE, due: -12 }],
  ['Pay the surveyor', { ...DONE, due: -3 }],
  ['Print the site plan', DONE],
  ['Walk the park with the neighbours', { ...DONE, description: 'Benches with backs, and leave the pear tree.' }],
  ['Order thermos flasks for the crew', DONE],
];

/** By the folder's segment. */
const OTHERS: Record<string, Entry[]> = {
  'site-tasks': [['Inspect the formwork', { due: 1 }], ['Photograph the north wall'], ['Move the site fence', DONE]],
  'home-tasks': [['New brake pads for the bicycle'], ['Start the rye bread', { due: 3 }]],
  'library-tasks': [
    ['Fix the entrance glass', { due: 6 }],
    ['Skirting behind the desk'],
    ['Test the smoke vents', DONE],
  ],
  'office-tasks': [['Update the standard details'], ['Service the plotter', { due: 20 }]],
  'public-tasks': [['Water the plants on the landing'], ['Descale the coffee machine', { due: 2 }]],
};

const VERBS = ['Measure', 'Photograph', 'Check', 'Draw', 'Price', 'Sign off'];
const PLACES = ['north wall', 'staircase', 'terrace', 'roof', 'cellar', 'lift shaft', 'quay', 'reading room'];

export function seedTasks(folder: Folder, world: World): void {
  const entries = entriesOf(folder);
  // Cut to the whole minute, so reminders carry no seconds.
  const now = Math.floor(world.startedAt / MINUTE) * MINUTE;
  // The day is cut after the change to wall time, so it is the day in the world's zone. At 23:30
  // UTC in a zone two hours ahead, today is already the next date.
  const today = Math.floor(toWall(now, world.timeZone) / DAY) * DAY;
  // Spaces the sort values widely and keeps the last one below 2^31. For 25 entries the step is
  // 82595524.
  const step = Math.floor(2 ** 31 / (entries.length + 1));
  // The offsets are taken out of the seed first, because the rest is spread last and would
  // otherwise overwrite the computed due. The tests are against undefined, so that a due of 0
  // means today. A tight task at index 8 gets 8 * step + 1, right after the 8 * step of index 7,
  // with no whole number free between them; the entry before it must not be tight itself.
  const tasks = entries.map(([summary, { due, remind, isTight, ...seed } = {}], index) => ({
    summary,
    description: '',
    location: '',
    status: 'tsNotStarted' as const,
    done: 0,
    priority: 'Normal' as const,
    isPrivate: false,
    sortOrder: isTight ? index * step + 1 : (index + 1) * step,
    due: due === undefined ? undefined : today + due * DAY,
    remindAt: remind === undefined ? undefined : now + remind * MINUTE,
    ...seed,
  }));
  // in another order than the user's, so that clients have to sort
  for (const task of tasks.reverse()) folder.add<StoredTask>(task, SEED_WATERMARK);
}

/**
 * Folders with another segment get the same tasks for any user, or none if the segment is unknown.
 * In the main folder only Anna and the user "big" have tasks.
 */
function entriesOf({ mailbox: { user }, segment }: Folder): Entry[] {
  if (segment !== 'tasks') return OTHERS[segment] ?? [];
  if (isAnna(user)) return ANNAS;
  const random = new Random(`${user}/${segment}`);
  // The remainders mix the cases. Index 9 becomes task 10: it has a due day (9 % 3 is 0), no
  // description (odd) and is done (9 % 5 is 4). Where the last test fails, false is spread, which
  // adds nothing.
  return Array.from({ length: user === 'big' ? 5000 : 0 }, (_, index) => [
    `${random.pick(VERBS)} the ${random.pick(PLACES)}, task ${index + 1}`,
    {
      due: index % 3 === 0 ? random.between(-20, 60) : undefined,
      description: index % 2 === 0 ? `Agreed on site, by the ${random.pick(PLACES)}.` : '',
      ...(index % 5 === 4 && DONE),
    },
  ]);
}
