/** A text without case, accents and the width of its letters, for what people look for. */
export const foldAccents = (text: string): string =>
  text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .normalize()
    .toLowerCase();

export const piecesOf = (search: string): readonly string[] => foldAccents(search).match(/\S+/g) ?? [];

/** Whether each piece between the blanks of a search stands somewhere in a name. */
export const isNamed = (name: string, search: string): boolean =>
  piecesOf(search).every((piece) => foldAccents(name).includes(piece));
