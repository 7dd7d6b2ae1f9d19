/** The cells of a CSV file, line by line. A quoted cell can hold commas, but no line breaks. */
export function parseCsvRows(text: string): string[][] {
  return text
    .split('\n')
    .filter((line) => line.trim())
    .map(cellsOf);
}

function cellsOf(line: string): string[] {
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
    } else if (character === ',' && !isQuoted) {
      cells.push(cell.trim());
      cell = '';
    } else {
      cell += character;
    }
  }
  return [...cells, cell.trim()];
}
