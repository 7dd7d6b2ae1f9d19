import { toastText } from './toast-text';

describe('toastText', () => {
  it.each([
    ['no error', 'Thread not found', undefined, 'Thread not found'],
    ['a text', 'Failed to save', 'No network', 'Failed to save: No network'],
    ['a message that ends with a stop', 'Not saved.', 'No network', 'Not saved. No network'],
    ['a message that ends with a colon', 'Not saved:', 'No network', 'Not saved: No network'],
    ['an error without a body', 'Failed to save', new Error('hidden'), 'Failed to save: Unknown error'],
    [
      'a request that never got an answer',
      'Failed to save',
      { error: new ProgressEvent('error') },
      'Failed to save: Network error or request aborted',
    ],
    [
      'field errors with a repeated text',
      'Failed to save',
      { error: { name: ['Required'], title: ['Required', 'Too long'] } },
      'Failed to save: Required Too long',
    ],
    ['a body without texts', 'Not saved.', { error: { a: 1 } }, 'Not saved. An unexpected error occurred.'],
  ])('tells the reason of %s', (_, message, error, text) => {
    expect(toastText(message, error)).toBe(text);
  });
});
