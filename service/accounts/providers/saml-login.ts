import { CacheProvider, SAML, ValidateInResponseTo } from '@node-saml/node-saml';
import { DOMParser } from '@xmldom/xmldom';

import { LoginRequest, ProviderLogin } from './provider-login';

const METADATA = 'urn:oasis:names:tc:SAML:2.0:metadata';
const SIGNATURE = 'http://www.w3.org/2000/09/xmldsig#';
const REDIRECT = 'urn:oasis:names:tc:SAML:2.0:bindings:HTTP-Redirect';

/** Begins a login by SAML 2.0. */
export async function samlLogin({ provider, outside, state, isAnew }: LoginRequest): Promise<ProviderLogin> {
  const { metadataUrl, callbackUrl = '', audienceUri = '', attributeMapping } = provider.config;
  const answer = await outside.fetch(metadataUrl);
  if (!answer.ok) {
    throw new Error(`The metadata address answers ${answer.status}.`);
  }
  const saml = new SAML({
    ...readMetadata(await answer.text()),
    issuer: audienceUri,
    audience: audienceUri,
    callbackUrl,
    // Either of them has to be signed, as the provider likes it.
    wantAuthnResponseSigned: false,
    wantAssertionsSigned: false,
    // The provider knows best how its people log in.
    disableRequestedAuthnContext: true,
    identifierFormat: null,
    forceAuthn: isAnew,
    acceptedClockSkewMs: 60_000,
    validateInResponseTo: ValidateInResponseTo.always,
    cacheProvider: new AskedOnce(),
  });
  return {
    address: await saml.getAuthorizeUrlAsync(state, {}),
    async finish({ fields }) {
      const { profile } = await saml.validatePostResponseAsync({
        SAMLResponse: fields['SAMLResponse'] ?? '',
      });
      const email = profile?.[attributeMapping.email.trim()];
      return typeof email === 'string' ? email : undefined;
    },
  };
}

/** The request of one login. It ends with the login, while the library's own store would live on. */
class AskedOnce implements CacheProvider {
  private readonly requests = new Map<string, string>();

  async saveAsync(key: string, value: string) {
    this.requests.set(key, value);
    return { value, createdAt: Date.now() };
  }

  async getAsync(key: string) {
    return this.requests.get(key) ?? null;
  }

  async removeAsync(key: string | null) {
    return key !== null && this.requests.delete(key) ? key : null;
  }
}

/** Where the provider's login page is, and with which certificates it signs. */
function readMetadata(xml: string) {
  const document = new DOMParser().parseFromString(xml, 'text/xml');
  const idp = document.getElementsByTagNameNS(METADATA, 'IDPSSODescriptor')[0];
  const entryPoint = Array.from(idp?.getElementsByTagNameNS(METADATA, 'SingleSignOnService') ?? [])
    .find((service) => service.getAttribute('Binding') === REDIRECT)
    ?.getAttribute('Location');
  const idpCert = Array.from(idp?.getElementsByTagNameNS(METADATA, 'KeyDescriptor') ?? [])
    .filter((key) => key.getAttribute('use') !== 'encryption')
    .flatMap((key) => Array.from(key.getElementsByTagNameNS(SIGNATURE, 'X509Certificate')))
    .map((certificate) => certificate.textContent?.replace(/\s+/g, '') ?? '');
  if (!entryPoint || !idpCert.length) {
    throw new Error('The metadata names no login page or no certificate.');
  }
  return { entryPoint, idpCert };
}
