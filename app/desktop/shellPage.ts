import '../web/webmail/styles/client.css';
import './shellPage.css';
import type { PageSetup } from '../channels.ts';
import { loadLanguage, tableAddress } from '../web/webmail/locale/loadLanguage.ts';
import { lib } from '../web/webmail/locale/namespace.ts';
import { connect, IpcEvents } from './channel.ts';
import { startPageRules } from './pageRules.ts';
import { shell } from './shell.ts';

/** The first step of each of the shell's pages. */
export async function startShellPage(): Promise<PageSetup> {
  // the shell's start-up check looks for this name
  Reflect.set(globalThis, 'APP_ROOT', location.origin);
  Object.assign(namespace(), { shell });
  startPageRules(window);
  await connect();
  const setup = await IpcEvents.ask('getPageSetup');
  if (!setup.isMainWindow) Reflect.set(globalThis, 'child', true);
  IpcEvents.receiveInRender('reload', () => location.reload());
  return setup;
}

/** For pages that show texts without the client, which loads the language of its user itself. */
export async function loadShellLanguage({ language }: PageSetup): Promise<void> {
  await loadLanguage(language, tableAddress(language, '/webmail/translations'));
}

/** Adds the texts that the web's sign-in pages have in a table of their own. */
export async function addSignInTexts({ language }: PageSetup): Promise<void> {
  const { translation } = lib;
  const { lang } = document.documentElement;
  await loadLanguage(language, tableAddress(`${language}_login`, '/webmail/translations'));
  lib.translation = { ...translation, ...lib.translation };
  document.documentElement.lang = lang; // without that table most texts are still in the user's language
}

/** The object `dedov`, by which the client finds its host. */
export function namespace(page: Window = window): Record<string, Record<string, unknown> | undefined> {
  if (!Reflect.has(page, 'dedov')) Reflect.set(page, 'dedov', {});
  return Reflect.get(page, 'dedov');
}
