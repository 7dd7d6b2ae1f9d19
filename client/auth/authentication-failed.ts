/**
 * The text for a failed sign-in whose error has no message.
 */
export const AUTHENTICATION_FAILED = 'An error occurred while trying to authenticate. Please try again.';
