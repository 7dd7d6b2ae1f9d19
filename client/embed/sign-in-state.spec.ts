import { signInState } from './sign-in-state';

const SIGNED_IN = {
  isRefused: false,
  isHandshakeComplete: true,
  hasAcceptedToken: true,
  hasTriedToRefresh: true,
  hasSession: true,
  hasOrg: true,
};

it.each([
  [{}, 'ready'],
  [{ isHandshakeComplete: false }, 'authenticating'],
  [{ isHandshakeComplete: false, hasAcceptedToken: false, hasSession: false }, 'authenticating'],
  [{ isHandshakeComplete: false, isRefused: true }, 'failed'],
  [{ isRefused: true }, 'failed'],
  [{ hasAcceptedToken: false }, 'failed'],
  [{ hasTriedToRefresh: false, hasOrg: false }, 'authenticating'],
  [{ hasSession: false }, 'failed'],
  [{ hasOrg: false }, 'failed'],
])('with %o is %s', (change, state) => {
  expect(signInState({ ...SIGNED_IN, ...change })).toBe(state);
});
