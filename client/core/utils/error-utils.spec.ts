import { ErrorUtils } from './error-utils';

describe('ErrorUtils.extractErrorMessage', () => {
  it.each([
    ['nothing', undefined, 'Unknown error'],
    ['a text', 'Name is taken', 'Name is taken'],
    ['a request without an answer', new ProgressEvent('error'), 'Network error or request aborted'],
    [
      'field errors, each text once',
      { status: 400, name: ['Required'], title: ['Required', 7, 'Too long'] },
      'Required Too long',
    ],
    ['a record without texts', { status: 500, detail: 'x', ids: [1] }, 'An unexpected error occurred.'],
  ])('reads %s', (_, error, expected) => {
    expect(ErrorUtils.extractErrorMessage(error)).toBe(expected);
  });
});
