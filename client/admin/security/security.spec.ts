import { Injector, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { form } from '@angular/forms/signals';

import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { IdentityProvider, SecurityPolicy } from '@common/protocol/org-records';

import { OrgSecurityFacade } from './org-security.facade';
import { ProviderForm, providerFormOf, providerOf, providerRules } from './provider-form';
import {
  NO_GUEST_RULES,
  isMethodLocked,
  isRequirementLocked,
  policyWith,
  securityFormOf,
} from './security-form';

const POLICY: SecurityPolicy = {
  mfaRequired: false,
  mfaMethods: [],
  inactivityRevokeMinutes: 60,
  allowPassword: true,
  allowGoogleOauth: false,
  allowMicrosoftOauth: false,
  allowSso: false,
  hasGuestLoginOverrides: true,
  allowSsoForGuestUsers: true,
  mobileAppInactivityTimeoutSeconds: 14_400,
};

afterEach(() => vi.useRealTimers());

describe('a changed policy', () => {
  it('is read first, and sent whole with the changes of others', async () => {
    const { requests, pass, feedback } = startSignedIn();
    const security = TestBed.inject(OrgSecurityFacade);
    const first = security.updateSecurityPolicy({ ...NO_GUEST_RULES, hasGuestLoginOverrides: false });
    const second = security.updateSecurityPolicy({ allowGoogleOauth: true });
    const answer = async (stored = POLICY) => {
      await pass();
      const [reading] = requests('/securityPolicy');
      expect(reading?.request.method).toBe('GET');
      reading?.flush(stored);
      await pass();
      const [saving] = requests('/securityPolicy');
      saving?.flush(null, { status: 204, statusText: 'x' });
      return JSON.parse(JSON.stringify(saving?.request.body)) as SecurityPolicy;
    };
    const { allowSsoForGuestUsers, ...rest } = POLICY;
    expect(allowSsoForGuestUsers).toBe(true);
    expect(await answer()).toEqual({ ...rest, hasGuestLoginOverrides: false });
    await first;
    const byOthers = { ...rest, hasGuestLoginOverrides: false, allowMicrosoftOauth: true };
    expect(await answer(byOthers)).toEqual({ ...byOthers, allowGoogleOauth: true });
    await second;
    expect(feedback.errors).toEqual([]);
  });

  it('is reported as not saved when it could not be read', async () => {
    const { requests, pass, feedback } = startSignedIn();
    const saving = TestBed.inject(OrgSecurityFacade).updateSecurityPolicy({ allowSso: true });
    const refused = expect(saving).rejects.toBeDefined();
    await vi.waitFor(async () => {
      await pass();
      const [reading] = requests('/securityPolicy');
      expect(reading).toBeDefined();
      reading?.flush(null, { status: 403, statusText: 'x' });
    });
    await refused;
    expect(feedback.errors.at(-1)?.message).toBe('Failed to update security policy');
  });
});

it('second factors change one by one, and the last one stays while one is required', () => {
  const byOthers = policyWith(POLICY, { Totp: true });
  const changed = policyWith(byOthers, { Passkey: true, SmsOtp: true });
  expect(changed.mfaMethods).toEqual(['SmsOtp', 'Passkey', 'Totp']);
  expect(policyWith(changed, { Passkey: false }).mfaMethods).toEqual(['SmsOtp', 'Totp']);
  const form = securityFormOf(POLICY);
  expect(isRequirementLocked(form)).toBe(true);
  expect(isRequirementLocked({ ...form, Passkey: true })).toBe(false);
  const required = { ...form, mfaRequired: true, Passkey: true };
  expect([isMethodLocked(required, 'Passkey'), isMethodLocked(required, 'Totp')]).toEqual([true, false]);
});

describe('an identity provider', () => {
  const SAML = { displayName: 'New', metadataUrl: 'https://id.example/meta', mappingEmail: 'mail' };
  const OIDC = {
    type: 'OIDC',
    displayName: 'New',
    clientId: 'id',
    clientSecret: 's',
    authority: 'a',
  } as const;
  const isValid = (values: Partial<ProviderForm>, needsSecret = true) =>
    form(signal({ ...providerFormOf(), ...values }), (path) => providerRules(path, ['Taken'], needsSecret), {
      injector: TestBed.inject(Injector),
    })().valid();

  it.each<[Partial<ProviderForm>, boolean]>([
    [{}, false],
    [{ ...SAML, mappingFirstName: 'first' }, false],
    [{ ...SAML, mappingFirstName: 'first', mappingLastName: 'last' }, true],
    [{ ...SAML, mappingFullName: 'name' }, true],
    [{ ...SAML, mappingFullName: 'name', displayName: ' Taken ' }, false],
    [{ ...SAML, mappingFullName: 'name', metadataUrl: 'https://intranet/meta' }, false],
    [{ ...SAML, mappingFullName: 'name', metadataUrl: 'localhost:8080' }, true],
    [OIDC, true],
    [{ ...OIDC, clientSecret: '' }, false],
  ])('%j is complete: %s', (values, expected) => {
    expect(isValid(values)).toBe(expected);
  });

  it('keeps a secret that the service has and nobody has typed anew', () => {
    const stored: IdentityProvider = providerOf({ ...providerFormOf(), ...OIDC, clientSecret: '' }, 'p1');
    expect(stored.config).not.toHaveProperty('clientSecret');
    expect(isValid(providerFormOf(stored), false)).toBe(true);
    expect(providerOf({ ...providerFormOf(stored), clientSecret: 'new' }, 'p1').config.clientSecret).toBe(
      'new',
    );
  });
});
