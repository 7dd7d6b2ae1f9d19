import { AuditLocation, FileAuditFilter } from '@common/protocol/audit-records';

const KINDS = ['PublicChannel', 'PrivateChannel', 'DM', 'OrgLibrary'] as const;
const CHANNEL = 'PublicChannel:';

/** The choice of one public channel. */
export const channelWhereCode = (channelId: string): string => CHANNEL + channelId;

/** The place that a choice of the filter stands for: all places of a kind, or one channel. */
export function parseWhereCode(code: string | undefined): FileAuditFilter['where'] {
  const kind = KINDS.find((one) => one === code);
  if (kind) {
    return { kind };
  }
  return code?.startsWith(CHANNEL)
    ? { kind: 'PublicChannel', channelId: code.slice(CHANNEL.length) }
    : undefined;
}

/** Describes a place in words. */
export function describeAuditLocation(location: AuditLocation | undefined): string {
  const space = location?.spaceName ? ` (${location.spaceName})` : '';
  switch (location?.kind) {
    case 'PublicChannel':
      return (location.name ? `#${location.name}` : 'a public channel') + space;
    case 'PrivateChannel':
      return `a private channel${space}`;
    case 'DM':
      return 'a DM';
    case 'OrgLibrary': {
      const path = location.name?.replace(/^\/+|\/+$/g, '');
      return path ? `Org Library: ${path}` : 'Org Library';
    }
    default:
      return '';
  }
}
