/**
 * The cells of a CSV file, line by line. A quoted cell can hold separators, but no line breaks. Spreadsheets
 * write semicolons where people write decimals with a comma, and tabs when asked to.
 */
export function parseCsvRows(text: string): string[][] {
  const lines = text.split('\n').filter((line) => line.trim());
  const separator = [',', ';', '\t'].find((candidate) => lines[0]?.includes(candidate)) ?? ',';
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
