// Run by itself: reads XML of a SAML provider, which comes as JSON, and writes what it says as JSON to its output.
import { SAML } from '@node-saml/node-saml';
import { DOMParser } from '@xmldom/xmldom';
import { json } from 'node:stream/consumers';

const METADATA = 'urn:oasis:names:tc:SAML:2.0:metadata';
const SIGNATURE = 'http://www.w3.org/2000/09/xmldsig#';
const REDIRECT = 'urn:oasis:names:tc:SAML:2.0:bindings:HTTP-Redirect';

/** Where the provider's login page is, and with which certificates it signs. */
function readMetadata({ xml }) {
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

/** What the provider tells about the person, once its signature is checked. */
async function readAnswer({ options, asked, SAMLResponse }) {
  const requests = new Map(asked);
  const cacheProvider = {
    saveAsync: async () => null,
    getAsync: async (key) => requests.get(key) ?? null,
    removeAsync: async (key) => (requests.delete(key) ? key : null),
  };
  const { profile } = await new SAML({ ...options, cacheProvider }).validatePostResponseAsync({
    SAMLResponse,
  });
  return profile;
}

const { what, ...input } = await json(process.stdin);
const answer = await Promise.resolve(input)
  .then(what === 'metadata' ? readMetadata : readAnswer)
  .then(
    (value) => ({ value }),
    ({ message }) => ({ error: message }),
  );
process.stdout.write(JSON.stringify(answer));
