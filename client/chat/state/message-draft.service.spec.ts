import { computed, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { MessageDraftService } from './message-draft.service';

it('shows drafts only to those who wrote them', () => {
  const currentUserId = signal('ann');
  TestBed.configureTestingModule({ providers: [{ provide: AuthFacade, useValue: { currentUserId } }] });
  const drafts = TestBed.inject(MessageDraftService);
  const shown = computed(() => drafts.getMessageDraft('c'));
  expect(shown()).toBe('');
  drafts.saveDraft('c', 'half a thought');
  drafts.saveDraft('d', 'another');
  expect(shown()).toBe('half a thought');
  currentUserId.set('ben');
  expect(shown()).toBe('');
  currentUserId.set('ann');
  expect(shown()).toBe('half a thought');
});
