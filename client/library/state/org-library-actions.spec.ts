/*
 * Follows a refused move from its PATCH request to the error that a person is shown, with the
 * feedback kept in a recorder so that the test can read it.
 */
import { TestBed } from '@angular/core/testing';

import { ChatPage } from '@client/chat/testing/chat-page';
import { Feedback } from '@client/core/feedback/feedback';
import { FeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { LibraryFile } from '@common/protocol/library-records';

import { OrgLibraryActions } from './org-library-actions';

it('tells in words why the library refuses a move, without the code of the service', async () => {
  const { http } = new ChatPage();
  const file = { id: 'plan', folderId: null } as LibraryFile;
  // Not awaited yet: the promise can settle only after the request below has its answer.
  const move = TestBed.inject(OrgLibraryActions).moveTo({ kind: 'File', file }, 'top', 'Org Library / Top');
  http
    .expectOne(({ method }) => method === 'PATCH')
    .flush({ error_message: 'NameConflict', code: 'NameConflict' }, { status: 409, statusText: 'Conflict' });
  await move;
  const { errors } = TestBed.inject(Feedback) as FeedbackRecorder;
  expect(errors).toEqual([{ message: 'Something with that name already exists here.' }]);
});
