// The maker of certificates needs it.
import 'reflect-metadata';
import { X509CertificateGenerator } from '@peculiar/x509';
import { KeyObject, webcrypto } from 'node:crypto';
import { setTimeout } from 'node:timers/promises';
import { SignedXml } from 'xml-crypto';
import { inflateRawSync } from 'node:zlib';
import { expect, it } from 'vitest';

import { Outside } from '../../core/outside';
import { samlLogin } from './saml-login';

const ANN = 'ann@northwind.example';
const ALGORITHM = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256', modulusLength: 2048 };
const C14N = 'http://www.w3.org/2001/10/xml-exc-c14n#';

const newKeys = () =>
  webcrypto.subtle.generateKey({ ...ALGORITHM, publicExponent: new Uint8Array([1, 0, 1]) }, true, [
    'sign',
    'verify',
  ]);

const metadata = (certificate: string) => `
  <EntityDescriptor xmlns="urn:oasis:names:tc:SAML:2.0:metadata" entityID="idp">
    <IDPSSODescriptor protocolSupportEnumeration="urn:oasis:names:tc:SAML:2.0:protocol">
      <KeyDescriptor use="signing"><KeyInfo xmlns="http://www.w3.org/2000/09/xmldsig#"><X509Data>
        <X509Certificate>${certificate}</X509Certificate>
      </X509Data></KeyInfo></KeyDescriptor>
      <SingleSignOnService Binding="urn:oasis:names:tc:SAML:2.0:bindings:HTTP-Redirect" Location="https://idp.test/in"/>
    </IDPSSODescriptor>
  </EntityDescriptor>`;

const response = (requestId: string) => `
  <samlp:Response xmlns:samlp="urn:oasis:names:tc:SAML:2.0:protocol" xmlns="urn:oasis:names:tc:SAML:2.0:assertion"
    ID="r" Version="2.0" InResponseTo="${requestId}">
    <Issuer>idp</Issuer>
    <samlp:Status><samlp:StatusCode Value="urn:oasis:names:tc:SAML:2.0:status:Success"/></samlp:Status>
    <Assertion ID="a" Version="2.0" IssueInstant="${new Date().toISOString()}"><Issuer>idp</Issuer>
      <Subject><NameID>1</NameID><SubjectConfirmation Method="urn:oasis:names:tc:SAML:2.0:cm:bearer">
        <SubjectConfirmationData InResponseTo="${requestId}" NotOnOrAfter="2999-01-01T00:00:00Z"/>
      </SubjectConfirmation></Subject>
      <Conditions><AudienceRestriction><Audience>halvio</Audience></AudienceRestriction></Conditions>
      <AttributeStatement><Attribute Name="mail"><AttributeValue>${ANN}</AttributeValue></Attribute></AttributeStatement>
    </Assertion>
  </samlp:Response>`;

function sign(xml: string, key: webcrypto.CryptoKey): string {
  const signed = new SignedXml({
    privateKey: KeyObject.from(key).export({ type: 'pkcs8', format: 'pem' }),
    signatureAlgorithm: 'http://www.w3.org/2001/04/xmldsig-more#rsa-sha256',
    canonicalizationAlgorithm: C14N,
  });
  signed.addReference({
    xpath: "//*[local-name(.)='Assertion']",
    transforms: ['http://www.w3.org/2000/09/xmldsig#enveloped-signature', C14N],
    digestAlgorithm: 'http://www.w3.org/2001/04/xmlenc#sha256',
  });
  signed.computeSignature(xml, {
    location: { reference: "//*[local-name(.)='Assertion']", action: 'append' },
  });
  return signed.getSignedXml();
}

it('believes only what the provider has signed, as the answer to its own question', async () => {
  const [keys, others] = await Promise.all([newKeys(), newKeys()]);
  const certificate = await X509CertificateGenerator.createSelfSigned({
    keys: keys as CryptoKeyPair,
    signingAlgorithm: ALGORITHM,
  });
  const outside = new Outside();
  outside.fetch = async () => new Response(metadata(certificate.toString('base64')));
  const begin = async () => {
    const login = await samlLogin({
      provider: {
        id: '1',
        displayName: 'Northwind ID',
        type: 'SAML2P',
        config: {
          type: 'SamlConfig',
          metadataUrl: 'https://idp.test/metadata',
          attributeMapping: { email: 'mail', first_name: '', last_name: '', full_name: '' },
          clientId: '',
          authority: '',
          callbackUrl: 'https://halvio.test/callback',
          audienceUri: 'halvio',
        },
      },
      clientSecret: '',
      organizationId: '',
      outside,
      state: 'state',
      email: ANN,
      isAnew: false,
    });
    const question = new URL(login.address).searchParams.get('SAMLRequest') ?? '';
    const [, id = ''] = /ID="([^"]+)"/.exec(inflateRawSync(Buffer.from(question, 'base64')).toString()) ?? [];
    const finish = (xml: string) =>
      login.finish({
        url: new URL('https://halvio.test'),
        fields: { SAMLResponse: Buffer.from(xml).toString('base64') },
      });
    return { id, finish };
  };
  const [right, unsigned, forged, foreign, broken] = await Promise.all([
    begin(),
    begin(),
    begin(),
    begin(),
    begin(),
  ]);
  expect(await right.finish(sign(response(right.id), keys.privateKey))).toBe(ANN);
  await expect(unsigned.finish(response(unsigned.id))).rejects.toThrow(/signature/i);
  await expect(forged.finish(sign(response(forged.id), others.privateKey))).rejects.toThrow(/signature/i);
  await expect(foreign.finish(sign(response(right.id), keys.privateKey))).rejects.toThrow(/InResponseTo/);

  // Broken XML takes long to read. Meanwhile the service goes on.
  let isRead = false;
  const reading = broken.finish('<?'.repeat(5_000)).finally(() => (isRead = true));
  reading.catch(() => undefined);
  await setTimeout(0);
  expect(isRead).toBe(false);
  await expect(reading).rejects.toThrow();
  await expect(broken.finish('<?'.repeat(200_000))).rejects.toThrow('sends too much');
});
