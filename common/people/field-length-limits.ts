/** How long the fields of a person's profile may be. */
export const FIELD_LENGTH_LIMITS = {
  email: { min: 2, max: 256 },
  firstName: { min: 2, max: 20 },
  lastName: { min: 2, max: 50 },
  jobTitle: { min: 2, max: 140 },
  location: { min: 2, max: 100 },
  nickname: { min: 2, max: 50 },
} as const;

/** How long a name of anything else may be that has no rules of its own, such as an organization. */
export const LONGEST_NAME = 200;

/** What is wrong with the length of a text; blanks around it don't count. */
export function lengthProblem(
  field: keyof typeof FIELD_LENGTH_LIMITS,
  text: string,
): 'tooShort' | 'tooLong' | undefined {
  const { length } = [...text.trim()];
  const { min, max } = FIELD_LENGTH_LIMITS[field];
  return length < min ? 'tooShort' : length > max ? 'tooLong' : undefined;
}
