/**
 * Escapes plain text, so that each character means only itself. Near an underline even a single plus could join its
 * delimiter.
 */
export function escapeMarkdownText(text: string, nearUnderline = false): string {
  return text.replace(/[\\*_~`<>[\]]/g, '\\$&').replace(nearUnderline ? /\+/g : /\+(?=\+)|(?<=\+)\+/g, '\\+');
}

/** Escapes what would make a line of plain text a heading, an item, a rule or a table. */
export function escapeLineStart(line: string): string {
  return /^(?=.*-)[ \t|:-]+$/.test(line)
    ? line.replace('-', '\\-')
    : line
        .replace(/^(\s*)(#{1,6}(?=\s|$)|[-+](?=\s|$)|-{2,}\s*$)/, (_, blank, marker) => `${blank}\\${marker}`)
        .replace(/^(\s*\d+)([.)])(?=\s|$)/, '$1\\$2');
}

/** Adds plainly typed text to the end of a message text, without any of its characters becoming a format. */
export function withTypedText(markdown: string, typed: string): string {
  const written = escapeMarkdownText(typed.replace(/\n+$/, ''), true)
    .split('\n')
    .map(escapeLineStart)
    .join('\n');
  // Text right after a closing fence or a table row would become part of them, so it begins a new paragraph.
  return /(?:`{3}|\|)$/.test(markdown) && written ? `${markdown}\n\n${written}` : markdown + written;
}
