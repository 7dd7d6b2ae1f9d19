import { AbstractControl, Validators } from '@angular/forms';

import { FIELD_LENGTH_LIMITS, lengthProblem } from '@common/people/field-length-limits';

import { withoutGuard } from '../../formula-guard';
import { ColumnMapping, ImportField } from './csv-columns';

type ProfileField = Exclude<ImportField, 'email'>;

const LABELS: Readonly<Record<ProfileField, string>> = {
  firstName: 'First name',
  lastName: 'Last name',
  nickname: 'Nickname',
  jobTitle: 'Job title',
  location: 'Location',
};
const PROFILE_FIELDS = Object.keys(LABELS) as ProfileField[];

/** A person as a file describes them. */
export interface TeammateImportRow extends Partial<Record<ProfileField, string>> {
  /** Empty if the file has none. */
  readonly email: string;
  readonly isGuestUser?: boolean;
}

export interface RowError {
  readonly field: string;
  readonly message: string;
}

export interface CheckedRow extends TeammateImportRow {
  /** Its number in the list, from 1. */
  readonly row: number;
  readonly errors: readonly RowError[];
}

/** The errors of one field. They name the e-mail address by its field, and everything else by its label. */
export const errorsIn = ({ errors }: CheckedRow, field: ImportField): readonly string[] =>
  errors.flatMap((error) =>
    error.field === (field === 'email' ? field : LABELS[field]) ? error.message : [],
  );

/** Makes people of a file's rows. Of several columns with one header, the last one counts. */
export function buildUsers(
  headers: readonly string[],
  rows: readonly (readonly string[])[],
  mapping: ColumnMapping,
  isGuestUser: boolean,
): TeammateImportRow[] {
  const columns = [...mapping].map(([header, field]) => ({ field, index: headers.lastIndexOf(header) }));
  return rows.map((cells) => {
    const values = columns.flatMap(({ field, index }) => {
      const value = withoutGuard(cells[index] ?? '');
      return value ? [[field, value]] : [];
    });
    return { email: '', ...Object.fromEntries(values), ...(isGuestUser && { isGuestUser }) };
  });
}

const keyOf = (email: string) => email.trim().toLowerCase();

/** The addresses in the form in which they are compared. */
export const emailKeys = (people: readonly { readonly email?: string }[]): ReadonlySet<string> =>
  new Set(people.map(({ email = '' }) => keyOf(email)).filter(Boolean));

export function validateTeammateRows(
  rows: readonly TeammateImportRow[],
  existingEmails: ReadonlySet<string>,
): CheckedRow[] {
  const counts = new Map<string, number>();
  for (const { email } of rows) {
    counts.set(keyOf(email), (counts.get(keyOf(email)) ?? 0) + 1);
  }
  return rows.map((row, index) => {
    const isRepeated = (counts.get(keyOf(row.email)) ?? 0) > 1;
    return {
      ...row,
      row: index + 1,
      errors: [...emailErrors(row.email, existingEmails, isRepeated), ...profileErrors(row)],
    };
  });
}

function emailErrors(typed: string, existingEmails: ReadonlySet<string>, isRepeated: boolean): RowError[] {
  const email = typed.trim();
  const { min, max } = FIELD_LENGTH_LIMITS.email;
  const isWrong = Validators.email({ value: email } as AbstractControl) !== null;
  const messages = email
    ? [
        lengthProblem('email', email) && `Email must be between ${min} and ${max} characters`,
        isWrong && 'Invalid email format',
        existingEmails.has(keyOf(email)) && 'Email already exists in organization',
        isRepeated && 'Duplicate email in CSV',
      ]
    : ['Email is required'];
  return messages.flatMap((message) => (message ? { field: 'email', message } : []));
}

function profileErrors(row: TeammateImportRow): RowError[] {
  return PROFILE_FIELDS.flatMap((name) => {
    const text = row[name]?.trim();
    const problem = text && lengthProblem(name, text);
    if (!problem) {
      return [];
    }
    const { min, max } = FIELD_LENGTH_LIMITS[name];
    const limit = problem === 'tooShort' ? `at least ${min}` : `at most ${max}`;
    return { field: LABELS[name], message: `${LABELS[name]} must be ${limit} characters` };
  });
}

export interface RowEdit {
  readonly row: number;
  readonly field: ImportField;
  readonly value: string;
}

/** Changes one cell and checks all rows again, since they also depend on each other. */
export function withEdit(
  rows: readonly CheckedRow[],
  { row: number, field, value }: RowEdit,
  existingEmails: ReadonlySet<string>,
): CheckedRow[] {
  const edited = rows.map((row) =>
    row.row === number ? { ...row, [field]: field === 'email' ? value : value || undefined } : row,
  );
  return validateTeammateRows(edited, existingEmails);
}

export const hasErrors = ({ errors }: CheckedRow) => errors.length > 0;

/** The person alone, without the results of the checks. */
export function importedRow(checked: CheckedRow): TeammateImportRow {
  const { email, firstName, lastName, nickname, jobTitle, location, isGuestUser } = checked;
  return { email, firstName, lastName, nickname, jobTitle, location, isGuestUser };
}
