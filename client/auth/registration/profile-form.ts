/*
 * Describes the profile fields of the registration as data, with a check and error texts that work
 * from the same records. The registration page filters the list for display, applies the check to
 * each field's path in its form and takes the texts from here.
 */
import { SchemaPath, validate } from '@angular/forms/signals';

import { FIELD_LENGTH_LIMITS } from '@common/people/field-length-limits';

export type ProfileField = 'firstName' | 'lastName' | 'nickname' | 'jobTitle' | 'location';

interface FieldLook {
  readonly key: ProfileField;
  readonly label: string;
  readonly placeholder: string;
  readonly autocomplete: string;
  readonly isRequired?: boolean;
  /** Whether the org may keep people from editing the field. It only shows while they may. */
  readonly isOfOrg?: boolean;
}

export const PROFILE_FIELDS: readonly FieldLook[] = [
  {
    key: 'firstName',
    label: 'First name',
    placeholder: 'Zib',
    autocomplete: 'given-name',
    isRequired: true,
  },
  {
    key: 'lastName',
    label: 'Last name',
    placeholder: 'Winter',
    autocomplete: 'family-name',
    isRequired: true,
  },
  { key: 'nickname', label: 'Nickname', placeholder: 'e.g. Mike', autocomplete: 'nickname' },
  {
    key: 'jobTitle',
    label: 'Job title',
    placeholder: 'e.g. Researcher',
    autocomplete: 'organization-title',
    isOfOrg: true,
  },
  {
    key: 'location',
    label: 'Location',
    placeholder: 'e.g. New York, NY',
    autocomplete: 'address-level2',
    isOfOrg: true,
  },
];

/** Says what the service would refuse: names that are missing, and fields of the wrong length. */
export function checkField(path: SchemaPath<string>, { key, isRequired }: FieldLook): void {
  const { min, max } = FIELD_LENGTH_LIMITS[key];
  validate(path, ({ value }) => {
    // Spreading counts code points and not UTF-16 units, so an emoji such as 😀 counts as 1 instead
    // of 2. Spaces at the ends don't count.
    const { length } = [...value().trim()];
    if (isRequired && !length) {
      return { kind: 'required' };
    }
    // The minimum holds for required fields only. With a minimum of 2, "A" would be too short as a
    // first name but valid as a nickname.
    return length > max ? { kind: 'tooLong' } : isRequired && length < min ? { kind: 'tooShort' } : null;
  });
}

/**
 * The keys have to match the error kinds that checkField returns. The kind 'required' has no text
 * here.
 */
export const messagesOf = ({ key, label }: FieldLook) => ({
  tooLong: `${label} must be shorter than ${FIELD_LENGTH_LIMITS[key].max} characters.`,
  tooShort: `${label} must have at least ${FIELD_LENGTH_LIMITS[key].min} characters.`,
});
