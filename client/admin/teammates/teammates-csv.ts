import { User } from '@common/protocol/people-records';

import { withGuard } from '../formula-guard';

const COLUMNS = [
  ['Email', 'email'],
  ['First Name', 'firstName'],
  ['Last Name', 'lastName'],
  ['Nickname', 'nickname'],
  ['Job Title', 'jobTitle'],
  ['Location', 'location'],
] as const;

/** People as a table for spreadsheet programs, in the columns that the import reads. */
export function teammatesCsv(users: readonly User[]): string {
  const lines = [
    COLUMNS.map(([label]) => label),
    ...users.map((user) => COLUMNS.map(([, field]) => user[field] ?? '')),
  ];
  return lines.map((cells) => cells.map(csvCell).join(',')).join('\n');
}

function csvCell(text: string): string {
  const harmless = withGuard(text);
  return /[",\n\r]/.test(harmless) ? `"${harmless.replaceAll('"', '""')}"` : harmless;
}
