import { BotConfiguration } from './integration-records';
import { Integration } from './org-records';
import { GroupType, UserGroup } from './people-records';

/** Whether the service fills the group, so that nobody can add members by hand. */
export function isSystemDefinedGroup(group: Pick<UserGroup, 'groupType' | 'isSystemDefined'>): boolean {
  return group.isSystemDefined ?? group.groupType !== GroupType.Static;
}

/** The configuration of an app that is a bot, or has one. */
export function getBotConfiguration({
  type,
  configuration,
}: Pick<Integration, 'type' | 'configuration'>): BotConfiguration | undefined {
  const isBot = type === 'Bot' || configuration?.['type'] === 'Bot';
  return isBot && configuration ? { ...configuration, type: 'Bot' } : undefined;
}
