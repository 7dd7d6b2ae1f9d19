import type { PasswordStrengthResponse } from '@common/protocol/auth-records';

import { badRequest } from '../../core/http-error';

const MIN_SCORE = 3;
/** Longer texts aren't judged any better, and would keep the service busy. */
const MAX_LENGTH = 100;

let judge: ReturnType<typeof createJudge> | undefined;

/** The word lists are big, so they are read only when somebody chooses a password. */
async function createJudge() {
  const [{ ZxcvbnFactory }, common, english] = await Promise.all([
    import('@zxcvbn-ts/core'),
    import('@zxcvbn-ts/language-common'),
    import('@zxcvbn-ts/language-en'),
  ]);
  return new ZxcvbnFactory({
    translations: english.translations,
    graphs: common.adjacencyGraphs,
    dictionary: { ...common.dictionary, ...english.dictionary },
  });
}

/** Estimates how hard a password is to guess. */
export async function passwordStrength(password: string): Promise<PasswordStrengthResponse> {
  judge ??= createJudge();
  const { score, feedback } = (await judge).check(password.slice(0, MAX_LENGTH));
  return {
    valid_password: score >= MIN_SCORE,
    strength_policy: 'zxcvbn',
    zxcvbn_feedback: {
      suggestions: feedback.suggestions,
      ...(feedback.warning && { warning: feedback.warning }),
    },
  };
}

/** Answers 400 for a password that is too easy to guess. */
export async function requireStrong(password: string): Promise<void> {
  const { valid_password, zxcvbn_feedback } = await passwordStrength(password);
  if (!valid_password) {
    throw badRequest(['This password is too weak.', zxcvbn_feedback?.warning].filter(Boolean).join(' '));
  }
}
