import { Fido2Assertion, Fido2Registration } from './credentials-api';
import { fromBase64Url, toBase64Url } from '../utils/web/base64url';

const withBytes = (credentials: readonly PublicKeyCredentialDescriptorJSON[] | undefined) =>
  credentials?.map((credential) => ({
    ...credential,
    id: fromBase64Url(credential.id),
  })) as PublicKeyCredentialDescriptor[] | undefined;

function withResponse<Response>({ id, rawId, type }: PublicKeyCredential, response: Response) {
  return { id, rawId: toBase64Url(rawId), type, response };
}

/** Lets the browser create a passkey for this account. */
export async function createPasskey(
  options: PublicKeyCredentialCreationOptionsJSON,
): Promise<Fido2Registration> {
  const credential = (await navigator.credentials.create({
    publicKey: {
      ...options,
      user: { ...options.user, id: fromBase64Url(options.user.id) },
      challenge: fromBase64Url(options.challenge),
      excludeCredentials: withBytes(options.excludeCredentials),
    } as PublicKeyCredentialCreationOptions,
  })) as PublicKeyCredential;
  const response = credential.response as AuthenticatorAttestationResponse;
  return withResponse(credential, {
    attestationObject: toBase64Url(response.attestationObject),
    clientDataJson: toBase64Url(response.clientDataJSON),
  });
}

/** Lets the browser prove that the person has one of their passkeys. */
export async function usePasskey(options: PublicKeyCredentialRequestOptionsJSON): Promise<Fido2Assertion> {
  const credential = (await navigator.credentials.get({
    publicKey: {
      ...options,
      challenge: fromBase64Url(options.challenge),
      allowCredentials: withBytes(options.allowCredentials),
    } as PublicKeyCredentialRequestOptions,
  })) as PublicKeyCredential;
  const response = credential.response as AuthenticatorAssertionResponse;
  return withResponse(credential, {
    authenticatorData: toBase64Url(response.authenticatorData),
    clientDataJson: toBase64Url(response.clientDataJSON),
    signature: toBase64Url(response.signature),
    userHandle: response.userHandle && toBase64Url(response.userHandle),
  });
}
