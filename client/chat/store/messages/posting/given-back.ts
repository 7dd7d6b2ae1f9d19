/** Puts a text that couldn't be sent before what has been typed since. */
export function givenBack(unsent: string, typedMeanwhile: string): string {
  return [unsent, typedMeanwhile].filter((text) => text.trim()).join('\n\n');
}

/** The text without one of those that `givenBack` has joined. Undefined if that isn't among them. */
export function withoutPart(joined: string, part: string): string | undefined {
  if (!part) {
    return joined;
  }
  const end = '\n\n';
  const start = `${end}${joined}${end}`.indexOf(`${end}${part}${end}`);
  return start < 0
    ? undefined
    : givenBack(
        joined.slice(0, Math.max(0, start - end.length)),
        joined.slice(start + part.length + end.length),
      );
}
