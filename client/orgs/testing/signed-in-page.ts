import { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Feedback } from '@client/core/feedback/feedback';
import { FeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { SessionStore } from '@client/core/session/session-store';
import {
  authAnswer,
  member,
  memberSession,
  startPage,
  tokenFor,
} from '@client/core/session/testing/session-harness';
import { User } from '@common/protocol/people-records';
import { PeopleSocketMessage } from '@common/protocol/people-socket-events';

/** Ann's user id in these tests. */
export const ME = 'user-of-member-ann';

/** A page on which Ann is signed in to `org-1`, with the stores' requests in the test's hands. */
export function startSignedIn(providers: readonly Provider[] = []) {
  const page = startPage('/', {}, providers);
  const session = TestBed.inject(SessionStore);
  // Created here because it resumes the session in the storage, which is empty.
  TestBed.inject(AuthFacade);
  const enterOrg = (orgId: string) =>
    session.hold({
      sessionToken: tokenFor(),
      session: memberSession(),
      user: member('member-ann', { org_id: orgId }),
      organization: authAnswer().organization,
    });
  enterOrg('org-1');
  const feedback = TestBed.inject(Feedback) as FeedbackRecorder;
  EntityStateHelper.registerNotificationService(feedback);
  const bus = TestBed.inject(ServiceBus);
  return {
    ...page,
    bus,
    feedback,
    enterOrg,
    push: (message: PeopleSocketMessage) => bus.publish('MessageReceived', { ...message }),
    /** Finds the requests for a path that are waiting for an answer. */
    requests: (path: string) => page.http.match(({ url }) => url.endsWith(path)),
  };
}

export function person(id: string, fields: Partial<User> = {}): User {
  return { id, userType: 'Internal', fullName: `Name of ${id}`, ...fields };
}
