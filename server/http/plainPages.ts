import { type Answer, textAnswer } from './answer.ts';

/** Pages that a real server has and the client leads to. */
const PAGES: Readonly<Record<string, [title: string, text: string]>> = {
  help: ['Help', 'The articles about mail, calendar and the other modules stand here.'],
  product: ['Halvern Quorvel®', 'The maker tells here what the product can do.'],
  support: ['Support', 'Suggestions and questions to the maker are taken here.'],
  feedback: ['Feedback', 'Users of the desktop program leave their suggestions here.'],
  quorvel: ['Download', 'The newest version of the desktop program can be fetched here.'],
  integration: ['Integration', 'What connects the mailbox with the programs of this computer can be fetched here.'],
};

export function plainPage(path: string): Answer | undefined {
  const name = /^\/(\w+)\//.exec(path)?.[1] ?? '';
  if (!Object.hasOwn(PAGES, name)) return undefined;
  const [title, text] = PAGES[name];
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
<p>${text}</p>
</html>
`;
  return textAnswer(200, page, 'text/html; charset=utf-8');
}
