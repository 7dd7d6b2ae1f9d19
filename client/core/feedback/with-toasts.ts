import { Feedback } from './feedback';

export interface Toasts {
  readonly success: string;
  readonly failure: string;
}

/** Runs a command and shows its outcome in a toast. A failure is passed on. */
export async function withToasts<Result>(
  feedback: Feedback,
  { success, failure }: Toasts,
  command: () => Promise<Result>,
): Promise<Result> {
  try {
    const result = await command();
    feedback.showSuccess(success);
    return result;
  } catch (error) {
    feedback.showError(failure, error);
    throw error;
  }
}
