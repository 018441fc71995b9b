/*
 * Holds writers of letters whose point is the form of the body: several parts, inline pictures,
 * plain text with links, colours, frames and sheer size. Most of them give `parts` explicitly,
 * which keeps the text as written instead of having it made from `text`. Pictures inside a body
 * are tied to attached files by content id, so an id in the markup and the one on the file must be
 * changed together.
 */
import { colleague } from '../people.ts';
import { fileOf } from '../pictures.ts';
import { file, html, plain, type Writer } from './letter.ts';
import { magazine } from './newsletters.ts';

const from = colleague;

/**
 * The content id is what a `cid:` address in the HTML refers to. The shown name falls back to the
 * picture's name with .png, so a picture of another type needs its own.
 */
const picture = (name: string, contentId: string, shown = `${name}.png`) => {
  const { contentType, content } = fileOf(name);
  return file(shown, contentType, content, contentId);
};

/** Two by two pixels of cream and pale green, which the browser blends. */
const LIGHT_PAPER =
  'iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAIAAAD91JpzAAAAF0lEQVR4nGP4/+vZi68PGD58f3Tt3S0ATnsLBFUDD9kAAAAASUVORK5CYII=';

/** Mails that are special in the form of their text. */
export const BODIES: Record<string, Writer> = {
  newsletter: magazine(1),
  // Each picture tests a different way of matching ids. The leaf is referenced twice but attached
  // once. The boat's id has angle brackets that its address lacks. The book's address has %20
  // where the id has a space. Two files share `twin@signs`, and the alt text fits the first of
  // them, the cup. Nothing refers to `nobody@signs`, so that file is left over as an ordinary
  // attachment.
  inlinePictures: () => ({
    from: from('zsofia.kiss'),
    subject: 'Four small signs for the park',
    parts: [
      html(
        '<!DOCTYPE html><html><body><p>Dear Anna,</p><p>these are the signs, at the size of a hand. The leaf stands for “lie down here”:</p>' +
          '<p><img src="cid:leaf@signs" width="96" height="96" alt="leaf"> <img src="cid:boat@signs" width="96" height="96" alt="boat"> <img src="cid:book%20sign@signs" width="96" height="96" alt="book"> <img src="cid:twin@signs" width="96" height="96" alt="cup"></p>' +
          '<p>And once more the leaf, because it turned out well:</p><p><img src="cid:leaf@signs" width="160" height="160" alt="leaf"></p><p>Zsófia</p></body></html>',
      ),
    ],
    files: [
      picture('leaf', 'leaf@signs'),
      picture('boat', '<boat@signs>'),
      { ...picture('book', 'book sign@signs', 'book & sign.png'), urlName: 'book%20sign.png?size=small&shade=warm' },
      picture('cup', 'twin@signs'),
      picture('leaf', 'twin@signs', 'second twin.png'),
      picture('cup', 'nobody@signs', 'left over.png'),
    ],
  }),
  // Both parts say the same thing. The `converted` flag sets the plain one apart; without it, this
  // would look like a mail with two separate texts.
  convertedPlain: () => ({
    from: from('ines.duarte'),
    subject: 'Honey',
    parts: [
      {
        ...plain('The bees have made their first honey. *Eleven jars.* One of them has your name on it.\n\nInês'),
        converted: true,
      },
      html(
        '<p>The bees have made their first honey. <b>Eleven jars.</b> One of them has your name on it.</p><p>Inês</p>',
      ),
    ],
  }),
  twoHtmlParts: ({ pictures }) => ({
    from: { name: 'Neighbours of the quay', address: 'list@neighbours.example' },
    subject: 'Postcards from the quay',
    parts: [
      html(
        `<p>This is how it looked from our window yesterday:</p><p><img src="${pictures}/pictures/harbour.svg" width="480" alt="The harbour in the evening"></p>`,
      ),
      html(
        '<hr><p style="color:#5d6779;font-size:12px;">You get this letter because you live, or build, on the quay.</p>',
      ),
    ],
  }),
  // The addresses stand beside characters that do not belong to them: a comma, quotation marks,
  // angle brackets, a closing full stop. The tabs and double spaces are lost if the text is put
  // into HTML without keeping white space. The line with two hyphens and a space is the usual
  // signature mark, so its trailing space must stay.
  plainLinks: () => ({
    from: from('pavel.horak'),
    subject: 'Links for the snow question',
    parts: [
      plain(
        'Hi Anna,\n\nas promised (see https://weather.example/snow/2019, page 4):\n\n\tTable of loads\thttps://tables.example/loads?zone=3&height=12\n\t"Old winters"\t"www.winters.example/north"\n\nThe man who knows it all is <arne.dale@neighbours.example>;  he answers  slowly, but always.\nThe file lies on the server as well: ftp://files.example/snow.txt.\n\n-- \nPavel',
      ),
    ],
  }),
  // The base address must end in a slash: `lake.svg` then resolves to /pictures/lake.svg, while
  // without the slash it would replace the last segment. If a client drops the base element, both
  // the picture and the link point somewhere else.
  relativeAddresses: ({ pictures }) => ({
    from: { name: 'Rowing Club Northhaven', address: 'club@rowing.example' },
    subject: 'Results of the regatta',
    parts: [
      html(
        `<html><head><base href="${pictures}/pictures/"></head><body><p><img src="lake.svg" width="480" alt="The lake"></p><p>Your boat came in third, and first among those who sang. <a href="results.html">All results</a></p></body></html>`,
      ),
    ],
  }),
  // The colours are attributes of the body element itself, so they are lost when only the content
  // of the body is taken over.
  bodyColors: () => ({
    from: { name: 'Grandma Else', address: 'else@neighbours.example' },
    subject: 'Recipe for the sour apples',
    parts: [
      html(
        '<html><body bgcolor="#fff7e0" text="#5a3d1e" link="#b4552d" vlink="#7b4b94"><h2>Apple cake</h2><p>Six sour apples, two eggs, a cup of sugar, half a pound of flour, butter as much as you dare.</p><p>The oven knows when it is ready. <a href="https://recipes.example/apples">My other recipes</a> are on the computer of your cousin.</p></body></html>',
      ),
    ],
  }),
  // This content id occurs in a CSS url() and not in an img element, so replacing image sources
  // alone does not find it.
  backgroundPicture: () => ({
    from: { name: 'Garden Centre Northhaven', address: 'spring@garden.example' },
    subject: 'Spring on the roof',
    parts: [
      html(
        '<table width="560" cellspacing="0" cellpadding="20"><tr>' +
          '<td width="180" bgcolor="#12343b"><h2 style="color:#fff;margin:0;">Spring sale</h2><p style="color:#cfe6e3;">Until Sunday</p></td>' +
          '<td style="background-image:url(cid:paper@garden);background-size:cover;">Tulips, crocuses and soil that a roof can carry. <a href="https://garden.example/sale">All offers</a></td>' +
          '</tr></table><p>Kind regards from the greenhouse</p>',
      ),
    ],
    files: [file('paper.png', 'image/png', Buffer.from(LIGHT_PAPER, 'base64'), 'paper@garden')],
  }),
  // A frameset takes the place of the body, and the only readable text is in noframes. A client
  // that shows no frames has to fetch it from there.
  framesetDocument: () => ({
    from: { name: 'Archive of the town', address: 'archive@northhaven.example' },
    subject: 'Catalogue of old maps',
    parts: [
      html(
        '<html><head><title>Old maps</title></head><frameset cols="30%,70%"><frame src="https://archive.example/list.html"><frame src="https://archive.example/map.html"><noframes><body><p>The catalogue has 412 maps of the harbour. The oldest one shows a whale.</p></body></noframes></frameset></html>',
      ),
    ],
  }),
  // The readings are computed and not drawn, so the document is the same each time: row 1 gives
  // 3.7, row 27 gives 99.9, and row 28 wraps round to 3.6.
  hugeDocument: () => {
    // 20,001 elements: 6,666 rows of three, the table and two paragraphs
    const rows = Array.from(
      { length: 6666 },
      (_, row) => `<tr><td>${row + 1}</td><td>${((row * 37) % 1000) / 10}</td></tr>`,
    );
    return {
      from: { name: 'Water gauge', address: 'gauge@northhaven.example' },
      subject: 'Water levels of the whole year',
      parts: [html(`<p>All readings, every hour and a bit.</p><table>${rows.join('')}</table><p>End.</p>`)],
    };
  },
  // The table sets its white background and its dark text together. A dark theme that changes just
  // one of them could make the numbers unreadable.
  whiteTable: () => ({
    from: from('priya.nair'),
    subject: 'Numbers for the quarter',
    parts: [
      html(
        '<table cellpadding="8" cellspacing="0" style="background:#ffffff;color:#111111;border:1px solid #dddddd;"><tr style="background:#f3f3f3;"><th align="left">Project</th><th align="right">Planned</th><th align="right">Spent</th></tr><tr><td>Harbour Library</td><td align="right">410 000</td><td align="right">396 500</td></tr><tr><td>Riverside Park</td><td align="right">120 000</td><td align="right">121 300</td></tr><tr><td>Small things</td><td align="right">8 000</td><td align="right">7 912</td></tr></table><p>The park is a little over. It was the lamps.</p>',
      ),
    ],
  }),
  // The body has no text besides the alt attribute, so a preview made from text nodes finds
  // nothing.
  singlePicture: () => ({
    from: from('olivia.grant'),
    subject: 'Good morning',
    parts: [html('<img src="cid:morning" width="640" alt="The lake in the morning">')],
    files: [picture('photo-lake', 'morning', 'lake.jpg')],
  }),
  // Giving the part explicitly makes this a plain-text mail; without `parts`, contentOf would
  // create an HTML part.
  emptyBody: () => ({ from: from('m.svensson'), subject: 'The answer is yes', parts: [plain('')] }),
};
