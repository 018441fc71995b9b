/**
 * Letters between colleagues, the newest first: who writes, about what, and what. `{day+2}` becomes the name of the day
 * two days after the letter, `{date+9}` a date, `{month}` the letter's month.
 */
export const LETTERS: [from: string, subject: string, text: string][] = [
  [
    'luca.ferri',
    'The reading terrace gets its bench',
    'Hi Anna,\n\nthe carpenter said yes to the long bench. Nineteen metres in one line, with a gap for the old mooring ring. I have drawn the ring as a place to lock bicycles, tell me if that is a joke too many.\n\nLuca',
  ],
  [
    'karin.ek',
    'Keys for the new cupboard',
    'Good morning,\n\nthe sample cupboard by the stairs has a lock now. The key hangs behind the plant that nobody waters.\n\nKarin',
  ],
  [
    'freya.lindqvist',
    'Which birch?',
    'Dear Anna,\n\nthe nursery has two kinds: one that looks good at once, and one that looks good in ten years. I would like to take the second and ask the town to be patient.\n\nCould you say so in the meeting on {day+2}? From you it sounds reasonable, from me it sounds like gardening.\n\nFreya',
  ],
  [
    'samuel.okafor',
    'The crane comes early',
    'Anna,\n\nthe crane comes on {day+3} at six. The baker on the corner has been told and asks for a picture of the first beam.\n\nSamuel',
  ],
  [
    'mei.tanaka',
    'Model of the staircase',
    'Hi,\n\nthe model is on your desk, scale 1:20. Please don’t lift it by the handrail. Ask Jonas how I know.\n\nMei',
  ],
  [
    'aisha.rahman',
    'Facade: three shades of grey',
    'Hello Anna,\n\nI left the samples on the quay over night. The salt likes the middle one best, and so do I. The light one shows every gull.\n\nPictures tomorrow, when the rain has stopped.\n\nAisha',
  ],
  [
    'ruth.adler',
    'A kind word from the mayor',
    'Dear all,\n\nthe mayor called. She has walked past the building site every morning this week and says that people stop and look. She used the word “cheerful”. I have asked her to say it again in the council.\n\nRuth',
  ],
  ['jonas.weber', 'Ruler found', 'Behind the plotter. Sorry, everybody.\n\nJonas'],
  [
    'clara.novak',
    'Winter boats',
    'I have it! They go under the terrace. It is high enough, dry enough, and children can look at them from above.\n\nClara',
  ],
  [
    'priya.nair',
    'Budget of the park, second look',
    'Hi Anna,\n\nI moved the lamps from “nice to have” to “people will fall into the river”. With that the sum holds. The table is in the project folder; the yellow cells are guesses, the green ones are promises.\n\nPriya',
  ],
  ['henrik.dahl', 'Re: Bees', 'Fine. But they sign in at the front desk like everybody else.\n\nHenrik'],
  [
    'ines.duarte',
    'Bees',
    'Dear Anna,\n\nthe beekeeper from the allotments would lend us two hives for the roof. He asks for nothing but a ladder that doesn’t wobble.\n\nI know that you will say yes. I am writing so that I can show the mail to Henrik.\n\nInês',
  ],
  [
    'olivia.grant',
    'Photographs for the jury',
    'Hi Anna,\n\nI can take the pictures on {day+4} if the sky plays along. Please have somebody cross the bridge with something red: an umbrella, a scarf, a child on a bicycle.\n\nOlivia',
  ],
  [
    'david.cohen',
    'Noise in the reading room',
    'Anna,\n\nI have finished the sums. With the felt panels it is as quiet as a small forest, without them as a large kitchen. The panels cost less than I feared.\n\nDavid',
  ],
  [
    'mateo.silva',
    'Swings',
    'Hello,\n\nthe playground people say that nobody wants straight rows any more. I would hang the swings in a ring, so that children see each other. Grandparents sit in the middle.\n\nDoes that fit between the two lindens?\n\nMateo',
  ],
  [
    'zsofia.kiss',
    'Letters for the wall',
    'Dear Anna,\n\nI tried the name of the library in five typefaces. Four look like a bank. The fifth is attached to the wall of room “Greenhouse” with tape; please look at it from far away.\n\nZsófia',
  ],
  [
    'pavel.horak',
    'Snow on the roof',
    'Hi Anna,\n\none more question from the engineers: may snow slide towards the quay? I said no, people sit there. They asked: in winter? I said yes.\n\nPavel',
  ],
  [
    'tove.holm',
    'Old photographs of the harbour',
    'Anna, my aunt has found a box. Fishermen, nets, and on one picture the very shed that we are tearing down. She would like it to hang in the library.\n\nI would too.\n\nTove',
  ],
  [
    'martin.svensson',
    'Not me, the other Martin',
    'Hello,\n\nI got the mail about the stone samples again. The Martin who knows about stone sits upstairs. I am the Martin who repairs the printers.\n\nBest wishes\nMartin',
  ],
  ['samuel.okafor', 'First wall', 'It stands. The baker brought rolls for everybody. See you on site.\n\nSamuel'],
  [
    'aisha.rahman',
    'Two lorries full of glass',
    'Anna,\n\nthe big panes come in two lorries, on {date+12} and {date+14}. Between the two we can’t close the north side, so I have ordered tarpaulins, and sun.\n\nAisha',
  ],
  [
    'olivia.grant',
    'Your portrait',
    'Dear Anna,\n\nthe new picture for the web page is ready. You look like somebody who knows where the boats go in winter.\n\nOlivia',
  ],
  [
    'ruth.adler',
    'Party on the quay',
    'Dear all,\n\nwe meet on {day+10} on the quay, from five on. Bring something to eat and somebody to dance with. If it rains, we meet in the workshop and call it cosy.\n\nRuth',
  ],
  ['freya.lindqvist', 'Thank you', 'Dear Anna,\n\nthe town took our patient lindens. I owe you a cake.\n\nFreya'],
  [
    'jonas.weber',
    'Who took the long ruler',
    'It was in the workshop on {day-1}, now there is a short ruler in its place. I am not angry. I only measure badly with it.\n\nJonas',
  ],
  [
    'mei.tanaka',
    'Steps: 17 or 18?',
    'Hi Anna,\n\nwith 18 steps the staircase is a pleasure, with 17 it is allowed. Could we lower the landing by four centimetres?\n\nMei',
  ],
  [
    'priya.nair',
    'Travel costs',
    'Hello Anna,\n\nthe receipt from the ferry of last month says “2 coffees, 1 cinnamon bun”. I have booked the bun as office supplies.\n\nPriya',
  ],
  [
    'clara.novak',
    'Notes from the jury',
    'Hi,\n\nI wrote down what they asked:\n\n1. Where do the boats go in winter?\n2. Who waters the trees?\n3. Can a pram get down to the water?\n\nWe have good answers to two and three.\n\nClara',
  ],
  [
    'henrik.dahl',
    'Fire doors',
    'Anna,\n\nthe fire brigade wants the door to the terrace to open outwards. I said it does. They said: show us. Please let us make sure that it does.\n\nHenrik',
  ],
  [
    'luca.ferri',
    'A window for the cat',
    'The harbour master’s cat has slept in our site office since the first day. I have drawn her a small window. It isn’t in the plans that the town gets.\n\nLuca',
  ],
  [
    'david.cohen',
    'Piano',
    'The concert hall gives away an old piano. It would fit under the stairs. I know what you are thinking, and the answer is: felt.\n\nDavid',
  ],
  ['karin.ek', 'Post for you', 'A tube, one metre long, from the paper mill. It leans by the door.\n\nKarin'],
  [
    'mateo.silva',
    'Sand',
    'Hello Anna,\n\nsixteen tons of sand come on {day+5}. I have asked the kindergarten next door to test it.\n\nMateo',
  ],
  [
    'pavel.horak',
    'It carries',
    'I did the sums for Ben’s roof. It carries. I did them twice, because I wanted it not to.\n\nPavel',
  ],
  [
    'ben.ortiz',
    'The sketch',
    'All right, here it is in words: what if the whole roof were a garden that you can walk up to from the quay?\n\nDon’t answer at once.\n\nBen',
  ],
  [
    'ben.ortiz',
    'Coffee before the site visit?',
    'The ferry is at 9:10. If we take the one before, there is time for coffee on deck, and I can show you the sketch that I don’t dare to send yet.\n\nBen',
  ],
  [
    'zsofia.kiss',
    'Signs in the park',
    'Dear Anna,\n\ncould we do without the sign “Keep off the grass”? I have drawn one that says “Good grass for lying down”.\n\nZsófia',
  ],
  [
    'tove.holm',
    'Apples',
    'Two crates of apples from the old trees on the site stand in the kitchen. They are sour, and they bake well.\n\nTove',
  ],
  [
    'ines.duarte',
    'Storm tonight',
    'We have tied up the young trees with everything we could find. If you miss your scarf, look at the third magnolia.\n\nInês',
  ],
  [
    'samuel.okafor',
    'Concrete and weather',
    'Anna,\n\nwe wait with the floor until {day+6}. It rains too much now, and the concrete and I agree that there is no hurry.\n\nSamuel',
  ],
  [
    'ruth.adler',
    'Ten years of North',
    'Dear all,\n\nten years ago we were three people and one heater. Thank you for every drawing, every argument and every cake since then.\n\nRuth',
  ],
  [
    'aisha.rahman',
    'Larch or oak',
    'Hi Anna,\n\nlarch is cheaper and turns silver sooner. Oak lasts until our grandchildren complain about it. The client says: you decide. So: you decide.\n\nAisha',
  ],
  [
    'jonas.weber',
    'Model of the harbour',
    'The harbour model has got a small fishing boat. I don’t know who made it. It has nets.\n\nJonas',
  ],
  [
    'luca.ferri',
    'Questions from school',
    'Class 4b visited the building site and left a list. My favourite: “Will the books be afraid of the sea?”\n\nI would like to answer properly. Do you have an idea?\n\nLuca',
  ],
  [
    'priya.nair',
    'Good numbers',
    'Hello Anna,\n\nwe stayed below the budget in {month}. I have looked for the mistake for two days and didn’t find one. It seems to be true.\n\nPriya',
  ],
  [
    'clara.novak',
    'Competition: we are in the second round!',
    'Anna! We are through. Twelve offices, then five, and we are one of the five.\n\nThe jury liked the path along the water and wants to know where the boats go in winter. So do I. Can we sit down on {day+1}?\n\nClara',
  ],
  [
    'freya.lindqvist',
    'Seeds',
    'Anna, the envelope on your desk is wild flowers. Please throw them wherever the building site looks sad.\n\nFreya',
  ],
  [
    'karin.ek',
    'Umbrellas',
    'There are eleven umbrellas in the hall and it isn’t raining. Please take yours home.\n\nKarin',
  ],
];

/** Short answers that fit almost anything. */
export const ANSWERS = [
  'Thank you, that works for me.\n\nAnna',
  'Good idea. Let us look at it together tomorrow after lunch.\n\nAnna',
  'Yes, please go ahead.\n\nBest wishes\nAnna',
  'That made my morning. Thank you!\n\nAnna',
  'I have two small questions, I’ll come by your desk.\n\nAnna',
  'Agreed. Could you tell the others, too?\n\nAnna',
  'Let me sleep on it. You get an answer before ten.\n\nAnna',
  'I am on site until four and will read it on the ferry.\n\nAnna',
  'Perfect. The drawing goes to the town today.\n\nAnna',
  'Not quite: the second version has the better stairs. Otherwise yes.\n\nAnna',
];

/**
 * The weekly menu takes five of these, walking on by three from a random start and wrapping at the
 * end, so neighbours in the list don't land on neighbouring days. The five differ as long as the
 * length divides none of 3, 6, 9 and 12. With 16 entries that holds, with 12 the fifth dish would
 * be the first one again. An entry goes into the table cell without escaping, so it must not
 * contain `&` or `<`. The first dish of a week also stands in the subject in lower case, where a
 * proper name would lose its capital.
 */
export const DISHES = [
  'Potato soup with dill',
  'Fish cakes and cucumber',
  'Lentil stew',
  'Pasta with roasted peppers',
  'Mushroom risotto',
  'Baked cod with leeks',
  'Pancakes and apple sauce',
  'Tomato soup, grilled cheese',
  'Chickpea curry',
  'Vegetable lasagne',
  'Salmon, potatoes, peas',
  'Spinach pie',
  'Omelette with herbs',
  'Stuffed cabbage',
  'Barley salad with beetroot',
  'Noodles with sesame and greens',
];

/**
 * Points for the site meetings, three to a meeting, taken in steps of three from a random start.
 * The same three sentences go into the mail as a list and into the attached paper, so an entry has
 * to read well on its own in both places, in plain text. The three differ as long as the length
 * divides neither 3 nor 6. With ten entries a start at 9 gives 9, 2 and 5. Consecutive meetings
 * draw their starts independently, so a point may come back in a later one, and no entry should
 * depend on having been read before another.
 */
export const MINUTES = [
  'The north wall stands. The scaffolding moves to the east side at the end of the week.',
  'The windows of the first floor are in. Two panes have scratches and go back.',
  'The electricians ask for the final places of the reading lamps. Luca marks them on the floor with chalk.',
  'Rain has filled the pit again. The pump runs at night, with a cover, so that the neighbours can sleep.',
  'The staircase comes in one piece, by boat. The harbour master keeps the quay free from six to nine.',
  'The gulls have found the roof insulation. It is covered now.',
  'The fire brigade has seen the escape routes and is content.',
  'The delivery of larch is late by one week. Nobody has to wait for it.',
  'The lift shaft is two centimetres narrower than drawn. The lift fits.',
  'Visitors come on Saturdays. We need more small helmets.',
];

/**
 * Remarks for the mails of the plan room, one drawn for a mail. The remark, its author and the
 * sheet are drawn separately, so any of these sentences can end up under any colleague's name and
 * on any of the sheets, the paths in the park as well as the staircase. A new remark should
 * therefore not name its drawing or its writer. The text is escaped when it goes into the page, so
 * `&` and `<` may be written here as they are, and markup would show up as text.
 */
export const PLAN_COMMENTS = [
  'Could the door open to the other side? The pram has no room here.',
  'This column stands in the best place for a chair.',
  'Height checked on site: 2.74 m.',
  'I like this corner.',
  'The handrail should begin one step earlier.',
  'Please turn the shelves, the sun bleaches the spines.',
  'Is this a cupboard or a very small room?',
  'The lamp is drawn twice.',
  'Agreed with the engineers.',
  'We need a place for wet umbrellas.',
];
