import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { WindowToken } from '@client/core/environment/window-token';

import { UnsavedEdits } from './unsaved-edits';

beforeEach(() => localStorage.clear());

function openPage(userId: string): UnsavedEdits {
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
}

const message = (id: string, text: string) => ({
  id,
  chatId: 'c',
  body: [{ type: 'TextMessageBlock', text } as const],
});
const lunch = message('1', 'Lunch at noon');

it('keeps an edit for its author when the page is loaded again, unless the message has changed', () => {
  openPage('ann').keep(lunch, 'Lunch at one');
  expect(openPage('ben').get(lunch)).toBeUndefined();
  expect(openPage('ann').get(message('1', 'Lunch is cancelled'))).toBeUndefined();
  const edits = openPage('ann');
  expect(edits.get(lunch)).toBe('Lunch at one');
  edits.keep(message('2', 'Yes'), 'Yes');
  expect([edits.begunIn('c'), edits.begunIn('d')]).toEqual(['1', undefined]);
  edits.forget('1');
  expect(edits.begunIn('c')).toBeUndefined();
  expect(openPage('ann').get(lunch)).toBeUndefined();
});

it('shows a text while it is saved, and keeps it when it is refused or changed again', async () => {
  const edits = openPage('ann');
  const later = message('1', 'Lunch at one');
  const refused = edits.save(lunch, 'Lunch at one', Promise.reject(new Error()));
  expect([edits.shown(lunch), edits.begunIn('c')]).toEqual([later, undefined]);
  await refused;
  expect([edits.shown(lunch), edits.get(lunch)]).toEqual([lunch, 'Lunch at one']);

  const saved = edits.save(lunch, 'Lunch at one', Promise.resolve());
  edits.keep(lunch, 'Lunch at one, sharp');
  await saved;
  expect(edits.get(later)).toBe('Lunch at one, sharp');
  await edits.save(later, 'Lunch at one, sharp', Promise.resolve());
  expect(edits.has('1')).toBe(false);
});
