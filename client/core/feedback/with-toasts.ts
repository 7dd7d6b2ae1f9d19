import { Feedback } from './feedback';

export interface Toasts {
  /** Without one, the change itself shows that it has been made. */
  readonly success?: string;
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
    if (success) {
      feedback.showSuccess(success);
    }
    return result;
  } catch (error) {
    feedback.showError(failure, error);
    throw error;
  }
}
