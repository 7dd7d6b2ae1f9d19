/**
 * Plain text in which no character means anything but itself. Near an underline even a single plus
 * could join its delimiter.
 */
export function escapeMarkdownText(text: string, nearUnderline = false): string {
  return text.replace(/[\\*_~`<>[\]]/g, '\\$&').replace(nearUnderline ? /\+/g : /\+(?=\+)|(?<=\+)\+/g, '\\+');
}

/** What would make a line of plain text a heading, an item, a rule or a table. */
export function escapeLineStart(line: string): string {
  return /^(?=.*-)[ \t|:-]+$/.test(line)
    ? line.replace('-', '\\-')
    : line
        .replace(/^(\s*)(#{1,6}(?=\s|$)|[-+](?=\s|$)|-{2,}\s*$)/, (_, blank, marker) => `${blank}\\${marker}`)
        .replace(/^(\s*\d+)([.)])(?=\s|$)/, '$1\\$2');
}

/** Message text with more at its end, as somebody types it who sees no formats yet. */
export function withTypedText(markdown: string, typed: string): string {
  const written = escapeMarkdownText(typed.replace(/\n+$/, ''), true)
    .split('\n')
    .map(escapeLineStart)
    .join('\n');
  // Nothing can be added to the line that closes code, nor to one that draws a table.
  return /(?:`{3}|\|)$/.test(markdown) && written ? `${markdown}\n\n${written}` : markdown + written;
}
