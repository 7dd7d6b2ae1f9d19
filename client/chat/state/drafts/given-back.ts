/** What could not be sent goes in front of what has been typed since. */
export function givenBack(unsent: string, typedMeanwhile: string): string {
  return [unsent, typedMeanwhile].filter((text) => text.trim()).join('\n\n');
}
