import { ConfirmationData, Feedback } from '@client/core/feedback/feedback';

/** Asks a question, and tells whether the answer was yes. */
export async function isConfirmed(feedback: Feedback, question: ConfirmationData): Promise<boolean> {
  let isYes = false;
  await feedback.confirm(question, () => (isYes = true));
  return isYes;
}
