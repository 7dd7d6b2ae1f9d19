/** The file that somebody has chosen. The field is emptied, so that they can choose the same one again. */
export function takeFile(field: HTMLInputElement): File | undefined {
  const file = field.files?.[0];
  field.value = '';
  return file;
}
