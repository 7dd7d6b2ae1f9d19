import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto';
import { readFileSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

declare module './context' {
  interface ServiceContext {
    readonly secrets: Secrets;
  }
}

const CIPHER = 'aes-256-gcm';
const IV_BYTES = 12;
const TAG_BYTES = 16;

/** A new token for somebody outside, who has to keep it. */
export const newToken = (): string => randomBytes(32).toString('base64url');

/** What is stored of a token, so that nobody can use it who has merely read the data. */
export const hashOf = (token: string): string => createHash('sha256').update(token).digest('base64url');

/** Encrypts what the service has to read again. The key lies in a file beside the data, not in it. */
export class Secrets {
  private readonly key: Buffer;

  /** Without a folder the key ends with the service, as its data does. */
  constructor(folder?: string) {
    const key = randomBytes(32).toString('base64');
    this.key = Buffer.from(folder ? storedSecret(folder, 'secret-key', key) : key, 'base64');
  }

  encrypt(text: string): string {
    const iv = randomBytes(IV_BYTES);
    const cipher = createCipheriv(CIPHER, this.key, iv);
    const content = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([iv, cipher.getAuthTag(), content]).toString('base64');
  }

  /** Nothing if the key is a new one since then, or if the text has been changed. */
  decrypt(encrypted: string): string | undefined {
    const bytes = Buffer.from(encrypted, 'base64');
    const decipher = createDecipheriv(CIPHER, this.key, bytes.subarray(0, IV_BYTES));
    decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES));
    const text = decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES), undefined, 'utf8');
    try {
      return text + decipher.final('utf8');
    } catch {
      return undefined;
    }
  }
}

/** A secret that lies in a file beside the data from the first start on. Whoever empties the file gets a new one. */
export function storedSecret(folder: string, name: string, fresh: string): string {
  const path = join(folder, name);
  if (!statSync(path, { throwIfNoEntry: false })?.size) {
    // In two steps, so that neither a full disk nor a sudden end leaves a part of it for good.
    writeFileSync(`${path}.new`, fresh, { mode: 0o600, flush: true });
    renameSync(`${path}.new`, path);
  }
  return readFileSync(path, 'utf8');
}
