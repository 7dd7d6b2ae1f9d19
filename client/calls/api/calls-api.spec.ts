/*
 * Checks the HTTP method and the path that calls of CallsApi produce. Each row pairs an expected
 * line with a function that makes the call, and the test compares that line with the one request
 * it catches. No request is answered, so the promises stay pending and their results play no part.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { ChatTypes } from '@common/protocol/chat-enums';

import { CallsApi } from './calls-api';

/**
 * One chat of each kind, because a channel's path names its space and has a single call, while
 * other chats have a list of calls.
 */
const CHANNEL = { id: 'c', type: ChatTypes.Public, spaceId: 's' };
const DM = { id: 'd', type: ChatTypes.Direct };

describe('CallsApi', () => {
  it.each<[string, (api: CallsApi) => Promise<unknown>]>([
    ['POST v1/orgs/[org]/spaces/s/channels/c/call', (api) => api.startCall(CHANNEL, 'VideoCall')],
    ['POST v1/orgs/[org]/internalchats/d/calls', (api) => api.startCall(DM, 'VideoCall')],
    [
      'GET v1/orgs/[org]/spaces/s/channels/c/call/token',
      (api) => api.joinCall(CHANNEL, { callId: 'not needed' }),
    ],
    // Without an id the service takes the call that runs in the chat.
    ['GET v1/orgs/[org]/internalchats/d/calls//token', (api) => api.joinCall(DM)],
    [
      'GET v1/orgs/other%2Forg/internalchats/d/calls/x%2Fy/token',
      (api) => api.joinCall(DM, { orgId: 'other/org', callId: 'x/y' }),
    ],
    ['GET v1/orgs/[org]/internalchats/d/calls/x', (api) => api.getCall(DM, { callId: 'x' })],
    ['GET v1/orgs/[org]/calls/x%2Fy/token', (api) => api.getCallTokenById('x/y')],
  ])('asks %s', (line, ask) => {
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
    void ask(TestBed.inject(CallsApi));
    // The predicate accepts any request, so expectOne() fails when a call sends none or more than
    // one.
    const { method, url } = TestBed.inject(HttpTestingController).expectOne(() => true).request;
    // The leading "api/" is cut off, so that the rows can start with "v1". Escapes stay visible:
    // the id "x/y" has to appear as "x%2Fy", a single segment.
    expect(`${method} ${url.replace(/^api\//, '')}`).toBe(line);
  });
});
