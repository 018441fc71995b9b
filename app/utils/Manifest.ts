import { readFileSync } from 'node:fs';
import { join } from 'node:path';

/** The program's package description: `package.json` in its folder, written by the build. */
export interface Manifest {
  productName: string;
  description: string;
  version: string;
  build: number;
  debug: boolean;
  buildInfo: { branch: string; revision: string };
  leastServerVersion: string;
  updateServer: string;
  updateChannel: string;
  /** The public key that updates are signed for, in PEM form. Without one nothing is installed. */
  updateKey?: string;
  homePage: string;
  /** These two may be paths, which then lie on the configured server. */
  knowledgeBase: string;
  reportAddress: string;
  microsoftGraph: string;
}

export function readManifest(programFolder: string): Manifest {
  return JSON.parse(readFileSync(join(programFolder, 'package.json'), 'utf8'));
}

export const versionOf = ({ version, build }: Pick<Manifest, 'version' | 'build'>): string => `${version}.${build}`;
