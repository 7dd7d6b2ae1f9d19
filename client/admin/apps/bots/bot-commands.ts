import { SlashCommand } from '@common/protocol/org-records';

/** Whether another command than the edited one has this name, however it is written. */
export function isTakenCommand(
  name: string,
  commands: readonly SlashCommand[],
  edited?: SlashCommand,
): boolean {
  const plain = name.trim().toLowerCase().replace(/^\/+/, '');
  return (
    plain !== '' &&
    commands.some(({ command }) => command !== edited?.command && command.toLowerCase() === `/${plain}`)
  );
}

/**
 * The commands with a new one at their end, or with the one called `former` replaced in its place. They are the ones
 * that the bot has by now, so that what somebody else has changed stays.
 */
export function withCommand(
  commands: readonly SlashCommand[],
  entry: SlashCommand,
  former?: string,
): readonly SlashCommand[] {
  const index = commands.findIndex(({ command }) => command === former);
  return index < 0 ? [...commands, entry] : commands.with(index, entry);
}
