/*
 * Sends two messages over the bus through `ServerEvents` to four listeners, two of which fail, and
 * compares what was heard and which errors were handled. The listeners register in an injection
 * context, since `on` and `onHere` tie them to its lifetime.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ServiceBus } from '../bus/service-bus';
import { Identity } from '../session/identity';
import { ServerEvents } from './server-events';

it('hands each event to all who listen, even if one of them fails, and leaves out other orgs on request', async () => {
  const handleError = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: ErrorHandler, useValue: { handleError } },
      { provide: Identity, useValue: { orgId: () => 'here' } },
    ],
  });
  const heard: unknown[] = [];
  const events = TestBed.inject(ServerEvents);
  TestBed.runInInjectionContext(() => {
    // Fails only after `run` has awaited it, whereas the next handler throws before there is a
    // promise. Both must end in `handleError`.
    events.on({ LibraryAccessChanged: () => Promise.reject(new Error('late')) });
    events.on({
      LibraryAccessChanged: () => {
        throw new Error('at once');
      },
    });
    events.onHere({ LibraryAccessChanged: ({ folderId }) => heard.push(`here ${folderId}`) });
    // Records are made of some events, so the id comes beside them.
    events.on({ LibraryAccessChanged: (event, uuid) => heard.push([event, uuid]) });
  });
  const tell = (fields: object) =>
    TestBed.inject(ServiceBus).publish('MessageReceived', { type: 'LibraryAccessChanged', ...fields });
  // `onHere` skips this one, as `elsewhere` isn't `here`; the next has no `orgId` and counts as
  // here.
  tell({ folderId: 'a', orgId: 'elsewhere', uuid: 'u' });
  tell({ folderId: 'b' });
  // Lets the awaited rejections reach `handleError`.
  await Promise.resolve();

  expect(heard).toEqual([
    [{ type: 'LibraryAccessChanged', folderId: 'a', orgId: 'elsewhere' }, 'u'],
    'here b',
    [{ type: 'LibraryAccessChanged', folderId: 'b' }, undefined],
  ]);
  expect(handleError.mock.calls.map(([error]) => (error as Error).message).sort()).toEqual([
    'at once',
    'at once',
    'late',
    'late',
  ]);
});
