const NAME = /^[a-z0-9][a-z0-9_-]{1,49}$/;

/** The reason why an emoji can't have this name; undefined if it can. */
export function nameProblem(
  name: string,
  isStandard: (name: string) => boolean,
  isOfOrg: (name: string) => boolean,
): 'pattern' | 'standard' | 'taken' | undefined {
  if (!NAME.test(name)) {
    return 'pattern';
  }
  return isStandard(name) ? 'standard' : isOfOrg(name) ? 'taken' : undefined;
}

/** The words of a list that is separated by commas; undefined if there are none. */
export function keywordsOf(text: string): readonly string[] | undefined {
  const words = text
    .split(',')
    .map((word) => word.trim())
    .filter(Boolean);
  return words.length ? words : undefined;
}
