import { cpSync, existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { themeFiles } from '../app/web/webmail/styles/themes.ts';

/** Adds the files to a build of the client that the bundler leaves out: texts, themes, icons and sounds. */
export function copyClientFiles(folder: string): void {
  const translations = 'app/web/webmail/translations';
  if (existsSync(translations)) cpSync(translations, `${folder}/translations`, { recursive: true });
  mkdirSync(`${folder}/resource/themes`, { recursive: true });
  for (const [name, css] of themeFiles()) writeFileSync(`${folder}/resource/themes/${name}`, css);
  const icons = 'app/web/webmail/styles/brand/icons';
  cpSync(icons, `${folder}/resource`, { recursive: true });
  cpSync(`${icons}/qvi.ico`, `${folder}/favicon.ico`); // notifications and other pages use this address
  cpSync('app/web/webmail/styles/brand/logos', folder, { recursive: true });
  cpSync('app/web/webmail/sounds', `${folder}/resource`, { recursive: true });
}
