/** What the spam filter has caught; none of it does any harm. */
export const SPAM: [name: string, address: string, subject: string, text: string][] = [
  [
    'Dr. Wealth',
    'dr@wealth.example',
    'You own a castle',
    'Dear heir,\n\na distant uncle has left you a castle in the hills. We only need your shoe size and 40 crowns for the stamp.',
  ],
  [
    'Best Roof Ever',
    'roof@bestroof.example',
    'ROOF!!! Half price until midnight',
    'Your roof is old. We have seen it from a balloon. Call now.',
  ],
  [
    'Miracle Lamp',
    'shop@miracle.example',
    'This lamp makes you taller',
    'Ten minutes a day under the lamp, and your trousers will be too short. Money back if not.',
  ],
  [
    'Parcel Service',
    'parcel@parcels.south.example',
    'Your parcel is sad',
    'It waits in the cold. Confirm your address within two hours or we let it go.',
  ],
  [
    'Olga from the internet',
    'olga@south.example',
    'I have seen your bridge',
    'Hello, I liked your bridge very much. Do you also build hearts?',
  ],
  [
    'SEO Wizard',
    'wizard@ranking.example',
    'Be number 1 for “library”',
    'We put you before all other libraries of the world. The others don’t know yet.',
  ],
  [
    'Lottery of the North',
    'win@lottery.south.example',
    'Winner number 4 711 (you)',
    'You have won, although you never played. That is how good you are.',
  ],
  [
    'Cheap Columns',
    'columns@marble.south.example',
    'Antique columns, only slightly used',
    'Eleven columns, one with a crack. No questions, please.',
  ],
];
