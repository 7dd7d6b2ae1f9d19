import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive = promisify<string, string, number, Buffer>(scrypt);

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16).toString('base64url');
  return `${salt}:${(await derive(password, salt, 32)).toString('base64url')}`;
}

export async function isPassword(password: string, stored: string | null): Promise<boolean> {
  const [salt, hash] = stored?.split(':') ?? [];
  return Boolean(
    salt && hash && timingSafeEqual(await derive(password, salt, 32), Buffer.from(hash, 'base64url')),
  );
}
