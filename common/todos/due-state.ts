/** An open task counts as due soon this long before its time. */
export const DUE_SOON_MS = 6 * 3_600_000;

export type TodoDueState = 'PastDue' | 'DueSoon';

interface Datable {
  readonly dueDateTime?: string;
  readonly completedDateTime?: string;
}

/** Whether a task is late or will be due within hours. */
export function getTodoDueState(
  { dueDateTime, completedDateTime }: Datable,
  now: Date,
): TodoDueState | undefined {
  if (!dueDateTime || completedDateTime) {
    return undefined;
  }
  const left = Date.parse(dueDateTime) - now.getTime();
  return left < 0 ? 'PastDue' : left <= DUE_SOON_MS ? 'DueSoon' : undefined;
}
