import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive = promisify<string, string, number, Buffer>(scrypt);
const LENGTH = 32;

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16).toString('base64url');
  return `${salt}:${(await derive(password, salt, LENGTH)).toString('base64url')}`;
}

/** Stands in for what somebody without a password has stored. */
const NONE = `none:${Buffer.alloc(LENGTH).toString('base64url')}`;

/**
 * Checks a password. It takes as long without a stored one as with one, since the time would tell who has an account.
 */
export async function isPassword(password: string, stored: string | null): Promise<boolean> {
  const [salt = '', hash = ''] = (stored ?? NONE).split(':');
  const isSame = timingSafeEqual(await derive(password, salt, LENGTH), Buffer.from(hash, 'base64url'));
  return isSame && stored !== null;
}
