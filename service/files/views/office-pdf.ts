import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pathToFileURL } from 'node:url';

import { runProgram } from './run-program';

const TIME_LIMIT_MS = 90_000;

/** Settings that keep the office suite from running macros and from fetching what a document links to. */
const SETTINGS: readonly (readonly [path: string, name: string, value: string | number | boolean])[] = [
  ['Office.Common/Security/Scripting', 'BlockUntrustedRefererLinks', true],
  ['Office.Common/Security/Scripting', 'DisableActiveContent', true],
  ['Office.Common/Security/Scripting', 'DisableMacrosExecution', true],
  ['Office.Common/Security/Scripting', 'MacroSecurityLevel', 3],
  // Sends any request that is made all the same to a port where nothing listens.
  ['Inet/Settings', 'ooInetProxyType', 2],
  ...['HTTP', 'HTTPS'].flatMap((scheme) => [
    ['Inet/Settings', `ooInet${scheme}ProxyName`, '127.0.0.1'] as const,
    ['Inet/Settings', `ooInet${scheme}ProxyPort`, 9] as const,
  ]),
];

const PROFILE = `<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry">${SETTINGS.map(
  ([path, name, value]) =>
    `<item oor:path="/org.openoffice.${path}"><prop oor:name="${name}" oor:op="fuse"><value>${value}</value></prop></item>`,
).join('')}</oor:items>`;

/** Converts an Office document to a PDF, which is stored beside it. */
export async function officePdf(
  path: string,
  signal: AbortSignal,
): Promise<{ path: string; content: Buffer }> {
  const folder = dirname(path);
  const profile = join(folder, 'profile');
  await mkdir(join(profile, 'user'), { recursive: true });
  await writeFile(join(profile, 'user', 'registrymodifications.xcu'), PROFILE);
  await runProgram(
    'soffice',
    [
      `-env:UserInstallation=${pathToFileURL(profile)}`,
      ...['--headless', '--norestore', '--convert-to', 'pdf', '--outdir', folder, path],
    ],
    { timeLimit: TIME_LIMIT_MS, signal },
  );
  const pdf = path.replace(/\.\w+$/, '.pdf');
  return { path: pdf, content: await readFile(pdf) };
}
