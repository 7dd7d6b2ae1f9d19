/**
 * The file that tells a Linux desktop which program opens a kind of link, even while that program isn't
 * running.
 */
export function desktopEntry(program: string, appFolder: string, mimeType: string, port: number): string {
  return [
    '[Desktop Entry]',
    'Type=Application',
    'Name=Halvio (development)',
    // Some desktops start the program in a way in which its sandbox doesn't work.
    `Exec=env DEV_PORT=${port} ${argument(program)} --no-sandbox ${argument(appFolder)} %u`,
    'NoDisplay=true',
    `MimeType=${mimeType};`,
    '',
  ].join('\n');
}

/** Quotes a path only if necessary, since some small desktops take the quotes for a part of its name. */
function argument(path: string): string {
  const text = path.replaceAll('%', '%%');
  return /^[\w%+,./:=@-]*$/.test(text)
    ? text
    : // Escaped for the command line, then for the file.
      `"${text.replace(/["$\\`]/g, '\\$&').replaceAll('\\', '\\\\')}"`;
}
