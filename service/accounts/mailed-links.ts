import { ServiceContext } from '../core/context';
import { Database } from '../core/database';
import { badRequest } from '../core/http-error';
import { hashOf, newToken } from '../core/secrets';

const HOUR = 60 * 60_000;

/** The purposes of links in mails, with the time for which each works and the client's name for its token. */
const KINDS = {
  registration: { lifetimeMs: 7 * 24 * HOUR, tokenType: 'multi_tenant_magic_links' },
  'password-reset': { lifetimeMs: HOUR, tokenType: 'multi_tenant_passwords' },
  unlock: { lifetimeMs: HOUR, tokenType: 'multi_tenant_magic_links' },
  'connection-invitation': { lifetimeMs: 14 * 24 * HOUR, tokenType: 'discovery' },
} as const;

export type LinkPurpose = keyof typeof KINDS;

export interface MailedLink {
  readonly purpose: LinkPurpose;
  /** Whom or what the link is about: the id of a member, an e-mail address. */
  readonly subject: string;
}

interface LinkRow extends MailedLink {
  readonly expiresAt: string;
  readonly usedAt: string | null;
}

/** Makes a link for a mail. `address` is a page of the client, which gets the token in its query. */
export function createLink({ db }: ServiceContext, link: MailedLink, address: string): string {
  const token = newToken();
  const { lifetimeMs, tokenType } = KINDS[link.purpose];
  const now = Date.now();
  // Kept for a while after their end, so that a late click gets the right explanation.
  db.run('DELETE FROM mailed_links WHERE expires_at < ?', new Date(now - 30 * 24 * HOUR).toISOString());
  db.run(
    'INSERT INTO mailed_links (token_hash, purpose, subject, expires_at) VALUES (?, ?, ?, ?)',
    hashOf(token),
    link.purpose,
    link.subject,
    new Date(now + lifetimeMs).toISOString(),
  );
  const url = new URL(address);
  url.searchParams.set('stytch_token_type', tokenType);
  url.searchParams.set('token', token);
  return url.href;
}

/** Reads a link without using it up. Answers 400 with the reason if it can't be used for this. */
export function readLink(db: Database, token: string, ...purposes: readonly LinkPurpose[]): MailedLink {
  const link = db.get<LinkRow>(
    `SELECT purpose, subject, expires_at AS expiresAt, used_at AS usedAt
     FROM mailed_links WHERE token_hash = ?`,
    hashOf(token),
  );
  if (!link || !purposes.includes(link.purpose)) {
    throw badRequest('This link is invalid.');
  }
  if (link.usedAt) {
    throw badRequest('This link has already been used.');
  }
  if (Date.parse(link.expiresAt) < Date.now()) {
    throw badRequest('This link has expired.');
  }
  return { purpose: link.purpose, subject: link.subject };
}

/** Uses a link up, together with all others that were sent for the same purpose. */
export function redeemLink(db: Database, token: string, ...purposes: readonly LinkPurpose[]): MailedLink {
  const link = readLink(db, token, ...purposes);
  endLinks(db, link);
  return link;
}

export function endLinks(db: Database, { purpose, subject }: MailedLink): void {
  db.run(
    'UPDATE mailed_links SET used_at = ? WHERE purpose = ? AND subject = ? AND used_at IS NULL',
    new Date().toISOString(),
    purpose,
    subject,
  );
}

const LOOPBACK = ['localhost', '127.0.0.1', '[::1]'];

/**
 * Checks an address to which a token will be sent: only the client may get one, or a stranger could have it
 * sent to a site of their own.
 */
export function clientAddress({ url }: ServiceContext, address: string): string {
  const wanted = URL.parse(address);
  const own = new URL(url);
  const isOwn =
    wanted?.protocol === own.protocol && wanted.port === own.port && LOOPBACK.includes(wanted.hostname);
  // While people develop the client, another server delivers it.
  if (!wanted || (!isOwn && wanted.origin !== process.env['CLIENT_ORIGIN'])) {
    throw badRequest('The return address has to be a page of the client.');
  }
  wanted.username = '';
  wanted.password = '';
  return wanted.href;
}
