import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { WindowToken } from '@client/core/environment/window-token';

import { UnsavedEdits } from './unsaved-edits';

it('keeps an edit for its author when the page is loaded again, unless the message has changed', () => {
  localStorage.clear();
  const openPage = (userId: string) => {
    window.dispatchEvent(new Event('pagehide'));
    TestBed.resetTestingModule();
    const auth = {
      currentUserId: signal(userId),
      currentPersonId: signal(userId),
      currentOrgId: signal('org'),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: AuthFacade, useValue: auth },
        { provide: WindowToken, useValue: window },
      ],
    });
    return TestBed.inject(UnsavedEdits);
  };
  openPage('ann').keep({ id: '1', chatId: 'c' }, { source: 'Lunch at noon', text: 'Lunch at one' });
  expect(openPage('ben').get('1', 'Lunch at noon')).toBeUndefined();
  expect(openPage('ann').get('1', 'Lunch is cancelled')).toBeUndefined();
  const edits = openPage('ann');
  expect(edits.get('1', 'Lunch at noon')).toBe('Lunch at one');
  edits.keep({ id: '2', chatId: 'c' }, { source: 'Yes', text: 'Yes' });
  expect([edits.begunIn('c'), edits.begunIn('d')]).toEqual(['1', undefined]);
  edits.forget('1');
  expect(edits.begunIn('c')).toBeUndefined();
  expect(openPage('ann').get('1', 'Lunch at noon')).toBeUndefined();
});
