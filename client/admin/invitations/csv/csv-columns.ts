/** The fields that a file can have for a person. */
export type ImportField = 'email' | 'firstName' | 'lastName' | 'nickname' | 'jobTitle' | 'location';

/** The columns of a file that are read, by their header text. */
export type ColumnMapping = ReadonlyMap<string, ImportField>;

const CSV_HEADER_FIELD_MAP: ReadonlyMap<string, ImportField> = new Map(
  (
    [
      ['email', ['email', 'e-mail', 'email_address', 'email address']],
      ['firstName', ['first_name', 'first name', 'firstname', 'given name']],
      ['lastName', ['last_name', 'last name', 'lastname', 'surname', 'family name']],
      ['nickname', ['nickname', 'nick name', 'nick_name', 'preferred name', 'preferred_name']],
      ['jobTitle', ['title', 'job_title', 'job title', 'jobtitle']],
      ['location', ['location', 'city', 'office']],
    ] as const
  ).flatMap(([field, names]) => names.map((name) => [name, field])),
);

export const CSV_FIELD_OPTIONS: readonly { readonly value: ImportField | ''; readonly label: string }[] = [
  { value: '', label: 'Skip' },
  { value: 'email', label: 'Email (required)' },
  { value: 'firstName', label: 'First Name' },
  { value: 'lastName', label: 'Last Name' },
  { value: 'nickname', label: 'Nickname' },
  { value: 'jobTitle', label: 'Job Title' },
  { value: 'location', label: 'Location' },
];

/** Finds the columns with usual names. The first header wins a field. */
export function autoMapColumns(headers: readonly string[]): ColumnMapping {
  const mapping = new Map<string, ImportField>();
  for (const header of headers) {
    const field = CSV_HEADER_FIELD_MAP.get(header.trim().toLowerCase());
    if (field && ![...mapping.values()].includes(field)) {
      mapping.set(header, field);
    }
  }
  return mapping;
}
