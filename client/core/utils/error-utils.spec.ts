import { HttpClient, HttpErrorResponse, provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';

import { ErrorUtils } from './error-utils';

describe('ErrorUtils.extractErrorMessage', () => {
  it.each([
    ['nothing', undefined, 'Unknown error'],
    ['a text', 'Name is taken', 'Name is taken'],
    ['a page', '<html><title>502 Bad Gateway</title></html>', 'An unexpected error occurred.'],
    ['an upload without an answer', new ProgressEvent('error'), 'Network error or request aborted'],
    [
      'field errors, each text once',
      { status: 400, name: ['Required'], title: ['Required', 7, 'Too long'] },
      'Required Too long',
    ],
    [
      'a refusal',
      { error_message: 'Another owner must be assigned before.' },
      'Another owner must be assigned before.',
    ],
    ['a record without texts', { status: 500, detail: 'x', ids: [1] }, 'An unexpected error occurred.'],
  ])('reads %s', (_, error, expected) => {
    expect(ErrorUtils.extractErrorMessage(error)).toBe(expected);
  });

  it.each([
    ['the network fails', new TypeError('Failed to fetch')],
    ['it takes too long', new DOMException('signal timed out', 'TimeoutError')],
  ])('tells of a request that has no answer because %s', async (_, failure) => {
    TestBed.configureTestingModule({ providers: [provideHttpClient()] });
    vi.spyOn(globalThis, 'fetch').mockRejectedValue(failure);
    const error = await firstValueFrom(TestBed.inject(HttpClient).get('/x')).catch(
      (response: HttpErrorResponse) => response.error as unknown,
    );
    vi.restoreAllMocks();
    expect(ErrorUtils.extractErrorMessage(error)).toBe('Network error or request aborted');
  });
});
