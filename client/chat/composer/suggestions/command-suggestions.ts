import { OfferedCommand } from '../composer-directory';
import { SuggestionItem } from './mention-suggestions';

export function searchSlashCommands(commands: readonly OfferedCommand[], query: string): SuggestionItem[] {
  return commands
    .filter(({ command }) => command.toLowerCase().includes(query.toLowerCase()))
    .map(({ command, description, match }) => ({
      ...match,
      id: command,
      label: command,
      secondaryValue: description,
      avatarShape: 'squircle',
      additionalClass: 'slash-command-item',
    }));
}

/** "/deploy staging" as the command that is meant and what it is given. */
export function parseSlashCommand(
  text: string,
  commands: readonly OfferedCommand[],
): { readonly command: string; readonly text: string } | undefined {
  const [, word = '', rest = ''] = /^(\/\S+)(?:\s+(.*))?$/s.exec(text) ?? [];
  const meant = commands.find(({ command }) => command.toLowerCase() === word.toLowerCase());
  return meant && { command: meant.command, text: rest.trim() };
}
