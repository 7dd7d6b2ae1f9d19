import { GIF_SERVICE } from '../../common/gifs/gif-service';

/** The hosts of a GIF service elsewhere; the local one is part of 'self'. */
const hostsOf = (...addresses: readonly string[]) =>
  [...new Set(addresses.flatMap((address) => URL.parse(address)?.origin ?? []))]
    .map((host) => ` ${host}`)
    .join('');

const CONTENT_SECURITY_POLICY = [
  `default-src 'self' 'unsafe-inline' 'unsafe-eval'`,
  `script-src 'self' 'unsafe-inline' 'unsafe-eval' blob:`,
  `img-src * data: blob:`,
  `media-src 'self' data: blob:${hostsOf(...GIF_SERVICE.media)}`,
  `connect-src 'self' blob: data: ws://localhost:* ws://127.0.0.1:*${hostsOf(GIF_SERVICE.search)}`,
  `frame-src *`,
  `worker-src 'self' blob:`,
  `child-src 'self' blob:`,
].join('; ');

const ALWAYS = {
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'same-origin',
  'Content-Security-Policy': CONTENT_SECURITY_POLICY,
};

/** Keeps other sites from showing a page in a frame, where people could be tricked into clicking something. */
const UNFRAMED = { ...ALWAYS, 'X-Frame-Options': 'sameorigin' };

/** Strict about spelling: the client goes by the same address to tell that it is embedded. */
const EMBEDDED_PAGE = /^(\/s)?\/embed(?=[/?]|$)/;

/**
 * A sign-in for an embed passes through pages that hand this on in their query, those of other sign-in providers
 * inside the address to return to. The pattern has one place to begin at, or a long address would take too long.
 */
const SIGN_IN_POPUP = /^[^?]*\?.*is_embed_popup(=|%3D)true/i;
/** Providers bring only their own query back. */
const PROVIDER_CALLBACK = /^\/v1\/public\/sso\/callback\//;

/** The headers of an answer. `embedHosts` are the origins of the sites that may embed the client. */
export function safetyHeaders(url: string, embedHosts: readonly string[]): Readonly<Record<string, string>> {
  if (embedHosts.length && EMBEDDED_PAGE.test(url)) {
    const policy = `${CONTENT_SECURITY_POLICY}; frame-ancestors ${embedHosts.join(' ')}`;
    return { ...ALWAYS, 'Content-Security-Policy': policy };
  }
  // The pop-up reaches its embed through its opener, which this header would take away for good.
  return SIGN_IN_POPUP.test(url) || PROVIDER_CALLBACK.test(url)
    ? UNFRAMED
    : { ...UNFRAMED, 'Cross-Origin-Opener-Policy': 'same-origin' };
}
