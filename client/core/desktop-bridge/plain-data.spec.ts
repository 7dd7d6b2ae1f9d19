import { HttpErrorResponse } from '@angular/common/http';

import { plainData } from './plain-data';

describe('plain data', () => {
  it('keeps what a log needs of values that no other process could take', () => {
    const request: Record<string, unknown> = { retry: () => undefined, element: document.body };
    request['self'] = request;
    const failure = Object.assign(new Error('Upload failed'), { request, at: new Date(0) });
    const copy = plainData(['[Files]', failure, undefined, Symbol('a'), new Map([['a', 1]])]);
    expect(structuredClone(copy)).toEqual(copy);
    expect(copy).toMatchObject([
      '[Files]',
      {
        name: 'Error',
        message: 'Upload failed',
        stack: expect.stringContaining('plain-data'),
        at: new Date(0),
        request: { retry: '[function retry]', element: '[object HTMLBodyElement]' },
      },
      undefined,
      '[object Symbol]',
      [['a', 1]],
    ]);
  });

  it('takes a failed request and a record that refuses to be read', () => {
    const stubborn = {
      get value(): string {
        throw new Error('not now');
      },
    };
    const copy = plainData([new HttpErrorResponse({ status: 500, url: '/files' }), stubborn]);
    expect(structuredClone(copy)).toMatchObject([{ status: 500, url: '/files' }, '[object Object]']);
  });
});
