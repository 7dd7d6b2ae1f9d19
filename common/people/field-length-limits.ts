/** How long the fields of a person's profile may be. */
export const FIELD_LENGTH_LIMITS = {
  email: { min: 2, max: 256 },
  firstName: { min: 2, max: 20 },
  lastName: { min: 2, max: 50 },
  jobTitle: { min: 2, max: 140 },
  location: { min: 2, max: 100 },
  nickname: { min: 2, max: 50 },
} as const;
