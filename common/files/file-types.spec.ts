import { expect, it } from 'vitest';

import { safeTypeOf, typeOf } from './file-types';

it.each([
  ['film.webm', 'text/html', 'video/webm', 'video/webm'],
  ['plan.PDF', 'application/octet-stream', 'application/pdf', 'application/pdf'],
  ['setup.exe', 'Application/PDF', 'application/octet-stream', 'application/octet-stream'],
  ['invoice.exe', 'application/x-pdf', 'application/octet-stream', 'application/octet-stream'],
  ['page.html', 'text/html', 'text/html', 'application/octet-stream'],
  ['all.zip', 'application/zip', 'application/zip', 'application/octet-stream'],
  ['README', 'no type', 'application/octet-stream', 'application/octet-stream'],
])('%s, sent as %s, counts as %s and opens as %s', (fileName, given, type, safeType) => {
  expect([typeOf(fileName, given), safeTypeOf(fileName)]).toEqual([type, safeType]);
});
