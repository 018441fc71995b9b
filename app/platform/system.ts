import { exec, spawn } from 'node:child_process';
import { once } from 'node:events';
import { createRequire } from 'node:module';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { PasswordStore, Programs } from './Platform.ts';

const { env, platform } = process;

/** Where programs of this user keep their settings. */
export function settingsHome(): string {
  if (platform === 'win32') return env.APPDATA ?? join(homedir(), 'AppData', 'Roaming');
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  return env.XDG_CONFIG_HOME || join(homedir(), '.config');
}

/** Where programs are installed for this user alone. */
export function dataHome(): string {
  if (platform === 'win32') return env.LOCALAPPDATA ?? join(homedir(), 'AppData', 'Local');
  if (platform === 'darwin') return join(homedir(), 'Library');
  return env.XDG_DATA_HOME || join(homedir(), '.local', 'share');
}

export function systemPrograms(warn: (text: string) => void): Programs {
  return {
    async run(command, cwd) {
      return (await promisify(exec)(command, { cwd, windowsHide: true })).stdout;
    },

    async start(file, args) {
      const [code] = await once(spawn(file, args, { detached: true, stdio: 'ignore' }), 'exit');
      return code ?? -1;
    },

    open(target) {
      // none of these goes through a command interpreter
      const [opener, ...args] =
        platform === 'win32'
          ? ['rundll32', 'url.dll,FileProtocolHandler']
          : [platform === 'darwin' ? 'open' : 'xdg-open'];
      spawn(opener, [...args, target], { detached: true, stdio: 'ignore' })
        .on('error', (error) => warn(`Programs.open: ${error.message}`))
        .unref();
    },
  };
}

/** Loaded on first use: the package is native code, which may be missing for this system. */
function entry(service: string, account: string) {
  const { AsyncEntry }: typeof import('@napi-rs/keyring') = createRequire(import.meta.url)('@napi-rs/keyring');
  // Linux would otherwise fall back to the kernel's store, which forgets everything at the next boot
  return new AsyncEntry(service, account, { linux: { store: 'secret-service' } });
}

export const systemPasswords: PasswordStore = {
  get: async (service, account) => (await entry(service, account).getPassword()) ?? undefined,
  set: async (service, account, password) => entry(service, account).setPassword(password),
  delete: async (service, account) => void (await entry(service, account).deletePassword()),
};
