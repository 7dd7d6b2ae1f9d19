import { SAML, ValidateInResponseTo } from '@node-saml/node-saml';
import { join } from 'node:path';

import { Lanes } from '@common/async/lanes';
import { runProgram } from '../../files/views/run-program';
import { LoginRequest, ProviderLogin } from './provider-login';

const READER = join(import.meta.dirname, 'read-saml.mjs');
const TIME_LIMIT_MS = 10_000;
/** The longest answer that is read, several times as long as what providers send. */
const MOST_CHARACTERS = 256 * 1024;

const readers = new Lanes(4);

/** Begins a login by SAML 2.0. */
export async function samlLogin({ provider, outside, state, isAnew }: LoginRequest): Promise<ProviderLogin> {
  const { metadataUrl, callbackUrl = '', audienceUri = '', attributeMapping } = provider.config;
  const answer = await outside.fetch(metadataUrl);
  if (!answer.ok) {
    throw new Error(`The metadata address answers ${answer.status}.`);
  }
  const options = {
    ...(await read<{ entryPoint: string; idpCert: string[] }>('metadata', { xml: await answer.text() })),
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
  };
  // The request of this login ends with it, while the library's own store would live on.
  const asked: [id: string, value: string][] = [];
  const cacheProvider = {
    saveAsync: async (id: string, value: string) => {
      asked.push([id, value]);
      return { value, createdAt: Date.now() };
    },
    getAsync: async () => null,
    removeAsync: async () => null,
  };
  const saml = new SAML({ ...options, cacheProvider });
  return {
    address: await saml.getAuthorizeUrlAsync(state, {}),
    async finish({ fields }) {
      const profile = await read<Record<string, unknown> | null>('answer', {
        options,
        asked,
        SAMLResponse: fields['SAMLResponse'] ?? '',
      });
      const email = profile?.[attributeMapping.email.trim()];
      return typeof email === 'string' ? email : undefined;
    },
  };
}

/**
 * Reads XML in a process of its own: broken XML takes the libraries a time that grows with the square of its length,
 * and anybody can send it.
 */
async function read<T>(what: 'metadata' | 'answer', content: object): Promise<T> {
  const input = JSON.stringify({ what, ...content });
  if (input.length > MOST_CHARACTERS) {
    throw new Error('The provider sends too much.');
  }
  const output = await readers.run(() =>
    runProgram(process.execPath, [READER], { timeLimit: TIME_LIMIT_MS, input }),
  );
  const { value, error } = JSON.parse(String(output)) as { value: T; error?: string };
  if (error !== undefined) {
    throw new Error(error);
  }
  return value;
}
