/*
 * Answers a few fixed addresses with short static pages, and lends their frame to other code that
 * needs a simple page. For an unknown name `plainPage` gives undefined, not a 404, so that the
 * router can go on to the built files.
 */
import { type Answer, textAnswer } from './answer.ts';

/** Pages that a real server has and the client leads to. */
const PAGES: Readonly<Record<string, [title: string, text: string]>> = {
  help: ['Help', 'The articles about mail, calendar and the other modules stand here.'],
  product: ['Halvern Quorvel®', 'The maker tells here what the product can do.'],
  support: ['Support', 'Suggestions and questions to the maker are taken here.'],
  feedback: ['Feedback', 'Users of the desktop program leave their suggestions here.'],
  quorvel: ['Download', 'The newest version of the desktop program can be fetched here.'],
  certificate: ['Certificate', 'This browser trusts the certificate of the server. You can go back and sign in.'],
};

export function plainPage(path: string): Answer | undefined {
  // Needs a slash after the name: "/help/" and "/help/a" give "help", while "/help" gives an empty
  // name.
  const name = /^\/(\w+)\//.exec(path)?.[1] ?? '';
  // An own-property check, because a plain lookup would also find inherited names such as
  // "constructor".
  if (!Object.hasOwn(PAGES, name)) return undefined;
  const [title, text] = PAGES[name];
  return plainPageOf(title, `<p>${text}</p>`);
}

/** Title and content are markup. */
export function plainPageOf(title: string, content: string): Answer {
  // Title and content go in unescaped, so callers must escape any text that isn't meant as markup.
  const page = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark }
  body { font: 16px/1.5 system-ui, sans-serif; max-width: 36em; margin: 12vh auto; padding: 0 24px }
</style>
<h1>${title}</h1>
${content}
</html>
`;
  return textAnswer(200, page, 'text/html; charset=utf-8');
}
