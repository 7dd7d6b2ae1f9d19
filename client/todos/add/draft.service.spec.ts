import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { DraftService } from './draft.service';

it('gives everybody only the lines that they have begun themselves, also after a reload', () => {
  const currentPersonId = signal('ann');
  const start = () => {
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({
      providers: [{ provide: AuthFacade, useValue: { currentPersonId } }],
    });
    const drafts = TestBed.inject(DraftService);
    return () => {
      TestBed.tick();
      return drafts.tasksDraft();
    };
  };
  const lines = start();
  const [first] = lines().all();
  lines().write(first?.key ?? 0, 'Buy milk');

  currentPersonId.set('ben');
  expect(lines().texts()).toEqual(['']);
  currentPersonId.set('ann');
  expect(lines().texts()).toEqual(['Buy milk']);
  expect(start()().texts()).toEqual(['Buy milk']);

  TestBed.inject(DraftService).forgetOwn();
  expect([lines, start()].map((page) => page().texts())).toEqual([['Buy milk'], ['']]);
});
