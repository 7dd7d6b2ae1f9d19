import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { importAgain } from '../utils/async/import-again';
import { AppVersionService } from './app-version.service';

it('AppVersionService notices another version on the site, and its return', async () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const version = TestBed.inject(AppVersionService);
  const http = TestBed.inject(HttpTestingController);
  const serve = async (text: string | null) => {
    const request = http.expectOne('version.txt');
    if (text === null) {
      request.error(new ProgressEvent('error'));
    } else {
      request.flush(text);
    }
    await vi.advanceTimersByTimeAsync(299_999);
    http.expectNone('version.txt');
    const answer = version.hasNewVersion();
    await vi.advanceTimersByTimeAsync(1);
    return answer;
  };
  const seen = [];
  for (const text of ['1.71.0', '1.72.0', null, '', '1.71.0']) {
    seen.push(await serve(text));
  }
  expect(seen).toEqual([false, true, true, false, false]);
  expect(version.clientVersion()).toBe('1.71.0');
  http.expectOne('version.txt').flush('1.71.0');
  await vi.advanceTimersByTimeAsync(0);

  // The site has only the code of its newest client, so this is a sign of one.
  await expect(importAgain(() => Promise.reject(new Error('Not found')))).rejects.toThrow();
  http.expectOne('version.txt').flush('1.72.0');
  await vi.advanceTimersByTimeAsync(0);
  expect(version.hasNewVersion()).toBe(true);
  vi.useRealTimers();
});
