import { LookupAddress, lookup } from 'node:dns';
import { IncomingHttpHeaders, request as requestHttp } from 'node:http';
import { request as requestHttps } from 'node:https';
import { BlockList, LookupFunction, isIP } from 'node:net';

declare module './context' {
  interface ServiceContext {
    readonly outside: Outside;
  }
}

export interface OutsideAnswer {
  readonly status: number;
  readonly text: string;
  readonly headers: IncomingHttpHeaders;
}

interface OutsideRequest {
  readonly method?: string;
  readonly body?: string;
  readonly headers?: Readonly<Record<string, string>>;
}

const LONGEST_WAIT_MS = 5000;
const MOST_BYTES = 64 * 1024;
/** The longest answer that `fetch` takes. Descriptions of identity providers are longer than the answers of bots. */
const MOST_FETCHED_BYTES = 1024 * 1024;

/** Networks that are no part of the internet: this machine, its neighbours, and what has no single receiver. */
const INWARD_IPV4 = [
  '0.0.0.0/8',
  '10.0.0.0/8',
  '100.64.0.0/10',
  '127.0.0.0/8',
  '169.254.0.0/16',
  '172.16.0.0/12',
  '192.0.0.0/24',
  '192.168.0.0/16',
  '198.18.0.0/15',
  '224.0.0.0/4',
  '240.0.0.0/4',
];
const INWARD_IPV6 = [
  '::/96',
  '64:ff9b:1::/48',
  '2002::/16',
  'fc00::/7',
  'fe80::/10',
  'fec0::/10',
  'ff00::/8',
];
/** Gateways between the two kinds of networks write IPv4 addresses behind this. */
const NAT64 = '64:ff9b::';

const inward = new BlockList();
for (const network of INWARD_IPV4) {
  const [address = '', bits] = network.split('/');
  inward.addSubnet(address, Number(bits), 'ipv4');
  inward.addSubnet(NAT64 + address, 96 + Number(bits), 'ipv6');
}
for (const network of INWARD_IPV6) {
  const [address = '', bits] = network.split('/');
  inward.addSubnet(address, Number(bits), 'ipv6');
}

export const leadsInwards = (address: string): boolean =>
  inward.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4');

const refusal = () => new Error('This address is not on the internet.');

/** Finds the address of a host. What it gives is what the connection goes to, so no later answer can differ. */
const lookupOutside: LookupFunction = (hostname, options, callback) =>
  lookup(hostname, options, (error, found, family) => {
    const addresses: readonly Pick<LookupAddress, 'address'>[] = Array.isArray(found)
      ? found
      : [{ address: String(found) }];
    const isInward = !error && addresses.some(({ address }) => leadsInwards(address));
    callback(isInward ? refusal() : error, found, family);
  });

/** Sends requests to addresses that people have typed in, which must never reach into the service's own network. */
export class Outside {
  /** `mayGoInwards` is for trying things out on one machine. */
  constructor(private readonly mayGoInwards = false) {}

  /** Follows no redirects. Fails if the answer is too slow or too long. */
  post(address: string, body: string, headers: Readonly<Record<string, string>>): Promise<OutsideAnswer> {
    return this.send(address, { method: 'POST', body, headers }, MOST_BYTES);
  }

  /**
   * Like `post`, in the form that libraries take. What is fetched decides who is let in, so nobody on the way may
   * change it.
   */
  async fetch(address: string, request: OutsideRequest = {}): Promise<Response> {
    if (!this.mayGoInwards && !address.startsWith('https:')) {
      throw new Error('This address has to begin with https.');
    }
    const { status, text, headers } = await this.send(address, request, MOST_FETCHED_BYTES);
    const type = headers['content-type'];
    return new Response(text || null, { status, headers: type ? { 'Content-Type': type } : {} });
  }

  private send(
    address: string,
    { method = 'GET', body, headers }: OutsideRequest,
    mostBytes: number,
  ): Promise<OutsideAnswer> {
    const url = new URL(address);
    const host = url.hostname.replace(/^\[|\]$/g, '');
    // Node looks up names only, not addresses.
    if (!this.mayGoInwards && isIP(host) && leadsInwards(host)) {
      return Promise.reject(refusal());
    }
    return new Promise((resolve, reject) => {
      const send = url.protocol === 'https:' ? requestHttps : requestHttp;
      const options = {
        method,
        headers: { ...headers, ...(body !== undefined && { 'Content-Length': Buffer.byteLength(body) }) },
        signal: AbortSignal.timeout(LONGEST_WAIT_MS),
        // A shared agent could reuse a connection that somebody else has opened without the check.
        agent: false as const,
        ...(!this.mayGoInwards && { lookup: lookupOutside }),
      };
      const request = send(url, options, (response) => {
        const chunks: Buffer[] = [];
        let size = 0;
        response.on('error', reject);
        response.on('data', (chunk: Buffer) => {
          size += chunk.length;
          chunks.push(chunk);
          if (size > mostBytes) {
            request.destroy(new Error('The answer is too long.'));
          }
        });
        response.on('end', () =>
          resolve({
            status: response.statusCode ?? 0,
            text: Buffer.concat(chunks).toString('utf8'),
            headers: response.headers,
          }),
        );
      });
      request.on('error', reject);
      request.end(body);
    });
  }
}
