/** Puts a text that couldn't be sent before what has been typed since. */
export function givenBack(unsent: string, typedMeanwhile: string): string {
  return [unsent, typedMeanwhile].filter((text) => text.trim()).join('\n\n');
}
