/**
 * The list after one of its records was dropped elsewhere. The toolkit knows the record's place from the start of the
 * drag, but others may have come or gone since.
 */
export function withDropped<T extends { readonly id?: string }>(
  records: readonly T[],
  droppedId: string,
  index: number,
): readonly T[] {
  const dropped = records.find(({ id }) => id === droppedId);
  return dropped ? records.filter((record) => record !== dropped).toSpliced(index, 0, dropped) : records;
}
