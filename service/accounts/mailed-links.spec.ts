/*
 * Tests mailed links against the database of a started service: how often, how long and for what a
 * token works, and which addresses may receive one. The tests share that service, so links made by
 * one are still stored in the next.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';

import { RunningService } from '../service';
import { startForTest } from '../testing';
import { LinkPurpose, clientAddress, createLink, readLink, redeemLink } from './mailed-links';

let service: RunningService;
beforeAll(async () => {
  service = await startForTest();
});
afterAll(() => service.close());

/**
 * Also checks that createLink keeps the query which the address already has.
 */
function tokenFor(purpose: LinkPurpose, subject = 'somebody'): string {
  const link = createLink(service.context, { purpose, subject }, `${service.url}/page?next_route=%2Fa`);
  expect(new URL(link).searchParams.get('next_route')).toBe('/a');
  return new URL(link).searchParams.get('token') ?? '';
}

describe('a link in a mail', () => {
  it('works once, for its own purpose, and ends the older ones with it', () => {
    const { db } = service.context;
    // The first two share purpose and subject, so using one ends both. The third has another
    // subject and has to survive.
    const [older, token, other] = [tokenFor('unlock'), tokenFor('unlock'), tokenFor('unlock', 'other')];
    // A wrong purpose must not use the link up, as the next line redeems the same token.
    expect(() => redeemLink(db, token, 'password-reset')).toThrow('invalid');
    expect(redeemLink(db, token, 'registration', 'unlock').subject).toBe('somebody');
    expect(() => redeemLink(db, token, 'unlock')).toThrow('already been used');
    expect(() => redeemLink(db, older, 'unlock')).toThrow('already been used');
    expect(readLink(db, other, 'unlock').subject).toBe('other');
  });

  it('has an end', () => {
    const token = tokenFor('password-reset');
    // One minute past the hour for which such a link works. Only Date is faked, so real timers go
    // on.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61 * 60_000 });
    expect(() => redeemLink(service.context.db, token, 'password-reset')).toThrow('expired');
    vi.useRealTimers();
  });

  // In turn: another host, another port, another protocol, and a path that can't be parsed without
  // a base.
  it.each(['https://evil.example/s/page', 'http://localhost:1/page', 'javascript:alert(1)', '/page'])(
    'never leads to %s',
    (address) => expect(() => clientAddress(service.context, address)).toThrow('page of the client'),
  );

  it('leads to the client under each of its names', () => {
    const address = service.url.replace('localhost', '127.0.0.1') + '/s/page?a=1';
    expect(clientAddress(service.context, address)).toBe(address);
  });
});
