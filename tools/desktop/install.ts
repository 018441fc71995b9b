/*
 * Copies a built program into a folder for its version, switches the installation to it, and then
 * writes a launcher script and an entry for the system's menu. Installing and uninstalling get
 * their paths from the same function, so a home given to one must be given to the other. Windows
 * gets a script with a shortcut, other systems a shell script with an app bundle or a desktop
 * file.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { WINDOW_CLASS } from '../../app/platform/chromiumProfile.ts';
import { Installation } from '../../app/platform/installation.ts';
import { dataHome, settingsHome } from '../../app/platform/system.ts';
import { readManifest, versionOf } from '../../app/utils/Manifest.ts';

/** Where the program goes, and where the system's launcher looks for it. */
export function placesOf(home = dataHome()): { installation: Installation; entry: string } {
  const entries: Partial<Record<NodeJS.Platform, string>> = {
    win32: join(settingsHome(), 'Microsoft', 'Windows', 'Start Menu', 'Programs', 'Quorvel.lnk'),
    darwin: join(homedir(), 'Applications', 'Quorvel.app'),
  };
  // A given home moves the installation and the desktop file, but not the entries of Windows and
  // macOS.
  return {
    installation: new Installation(join(home, 'quorvel-desktop')),
    entry: entries[process.platform] ?? join(home, 'applications', 'quorvel.desktop'),
  };
}

/** Copies a built program into the user's own data place, and enters it in the launcher. */
export function install(built: string, home?: string): Installation {
  const { entry, installation } = placesOf(home);
  const manifest = readManifest(built);
  const folder = installation.folderOf(versionOf(manifest));
  // The copy is made beside its final place and renamed when complete, so an interrupted one never
  // stands under the version's own name.
  cpSync(built, `${folder}.partial`, { recursive: true });
  // A rename onto a filled folder fails, so an earlier install of the same version has to go
  // first.
  rmSync(folder, { recursive: true, force: true });
  renameSync(`${folder}.partial`, folder);
  installation.switchTo(versionOf(manifest));

  const script = join(installation.current, 'main.js');
  const image = (name: string) => join(installation.current, 'src', 'assets', name);
  if (process.platform === 'win32') {
    writeWindowsEntry(installation.launcher, script, entry, image('setup-icon.ico'));
    return installation;
  }
  write(installation.launcher, `#!/bin/sh\nexec ${quoted(process.execPath)} ${quoted(script)} "$@"\n`, 0o755);
  if (process.platform === 'darwin') writeBundle(entry, installation.launcher);
  else {
    write(entry, desktopEntry(installation.launcher, image('icon.png'), manifest.description));
    refreshEntries(entry);
  }
  return installation;
}

/** The user's settings and log stay. */
export function uninstall(home?: string): void {
  const { entry, installation } = placesOf(home);
  for (const path of [installation.root, entry]) rmSync(path, { recursive: true, force: true });
  if (process.platform === 'linux') refreshEntries(entry);
}

/** With "%u" alone: "-mailto %u" would open a new mail at every plain start. */
function desktopEntry(launcher: string, icon: string, description: string): string {
  // not every reader of these files understands quotes, so they are used only where necessary
  const isPlain = /^[\w./+-]+$/.test(launcher);
  // Inside the quotes, a backslash goes before each quote, backtick, dollar and backslash, and %
  // is doubled because it begins a field code. The Exec line then doubles the backslashes once
  // more: /a$b becomes "/a\$b" here and "/a\\$b" in the file.
  const program = isPlain ? launcher : `"${launcher.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%')}"`;
  return `[Desktop Entry]
Type=Application
Name=Quorvel
Comment=${description}
Exec=${program.replaceAll('\\', '\\\\')} %u
Icon=${icon}
Terminal=false
Categories=Office;Network;Email;
MimeType=x-scheme-handler/mailto;
StartupWMClass=${WINDOW_CLASS}
`;
}

/** Where the tool is missing, the desktop finds the entry by itself. */
function refreshEntries(entry: string): void {
  spawnSync('update-desktop-database', [dirname(entry)], { stdio: 'ignore' });
}

function writeBundle(bundle: string, launcher: string): void {
  const properties = {
    CFBundleName: 'Quorvel',
    CFBundleExecutable: 'Quorvel',
    CFBundleIdentifier: 'example.halvern.quorvel',
  };
  const keys = Object.entries(properties).map(([key, value]) => `<key>${key}</key><string>${value}</string>`);
  write(
    join(bundle, 'Contents', 'Info.plist'),
    `<?xml version="1.0"?>\n<plist version="1.0"><dict>${keys.join('')}</dict></plist>\n`,
  );
  // The file name must equal CFBundleExecutable, by which macOS finds what to start.
  write(join(bundle, 'Contents', 'MacOS', 'Quorvel'), `#!/bin/sh\nexec ${quoted(launcher)} "$@"\n`, 0o755);
}

/** The launcher is a script, so that no console window shows. */
function writeWindowsEntry(launcher: string, script: string, shortcut: string, icon: string): void {
  // In this script, """" is a string of one quote character. A quote within an argument turns into
  // %22, so it can't end the argument early: mailto:a"b is passed on as "mailto:a%22b". The final
  // 0 hides the window.
  write(
    launcher,
    `line = "${script}"
line = """" & line & """"
For Each argument In WScript.Arguments
  line = line & " """ & Replace(argument, """", "%22") & """"
Next
CreateObject("Shell.Application").ShellExecute "${process.execPath}", line, "", "open", 0
`,
  );
  const commands =
    '$s = (New-Object -ComObject WScript.Shell).CreateShortcut($env:LINK); $s.TargetPath = $env:TARGET; $s.IconLocation = $env:ICON; $s.Save()';
  // As environment variables, the paths need no quoting for PowerShell.
  const env = { ...process.env, LINK: shortcut, TARGET: launcher, ICON: icon };
  // The status is null when PowerShell can't be started, so that throws as well.
  if (spawnSync('powershell', ['-NoProfile', '-Command', commands], { env, stdio: 'inherit' }).status !== 0) {
    throw new Error('The shortcut in the Start menu could not be made.');
  }
}

function write(file: string, text: string, mode = 0o644): void {
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text, { mode });
}

/**
 * The path it's becomes 'it'\''s': the quotes close, an escaped quote follows, and they open
 * again.
 */
const quoted = (path: string) => `'${path.replaceAll("'", "'\\''")}'`;
