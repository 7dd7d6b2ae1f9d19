import { expect, it } from 'vitest';

import { withoutSecrets } from './without-secrets';

it.each([
  ['opens halvio://authenticate?stytch_token=abc now', 'opens halvio://authenticate now'],
  ['file:///opt/index.html#/login?token=abc', 'file:///opt/index.html'],
  [{ url: 'https://chat.example.com/s/login?token=abc' }, "{ url: 'https://chat.example.com/s/login' }"],
  ['Is it ready? #1', 'Is it ready? #1'],
  [3, 3],
])('%s is logged without its secrets', (value, logged) => expect(withoutSecrets(value)).toBe(logged));
