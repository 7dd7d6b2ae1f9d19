/*
 * Checks the exact method, address and body of the requests that leave two clients, with Angular's
 * testing backend in place of a network. A small helper starts a call, picks up the one pending
 * request and turns it into text to compare. Nothing answers the requests, so the promises stay
 * pending and are dropped.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { ConnectionInvitationsApi } from './connection-invitations-api';
import { ConnectionsApi } from './connections-api';

describe('the clients of connections', () => {
  it('send a setting as one bare JSON value, and name no org in an invitation that has none', () => {
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
    const http = TestBed.inject(HttpTestingController);
    const connections = TestBed.inject(ConnectionsApi);
    const invitations = TestBed.inject(ConnectionInvitationsApi);
    // expectOne throws unless exactly one request is open, and takes it off the list, so calls in
    // a row don't mix. A call has to send its request synchronously to be found here.
    const sentBy = (call: () => Promise<unknown>) => {
      void call();
      const { request } = http.expectOne(() => true);
      return `${request.method} ${request.url} ${String(request.serializeBody())}`;
    };
    const ofOrg = 'adminapi/v1/orgs/[org]/externalConnections/c%2F1';

    // serializeBody leaves a string as it is, so the quotes around SpecificUsers show that the
    // client had already encoded it as JSON.
    expect(sentBy(() => connections.setExternalConnectionAllowAllMembers('c/1', false))).toBe(
      `PUT ${ofOrg}/groupsThatCanJoin "SpecificUsers"`,
    );
    expect(sentBy(() => connections.setExternalConnectionAllowNicknames('c/1', true))).toBe(
      `PUT ${ofOrg}/allowNicknames true`,
    );
    expect(sentBy(() => connections.setExternalConnectionAllowFileUploads('c/1', false))).toBe(
      `PUT ${ofOrg}/allowFileUploads false`,
    );
    expect(sentBy(() => invitations.declineOrglessExternalConnection('c/1'))).toBe(
      'POST adminapi/v1/externalConnections/c%2F1/decline {}',
    );
  });
});
