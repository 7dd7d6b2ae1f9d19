/** The longest name of an app that an org makes itself. */
export const LONGEST_APP_NAME = 80;
export const LONGEST_APP_DESCRIPTION = 280;
/** The colours that a bot can choose for its initials. */
export const BOT_COLORS: readonly number[] = [1, 2, 3, 4, 5, 6, 7];

export const MOST_COMMANDS = 25;
/** The name of a slash command, without its slash. */
export const COMMAND_NAME = /^[a-z0-9][a-z0-9_-]{0,31}$/;
export const LONGEST_COMMAND_DESCRIPTION = 100;
export const LONGEST_USAGE_HINT = 50;

/** Whether a bot can be called at this address. */
export function isEndpointUrl(address: string): boolean {
  const url = URL.parse(address.trim());
  return url?.protocol === 'https:' || url?.protocol === 'http:';
}
