const SEPARATOR_ROW = /^(?=.*-)(?=.*\|)[ \t|:-]+$/;
const CELL_BORDER = /(?<!\\)\|/;

export function isSeparatorRow(line: string): boolean {
  return SEPARATOR_ROW.test(line);
}

export function hasCellBorder(line: string): boolean {
  return CELL_BORDER.test(line);
}
