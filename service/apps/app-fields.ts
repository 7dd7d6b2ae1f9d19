/*
 * Checks what a request says about an app and turns it into the values to store. Each function
 * first reads the fields by type, then collects the broken rules in a FieldErrors and throws them
 * together, so that a form can show all of them at once. Rules of form need only the request;
 * whether a command is still free depends on the org's other apps, so requireFreeCommands checks
 * that separately, on an app whose configuration is already complete.
 */
import {
  BOT_COLORS,
  COMMAND_NAME,
  LONGEST_APP_DESCRIPTION,
  LONGEST_APP_NAME,
  LONGEST_COMMAND_DESCRIPTION,
  LONGEST_USAGE_HINT,
  MOST_COMMANDS,
  isEndpointUrl,
} from '@common/apps/app-rules';
import type { BotConfiguration } from '@common/protocol/integration-records';
import type { Integration, SlashCommand } from '@common/protocol/org-records';

import { ServiceContext } from '../core/context';
import { isCount, isObject, isOneOf, isText, readFields } from '../core/fields';
import { HttpError, badRequest } from '../core/http-error';
import { commandsOf, integrationsOf } from './integrations';

/** Collects what is wrong with the fields of a form. The answer names each by its path, and nothing else. */
class FieldErrors {
  private readonly texts: Record<string, string[]> = {};

  /**
   * Doesn't throw, so later rules are still checked. One path can gather several texts, in the
   * order of the checks.
   */
  require(isRight: boolean, path: string, text: string): void {
    if (!isRight) {
      (this.texts[path] ??= []).push(text);
    }
  }

  /**
   * Has to be called once all rules are checked; without it, what was collected has no effect. The
   * error's message is the first text of the first path, and the whole record goes along as the
   * answer.
   */
  throwAny(): void {
    const [first] = Object.values(this.texts);
    if (first) {
      throw new HttpError(400, first[0] ?? '', this.texts);
    }
  }
}

const isFilled = (value: unknown): value is string => isText(value) && value.trim() !== '';

export function appNameIn(body: unknown): string {
  // A missing name becomes an empty one, so it fails the check for a filled name and gets the same
  // text as a blank one.
  const { name = '' } = readFields(body, { name: isText });
  const errors = new FieldErrors();
  requireName(errors, name);
  errors.throwAny();
  return name;
}

function requireName(errors: FieldErrors, name: string): void {
  errors.require(isFilled(name), 'name', 'A name is required.');
  errors.require(
    name.length <= LONGEST_APP_NAME,
    'name',
    `The name may have at most ${LONGEST_APP_NAME} characters.`,
  );
}

export function appDescriptionIn(body: unknown): string | undefined {
  const { description } = readFields(body, { description: isText });
  const errors = new FieldErrors();
  errors.require(
    (description?.length ?? 0) <= LONGEST_APP_DESCRIPTION,
    'description',
    `The description may have at most ${LONGEST_APP_DESCRIPTION} characters.`,
  );
  errors.throwAny();
  return description;
}

export function botUserIn(value: Readonly<Record<string, unknown>>) {
  const changes = readFields(value, { name: isText, avatarColor: isCount });
  const errors = new FieldErrors();
  // Both fields are optional here, so a change of colour alone passes without a name. A name that
  // is sent has to obey the same rules as that of a new app.
  if (changes.name !== undefined) {
    requireName(errors, changes.name);
  }
  errors.require(
    changes.avatarColor === undefined || BOT_COLORS.includes(changes.avatarColor),
    'avatarColor',
    'There is no such colour.',
  );
  errors.throwAny();
  return changes;
}

/** The configuration of an app. Fields that the service doesn't know are kept for whoever wrote them. */
export function configurationIn(
  type: Integration['type'],
  value: Readonly<Record<string, unknown>>,
): Integration['configuration'] {
  if (type === 'Bot') {
    return botConfigurationIn(value);
  }
  if (type === 'Giphy') {
    // Called only for its check of the rating; the result is dropped and the configuration is kept
    // as it was sent.
    readFields(value, { contentRating: isOneOf('g', 'pg', 'pg-13', 'r') });
  }
  // The type comes last, so that one inside the sent configuration can't replace the app's own.
  return { ...value, type };
}

function botConfigurationIn(value: Readonly<Record<string, unknown>>): BotConfiguration {
  const { botEndpointUrl, slashCommands = [] } = value;
  const errors = new FieldErrors();
  errors.require(
    isText(botEndpointUrl) && isEndpointUrl(botEndpointUrl),
    'configuration.botEndpointUrl',
    'The endpoint has to be an absolute http or https address.',
  );
  // Thrown at once instead of collected, since commandIn below needs a list of objects to read
  // from.
  if (!Array.isArray(slashCommands) || !slashCommands.every(isObject)) {
    throw badRequest('"slashCommands" has to be a list of commands.');
  }
  if (slashCommands.length > MOST_COMMANDS) {
    throw badRequest(`A bot has at most ${MOST_COMMANDS} commands.`);
  }
  const commands = slashCommands.map((command, index) => commandIn(errors, command, index));
  // Each command is compared with the first of its name. With /a, /b, /a the third finds index 0
  // instead of 2, so the error is put at slashCommands[2] and the first one stays free of it.
  commands.forEach(({ command }, index) =>
    errors.require(
      commands.findIndex((other) => other.command === command) === index,
      `configuration.slashCommands[${index}].command`,
      'This bot already has a command with that name.',
    ),
  );
  errors.throwAny();
  // Unknown fields of the configuration stay, while the commands are replaced by the checked ones.
  return { ...value, type: 'Bot', botEndpointUrl: String(botEndpointUrl).trim(), slashCommands: commands };
}

function commandIn(
  errors: FieldErrors,
  value: Readonly<Record<string, unknown>>,
  index: number,
): SlashCommand {
  const {
    command = '',
    description = '',
    usageHint = '',
  } = readFields(value, {
    command: isText,
    description: isText,
    usageHint: isText,
  });
  const path = `configuration.slashCommands[${index}]`;
  // The pattern is tested on the name without its slash, so the slash needs a check of its own.
  errors.require(
    command.startsWith('/') && COMMAND_NAME.test(command.slice(1)),
    `${path}.command`,
    'A command has up to 32 lowercase letters, numbers, dashes, or underscores.',
  );
  errors.require(isFilled(description), `${path}.description`, 'A description is required.');
  errors.require(
    description.length <= LONGEST_COMMAND_DESCRIPTION,
    `${path}.description`,
    `The description may have at most ${LONGEST_COMMAND_DESCRIPTION} characters.`,
  );
  errors.require(
    usageHint.length <= LONGEST_USAGE_HINT,
    `${path}.usageHint`,
    `The usage hint may have at most ${LONGEST_USAGE_HINT} characters.`,
  );
  // Built from the known fields alone, so unlike those of the configuration, a command's unknown
  // fields are dropped, and a handlerType that was sent has no effect.
  return { command, description, usageHint, handlerType: 'Integration' };
}

/** The client answers this command itself. */
const OF_CLIENT = { command: '/giphy', appName: 'Giphy' };

/** Answers 409 if another enabled app has one of these commands. */
export function requireFreeCommands(context: ServiceContext, orgId: string, app: Integration): void {
  // Maps each command to the app that holds it. The app itself is left out, or it would clash with
  // its own commands on each change. Disabled apps don't hold theirs, so enabling one needs this
  // check again.
  const taken = new Map([
    [OF_CLIENT.command, OF_CLIENT.appName],
    ...integrationsOf(context, orgId)
      .filter(({ id, status }) => id !== app.id && status === 'Enabled')
      .flatMap((other) => commandsOf(other).map(({ command }) => [command, other.name] as const)),
  ]);
  // Stops at the first conflict, so the answer names one command even if several are taken.
  for (const { command } of commandsOf(app)) {
    const conflictingIntegrationName = taken.get(command);
    if (conflictingIntegrationName) {
      throw new HttpError(409, `${command} is already in use by ${conflictingIntegrationName}.`, {
        error: 'SlashCommandConflict',
        command,
        conflictingIntegrationName,
      });
    }
  }
}
