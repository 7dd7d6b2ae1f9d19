/** What tells a Linux desktop which program opens links of a kind, also while that isn't running. */
export function desktopEntry(program: string, appFolder: string, mimeType: string, port: number): string {
  return [
    '[Desktop Entry]',
    'Type=Application',
    'Name=Halvio (development)',
    // Some desktops start it where the sandbox can't run.
    `Exec=env DEV_PORT=${port} ${argument(program)} --no-sandbox ${argument(appFolder)} %u`,
    'NoDisplay=true',
    `MimeType=${mimeType};`,
    '',
  ].join('\n');
}

/** Small desktops take quotes for a part of the name: only a path that needs them gets them. */
function argument(path: string): string {
  const text = path.replaceAll('%', '%%');
  return /^[\w%+,./:=@-]*$/.test(text)
    ? text
    : // Escaped for the command line, then for the file.
      `"${text.replace(/["$\\`]/g, '\\$&').replaceAll('\\', '\\\\')}"`;
}
