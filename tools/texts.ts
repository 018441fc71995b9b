import { readFileSync, writeFileSync } from 'node:fs';
import { contexts } from '../app/web/webmail/locale/contexts.ts';
import { checkTables, collectProject, translations } from './texts/project.ts';
import { readTable, writeEnglish } from './texts/tables.ts';

/**
 * `texts` checks the texts of the code and the tables of all languages, `texts list` prints each text with its context
 * and place, `texts english` adds new texts with several forms to the English table.
 */
export default async function texts([command]: string[]): Promise<void> {
  const found = collectProject();
  if (command === 'list') {
    const lines = found.texts.map(({ text, context, place }) => `${context}\t${JSON.stringify(text)}\t${place}`);
    console.log(lines.join('\n'));
    return;
  }
  if (command === 'english') {
    const file = `${translations}/en.js`;
    writeFileSync(file, writeEnglish(readTable(readFileSync(file, 'utf8')), found.texts, contexts));
  }
  const faults = [...found.faults, ...checkTables(found.texts)];
  for (const fault of faults) console.error(fault);
  console.log(`${found.texts.length} texts, ${faults.length} faults`);
  if (faults.length > 0) process.exitCode = 1;
}
