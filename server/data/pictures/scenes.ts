/*
 * Builds landscapes as SVG text. A scene makes one Random from its own name and passes it to the
 * helpers, which return strings of elements; picture joins these inside the root element. The
 * order of the parts is the order of painting, so a later part covers an earlier one. The helpers
 * also draw their numbers in turn from that shared Random, so a draw that is added or moved
 * changes what the later ones get.
 */
import { Random } from '../../world/random.ts';

/**
 * The pictures of the seed's mails, drawn by code: landscapes around the town in which everything plays. As drawings they
 * serve the newsletters; the photographs are made from the same scenes.
 */
export const SCENES: Record<string, () => string> = { harbour, library, park, lake, garden };

/**
 * Many coordinates below are plain numbers chosen for 1200 by 800, such as the quay and the river,
 * so a change here does not move them.
 */
const WIDTH = 1200;
const HEIGHT = 800;

type Point = [x: number, y: number];

/** Evening over the old harbour. */
function harbour(): string {
  const random = new Random('harbour');
  const horizon = 500;
  // The sun stands at 460 with a radius of 44 and so reaches 504, below the horizon at 500. The
  // sea is painted after it and hides that edge, along with the lower half of the glow. The glints
  // use the sun's x of 800, which puts them beneath it.
  return picture(
    gradient('sky', ['#22305e', '#5d4a7c', '#c8707a', '#f7a878', '#ffdba6']),
    gradient('sea', ['#f2b48a', '#a8637a', '#4a3f6e', '#1f2a52']),
    rect('url(#sky)', 0, horizon),
    clouds(random, 130, '#ffd9c0', 0.35),
    sun(800, horizon - 40, 44, '#fff2cf', '#ffb980'),
    ridge(random, horizon - 90, 70, 5, '#8a6588', horizon),
    ridge(random, horizon - 40, 50, 7, '#64507c', horizon),
    town(random, horizon, 60, 720, '#3a2f57', '#ffd694'),
    rect('url(#sea)', horizon, HEIGHT),
    glints(random, 800, horizon, '#ffe2b4'),
    boat(330, 590, 1.1, '#1c1f3d', '#fbe6cf'),
    boat(980, 560, 0.7, '#2a2549', '#f3c9b4'),
    quay('#191b36'),
  );
}

/** The planned library on the quay. */
function library(): string {
  const random = new Random('library');
  const ground = 560;
  const slats = Array.from({ length: 62 }, (_, index) => {
    const x = 300 + index * 10;
    // The same wave is added to the top and taken from the height, so all slats end at 550. Where
    // the sine is 1, the top is 264 and the height 286.
    return `<rect x="${x}" y="${250 + Math.sin(index / 9) * 14}" width="4" height="${300 - Math.sin(index / 9) * 14}" fill="#a8713f"/>`;
  });
  // Three floors of ten rooms. A room is 56 wide in steps of 62, so the last one ends at 306 + 558
  // + 56 = 920, inside the front that ends at 930.
  const rooms = [0, 1, 2].flatMap((floor) =>
    Array.from({ length: 10 }, (_, index) => {
      const light = random.pick(['#ffe9b8', '#ffdf9c', '#f9d188', '#ffefcb']);
      return `<rect x="${306 + index * 62}" y="${268 + floor * 96}" width="56" height="82" fill="${light}"/>`;
    }),
  );
  const shelves = Array.from({ length: 46 }, () => {
    const x = 306 + random.between(0, 9) * 62 + random.between(4, 44);
    // 46 down plus a height of 36 makes 82, the height of a room, so the spine stands on the
    // room's lower edge.
    const y = 268 + random.between(0, 2) * 96 + 46;
    return `<rect x="${x}" y="${y}" width="5" height="36" fill="${random.pick(['#c26a4a', '#3f7d7b', '#d9a441', '#5b5f86'])}"/>`;
  });
  // Rooms, shelves and slats go over the brown front in that order. The group near the end is the
  // reflection: its matrix maps y to 905 - 0.42 * y, which turns the building over and flattens
  // it. The foot at 560 lands at about 670, in the water that starts at 640, and the eaves at 252
  // land at about 799.
  return picture(
    gradient('sky', ['#6fa3c4', '#a9cbd9', '#e8e6d6', '#f8dfbf']),
    gradient('sea', ['#b9c8c6', '#6f97a6', '#3f6c82']),
    gradient('roof', ['#4b5a63', '#33424b']),
    rect('url(#sky)', 0, ground),
    clouds(random, 160, '#ffffff', 0.6),
    ridge(random, ground - 130, 60, 6, '#9db6ba', ground),
    ridge(random, ground - 70, 40, 8, '#7d9c9b', ground),
    '<path d="M270 252L620 190 950 252V268H270z" fill="url(#roof)"/>',
    '<rect x="290" y="262" width="640" height="298" fill="#7c5230"/>',
    ...rooms,
    ...shelves,
    ...slats,
    '<rect x="270" y="556" width="690" height="14" fill="#d8d2c4"/>',
    tree(150, ground + 6, 92, '#5e8a5a', random),
    tree(228, ground + 4, 62, '#77a066', random),
    tree(1050, ground + 6, 104, '#527d55', random),
    rect('#c9c2b2', ground + 6, 640),
    ...[210, 480, 540, 706, 860, 1010].map((x) => walker(x, 628, random)),
    rect('url(#sea)', 640, HEIGHT),
    '<g opacity="0.35" transform="matrix(1 0 0 -0.42 0 905)">',
    '<rect x="290" y="262" width="640" height="298" fill="#ffdf9c"/><path d="M270 252L620 190 950 252V268H270z" fill="#33424b"/></g>',
    glints(random, 620, 640, '#fff4da'),
  );
}

/** Riverside Park on a morning in May. */
function park(): string {
  const random = new Random('park');
  // The filter keeps the strip of the river free, so fewer than 16 trees may remain. Sorting by y
  // paints the nearer ones last, over those behind. The y sets the size as well: 57 at 430 and 120
  // at 520.
  const trees = Array.from({ length: 16 }, () => ({ x: random.between(20, 1180), y: random.between(430, 520) }))
    .filter(({ x }) => x < 430 || x > 690)
    .sort((a, b) => a.y - b.y);
  const flowers = Array.from({ length: 260 }, () => {
    const y = random.between(600, 795);
    const x = random.between(0, WIDTH);
    // Flowers grow towards the viewer: the radius is 1.3 at y 600 and 4.6 at 795.
    return `<circle cx="${x}" cy="${y}" r="${((y - 520) / 60).toFixed(1)}" fill="${random.pick(['#f4c542', '#ffffff', '#e8749a', '#f9e07f'])}"/>`;
  });
  // The meadow starts at 440, above the 460 where sky and ridges end, so it covers their straight
  // lower edges. River and path come after the flowers and hide those that fall on them.
  return picture(
    gradient('sky', ['#8fc6dd', '#cfe7e4', '#fdf3d9']),
    gradient('meadow', ['#a9c978', '#7fae5f', '#4f8a4d']),
    gradient('river', ['#e6f1ec', '#9cc9d3', '#5c9fb5']),
    rect('url(#sky)', 0, 460),
    sun(250, 190, 46, '#fffdf0', '#fff0c2'),
    clouds(random, 110, '#ffffff', 0.75),
    ridge(random, 370, 50, 5, '#a7c4b0', 460),
    ridge(random, 410, 36, 7, '#86ae8c', 460),
    rect('url(#meadow)', 440, HEIGHT),
    ...flowers,
    '<path d="M560 440C640 500 430 540 520 610S760 720 640 800H1010C1040 700 700 660 690 590S690 500 600 440z" fill="url(#river)"/>',
    '<path d="M0 690C220 640 330 690 470 660L500 690C340 730 220 690 0 740z" fill="#e9dcbd"/>',
    ...trees.map(({ x, y }) =>
      tree(x, y, 50 + (y - 420) * 0.7, random.pick(['#5c9152', '#6fa45a', '#4b7f4c']), random),
    ),
    walker(250, 690, random),
    walker(282, 688, random),
  );
}

/** The lake above the town, early in the morning. */
function lake(): string {
  const random = new Random('lake');
  const shore = 520;
  const far = mountains(random, shore, 250, 9, '#7f95b5', '#eef2f7');
  // Kept in a variable because it is painted twice, upright and as the reflection. A second call
  // would draw other peaks. The mirror maps y to 910 - 0.75 * y, so the shore at 520 stays at 520
  // and a peak at 360 appears at 640.
  const near = mountains(random, shore, 170, 7, '#516c8d', '#d9e4ee');
  return picture(
    gradient('sky', ['#3f6796', '#8db0cf', '#f1d9c8', '#fbe7cd']),
    gradient('water', ['#e9d4c4', '#86a5be', '#37597f', '#23405f']),
    rect('url(#sky)', 0, shore),
    clouds(random, 120, '#fff3e6', 0.5),
    far,
    mist(380, 0.5),
    near,
    firs(random, shore, '#2d4a55', 90),
    mist(470, 0.45),
    rect('url(#water)', shore, HEIGHT),
    `<g opacity="0.3" transform="matrix(1 0 0 -0.75 0 ${shore * 1.75})">${near}</g>`,
    glints(random, 620, shore, '#fff2df'),
    boat(420, 660, 0.8, '#2a2f3a', 'none'),
  );
}

/** What the gardeners plant this year. */
function garden(): string {
  const random = new Random('garden');
  const stems = Array.from({ length: 90 }, (_, index) => {
    const x = random.between(0, WIDTH);
    // Later stems start lower and get bigger, so they look nearer and cover the earlier ones. With
    // a draw of 100, index 0 has its top at 280 and size 16, while index 80 has 400 and 36.
    const top = 180 + random.between(0, 330) + index * 1.5;
    const color = random.pick(['#d9487a', '#f29f4b', '#f4cf5d', '#8d6fc0', '#e8e3f3', '#c63f4f']);
    const size = 16 + index / 4;
    const bend = random.between(-40, 40);
    // The stem bends through a control point halfway up, then come its leaf and the flower head,
    // which reaches from x - size to x + size.
    return [
      `<path d="M${x} ${HEIGHT}Q${x + bend} ${(top + HEIGHT) / 2} ${x} ${top}" stroke="#3f7a4c" stroke-width="${3 + index / 30}" fill="none"/>`,
      `<path d="M${x} ${top + 140}q${bend * 2} -70 ${bend} -130q-${Math.abs(bend) / 2} 60 -${bend} 130z" fill="#57965c"/>`,
      `<path d="M${x - size} ${top}q0 ${size * 1.9} ${size} ${size * 1.9}t${size} -${size * 1.9}l-${size / 2} ${size * 0.6}L${x} ${top - size * 0.3}l-${size / 2} ${size * 0.9}z" fill="${color}"/>`,
    ].join('');
  });
  return picture(
    gradient('back', ['#f7efd9', '#dbe6c6', '#8db58a', '#2f5b45']),
    rect('url(#back)', 0, HEIGHT),
    sun(900, 140, 52, '#ffffff', '#fff6d8'),
    ...stems,
  );
}

/**
 * photoSvg puts its effects behind the opening svg tag and before the first closing one, so the
 * text has to begin with that tag and no part may hold an svg element of its own.
 */
function picture(...parts: string[]): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">${parts.join('')}</svg>`;
}

function gradient(id: string, colors: readonly string[]): string {
  // Spreads the stops evenly: five colours give 0, 0.25, 0.5, 0.75 and 1. It takes at least two
  // colours, as one alone would divide 0 by 0. The gradient runs from top to bottom of the shape
  // that it fills, not of the whole picture.
  const stops = colors.map((color, index) => `<stop offset="${index / (colors.length - 1)}" stop-color="${color}"/>`);
  return `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${stops.join('')}</linearGradient>`;
}

/**
 * Takes the lower edge, not a height: 500 and 800 give a height of 300. The bottom must not lie
 * above the top, since SVG allows no negative height.
 */
const rect = (fill: string, top: number, bottom: number) =>
  `<rect y="${top}" width="${WIDTH}" height="${bottom - top}" fill="${fill}"/>`;

function sun(x: number, y: number, radius: number, color: string, glow: string): string {
  // The id holds the x, so two suns in one picture need different x values to keep their own glow.
  // The glow is six times as wide as the disc: 264 for a radius of 44.
  const id = `glow${x}`;
  return (
    `<radialGradient id="${id}"><stop offset="0" stop-color="${glow}" stop-opacity="0.9"/><stop offset="1" stop-color="${glow}" stop-opacity="0"/></radialGradient>` +
    `<circle cx="${x}" cy="${y}" r="${radius * 6}" fill="url(#${id})"/><circle cx="${x}" cy="${y}" r="${radius}" fill="${color}"/>`
  );
}

function clouds(random: Random, y: number, color: string, opacity: number): string {
  const bands = Array.from({ length: 9 }, () => {
    const x = random.between(-100, WIDTH);
    const width = random.between(160, 420);
    const top = y + random.between(-90, 130);
    return `<rect x="${x}" y="${top}" width="${width}" height="${random.between(8, 22)}" rx="11"/>`;
  });
  // The filter area is far larger than the bands, because the blur spreads past them and would
  // otherwise be cut off at a visible edge.
  return `<filter id="soft" x="-20%" y="-200%" width="140%" height="500%"><feGaussianBlur stdDeviation="14 5"/></filter><g fill="${color}" opacity="${opacity}" filter="url(#soft)">${bands.join('')}</g>`;
}

function ridge(random: Random, y: number, height: number, bumps: number, color: string, bottom: number): string {
  const step = WIDTH / bumps;
  let path = `M0 ${bottom}V${y}`;
  for (let index = 0; index < bumps; index++) {
    const x = index * step;
    // A quadratic curve goes only half the way to its control point, so a draw of 70 lifts the
    // middle about 35 above y. Each curve starts where the last one ended, which leaves no gap;
    // with 5 bumps the joints lie 240 apart.
    path += `Q${(x + step / 2).toFixed()} ${y - random.between(0, height)} ${(x + step).toFixed()} ${y + random.between(-10, 14)}`;
  }
  return `<path d="${path}V${bottom}z" fill="${color}"/>`;
}

function mountains(random: Random, bottom: number, height: number, count: number, rock: string, snow: string): string {
  const peaks = Array.from({ length: count }, (_, index): Point => {
    // Each peak has its own share of the width and strays up to 40 from its middle. For a height
    // of 250 the peaks rise between 190 and 320 above the bottom.
    return [(index + 0.5) * (WIDTH / count) + random.between(-40, 40), bottom - height - random.between(-60, 70)];
  });
  return peaks
    .map(([x, y]) => {
      // A peak 200 high is 170 wide to each side, with snow 52 deep. The snow's left corner lies
      // 0.85 * 52 = 44.2 from the middle, exactly on the slope, because both use the factor 0.85.
      // The jagged edge returns to its starting height 24.4 to the right of the middle, and the
      // path closes from there to the top.
      const wide = (bottom - y) * 0.85;
      const cap = (bottom - y) * 0.26;
      const edge = `l${cap * 0.3} ${-cap * 0.25} ${cap * 0.32} ${cap * 0.3} ${cap * 0.36} ${-cap * 0.32} ${cap * 0.34} ${cap * 0.27}`;
      return (
        `<path d="M${x - wide} ${bottom}L${x} ${y}L${x + wide} ${bottom}z" fill="${rock}"/>` +
        `<path d="M${x} ${y}L${x + wide} ${bottom}H${x + wide * 0.2}z" fill="#1b2f4c" opacity="0.18"/>` +
        `<path d="M${x} ${y}L${x - cap * 0.85} ${y + cap}${edge}z" fill="${snow}"/>`
      );
    })
    .join('');
}

function firs(random: Random, shore: number, color: string, count: number): string {
  const trees = Array.from({ length: count }, () => {
    const x = random.between(-10, WIDTH + 10);
    // Trees are lowest in the middle and grow towards the sides, which frames the lake: the factor
    // is 0.35 at x 600 and 1.35 at either border.
    const height = random.between(26, 78) * (Math.abs(x - WIDTH / 2) / 600 + 0.35);
    return `M${x - height / 5} ${shore}L${x} ${(shore - height).toFixed()}L${x + height / 5} ${shore}z`;
  });
  // The strip of 12 along the shore closes the gaps between the trees.
  return `<path d="${trees.join('')}M0 ${shore}V${shore - 12}H${WIDTH}V${shore}z" fill="${color}"/>`;
}

/**
 * The y in the id gives each band its own filter. The band extends 60 past both borders, so its
 * blurred ends stay out of view.
 */
const mist = (y: number, opacity: number) =>
  `<filter id="mist${y}" x="-20%" y="-100%" width="140%" height="300%"><feGaussianBlur stdDeviation="30 12"/></filter>` +
  `<rect x="-60" y="${y}" width="${WIDTH + 120}" height="46" fill="#fff4ea" opacity="${opacity}" filter="url(#mist${y})"/>`;

function town(random: Random, bottom: number, from: number, to: number, wall: string, light: string): string {
  let houses = '';
  for (let x = from; x < to; ) {
    // The loop starts a house as long as x is below the end, so the last one may stand beyond it.
    const width = random.between(34, 62);
    const height = random.between(40, 96);
    const top = bottom - height;
    houses += `<path d="M${x} ${bottom}V${top}L${x + width / 2} ${top - random.between(14, 30)}L${x + width} ${top}V${bottom}z" fill="${wall}"/>`;
    // A house 40 wide and 60 high has rows at 10, 28 and 46 below its top and columns at 7 and 20,
    // so six places for a window. Only lit windows are drawn.
    for (let floor = top + 10; floor < bottom - 12; floor += 18) {
      for (let window = x + 7; window < x + width - 10; window += 13) {
        if (random.chance(0.55)) houses += `<rect x="${window}" y="${floor}" width="6" height="9" fill="${light}"/>`;
      }
    }
    // One less than the width, so neighbours overlap and no line of sky shows between them.
    x += width - 1;
  }
  const tower = `<path d="M420 ${bottom}V${bottom - 150}L434 ${bottom - 240}L448 ${bottom - 150}V${bottom}z" fill="${wall}"/>`;
  return tower + houses;
}

function glints(random: Random, x: number, top: number, color: string): string {
  const lines = Array.from({ length: 60 }, () => {
    // The power pushes the values towards 0, so more glints lie near the far edge, where they are
    // also shorter, thinner and closer together. A draw of 0.25 gives a depth of 0.125: with the
    // top at 500 that is y 542, a height of 2 and a spread of 155.
    const depth = random.next() ** 1.5;
    const y = top + 6 + depth * (HEIGHT - top - 12);
    const width = 14 + depth * 120 * random.next();
    const centre = x + (random.next() - 0.5) * (90 + depth * 520);
    return `<rect x="${(centre - width / 2).toFixed()}" y="${y.toFixed()}" width="${width.toFixed()}" height="${(1.5 + depth * 4).toFixed(1)}" rx="2"/>`;
  });
  return `<g fill="${color}" opacity="0.5">${lines.join('')}</g>`;
}

function boat(x: number, y: number, scale: number, hull: string, sail: string): string {
  // The boat is drawn around its own zero point and moved afterwards, so scale does not change
  // where it floats. A sail of "none" removes the mast as well.
  return `<g transform="translate(${x} ${y}) scale(${scale})"><path d="M0 -4V-150" stroke="${sail === 'none' ? 'none' : hull}" stroke-width="4"/><path d="M6 -146Q70 -70 62 -18H6z" fill="${sail}"/><path d="M-6 -130Q-44 -60 -46 -18H-6z" fill="${sail}" opacity="0.8"/><path d="M-72 -8H84L60 18H-52z" fill="${hull}"/><path d="M-60 24H66" stroke="${hull}" stroke-width="5" opacity="0.35"/></g>`;
}

const quay = (color: string) =>
  `<path d="M0 800V742H470V726H486V742H640V800z" fill="${color}"/><path d="M90 742V660M90 664q16 -14 30 0" stroke="${color}" stroke-width="6" fill="none"/><circle cx="122" cy="672" r="8" fill="#ffe3a6"/>`;

function tree(x: number, y: number, size: number, color: string, random: Random): string {
  // x and y are the foot of the trunk. The circles lie around a point 0.95 of the size above it
  // and reach at most 1.67 of the size up, so a tree of size 100 needs up to 167 units.
  const leaves = Array.from({ length: 9 }, () => {
    const angle = random.next() * 6.28;
    const away = random.next() * size * 0.34;
    const radius = size * (0.24 + random.next() * 0.14);
    return `<circle cx="${(x + Math.cos(angle) * away).toFixed()}" cy="${(y - size * 0.95 + Math.sin(angle) * away).toFixed()}" r="${radius.toFixed()}"/>`;
  });
  return `<rect x="${x - size * 0.04}" y="${y - size * 0.8}" width="${size * 0.08}" height="${size * 0.8}" fill="#6b4a35"/><g fill="${color}">${leaves.join('')}</g><circle cx="${x - size * 0.12}" cy="${y - size * 1.08}" r="${size * 0.2}" fill="#fff" opacity="0.12"/>`;
}

function walker(x: number, y: number, random: Random): string {
  const coat = random.pick(['#c2543f', '#2f6f73', '#d8a13c', '#48506f', '#8a4a6b']);
  // y is the ground under the feet, and the head ends 38.5 above it, whatever the distance.
  return `<circle cx="${x}" cy="${y - 34}" r="4.5" fill="#3b2d2a"/><path d="M${x - 6} ${y - 12}L${x - 4} ${y - 28}H${x + 4}L${x + 6} ${y - 12}z" fill="${coat}"/><path d="M${x - 2} ${y - 12}L${x - 4} ${y}M${x + 2} ${y - 12}L${x + 4} ${y}" stroke="#2f3440" stroke-width="3"/>`;
}
