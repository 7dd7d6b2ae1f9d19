import { PasswordStrengthResponse } from '@common/protocol/auth-records';

export interface PasswordError {
  readonly label: string;
  /** Shown under the label. */
  readonly errors?: readonly string[];
}

export interface PasswordStrengthResult {
  readonly validPassword: boolean;
  readonly passwordErrors: readonly PasswordError[];
}

/** Lists what a new password still lacks. */
export function judgePassword(
  verdict: PasswordStrengthResponse | null,
  password: string,
  confirmationMatches: boolean,
): PasswordStrengthResult {
  if (!verdict || verdict.valid_password) {
    // A differing confirmation is no weakness of the password, and the form tells of it itself.
    return { validPassword: Boolean(verdict) && confirmationMatches, passwordErrors: [] };
  }
  const errors =
    verdict.strength_policy === 'luds' ? missingCharacters(verdict, password) : suggestions(verdict);
  return {
    validPassword: false,
    passwordErrors: errors.length ? errors : [{ label: 'Password does not meet strength requirements' }],
  };
}

function missingCharacters({ luds_feedback }: PasswordStrengthResponse, password: string): PasswordError[] {
  const errors: PasswordError[] = [];
  if (luds_feedback && luds_feedback.missing_characters > 0) {
    const length = password.length + luds_feedback.missing_characters;
    errors.push({ label: `Password must be at least ${length} characters long` });
  }
  if (luds_feedback && luds_feedback.missing_complexity > 0) {
    const classes: readonly (readonly [isThere: boolean, text: string])[] = [
      [luds_feedback.has_digit, 'Password must contain a digit'],
      [luds_feedback.has_lower_case, 'Password must contain a lowercase letter'],
      [luds_feedback.has_upper_case, 'Password must contain an uppercase letter'],
      [luds_feedback.has_symbol, 'Password must contain a special character'],
    ];
    errors.push({
      label: `Password must contain at least ${luds_feedback.missing_complexity} of the following`,
      errors: classes.filter(([isThere]) => !isThere).map(([, text]) => text),
    });
  }
  return errors;
}

function suggestions({ zxcvbn_feedback }: PasswordStrengthResponse): PasswordError[] {
  const { suggestions: hints = [], warning } = zxcvbn_feedback ?? {};
  return [
    ...(hints.length ? [{ label: 'Suggestions', errors: hints }] : []),
    ...(warning ? [{ label: 'Warnings', errors: [warning] }] : []),
  ];
}
