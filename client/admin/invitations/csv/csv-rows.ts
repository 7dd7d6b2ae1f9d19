/**
 * The text of a file. Spreadsheets write it either as UTF-8 or, unless asked for that, in the code page of western
 * Windows.
 */
export function csvText(bytes: ArrayBuffer): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

/**
 * The cells of a CSV file, line by line. A quoted cell can hold separators, but no line breaks. Spreadsheets
 * write semicolons where people write decimals with a comma, and tabs when asked to. Some say so in a first line.
 */
export function parseCsvRows(text: string): string[][] {
  const lines = text.split('\n').filter((line) => line.trim());
  const [, told] = /^sep=(.)\r?$/i.exec(lines[0] ?? '') ?? [];
  if (told) {
    return lines.slice(1).map((line) => cellsOf(line, told));
  }
  const headers = lines[0] ?? '';
  const separator = [',', ';', '\t'].find((candidate) => cellsOf(headers, candidate).length > 1) ?? ',';
  return lines.map((line) => cellsOf(line, separator));
}

function cellsOf(line: string, separator: string): string[] {
  const cells: string[] = [];
  let cell = '';
  let isQuoted = false;
  for (let index = 0; index < line.length; index++) {
    const character = line[index];
    if (character === '"' && isQuoted && line[index + 1] === '"') {
      cell += character;
      index++;
    } else if (character === '"') {
      isQuoted = !isQuoted;
    } else if (character === separator && !isQuoted) {
      cells.push(cell.trim());
      cell = '';
    } else {
      cell += character;
    }
  }
  return [...cells, cell.trim()];
}
