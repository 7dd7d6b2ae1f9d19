/** A text without case and accents, for what people look for. */
export const foldAccents = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .normalize()
    .toLowerCase();

export const piecesOf = (search: string): readonly string[] => foldAccents(search).match(/\S+/g) ?? [];

/** Whether each piece between the blanks of a search stands somewhere in a name. */
export const isNamed = (name: string, search: string): boolean =>
  piecesOf(search).every((piece) => foldAccents(name).includes(piece));
