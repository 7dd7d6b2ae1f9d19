import { Integration } from './org-records';
import { GroupType, UserGroup } from './people-records';

/** Such a group finds its members by itself. */
export function isSystemDefinedGroup(group: Pick<UserGroup, 'groupType' | 'isSystemDefined'>): boolean {
  return group.isSystemDefined ?? group.groupType !== GroupType.Static;
}

/** The configuration of an app that is a bot, or has one. */
export function getBotConfiguration({
  type,
  configuration,
}: Pick<Integration, 'type' | 'configuration'>): Integration['configuration'] {
  return type === 'Bot' || configuration?.['type'] === 'Bot' ? configuration : undefined;
}
