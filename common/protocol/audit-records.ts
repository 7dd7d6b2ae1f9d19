import { TextOf, textEnum } from './text-enum';

export const AuditEventStatus = textEnum('Success', 'Failure');
export type AuditEventStatus = TextOf<typeof AuditEventStatus>;

/** A page of a search in the audit log. */
export interface AuditSearchRequest<Filter extends AuditPeriod = AuditPeriod> {
  readonly take: number;
  readonly skip: number;
  readonly filter: Filter;
  /** Column names begin with a capital here. */
  readonly sortBy: readonly { readonly columnName: string; readonly direction: 'ascending' | 'descending' }[];
}

export interface AuditPeriod {
  readonly searchText?: string;
  readonly fromDateTime: string;
  readonly toDateTime: string;
}

/** Somebody signed in, or tried to. */
export interface AuditEntry {
  readonly auditEventId: string;
  readonly userId: string;
  /** The name that the person had then. */
  readonly name: string;
  readonly eventType: string;
  readonly status: AuditEventStatus;
  readonly eventDateTime: string;
  readonly ipAddress: string;
  readonly location: string;
}

export const FileAuditAction = textEnum(
  'Uploaded',
  'Viewed',
  'Downloaded',
  'Updated',
  'Moved',
  'Deleted',
  'Shared',
);
export type FileAuditAction = TextOf<typeof FileAuditAction>;

export const AuditLocationKind = textEnum('PublicChannel', 'PrivateChannel', 'DM', 'OrgLibrary');
export type AuditLocationKind = TextOf<typeof AuditLocationKind>;

export interface AuditLocation {
  readonly kind: AuditLocationKind;
  /** The name of the channel, or the path of the library's folder. */
  readonly name?: string;
  readonly spaceName?: string;
  readonly channelId?: string;
}

export interface FileAuditFilter extends AuditPeriod {
  readonly actions?: readonly FileAuditAction[];
  readonly where?: Pick<AuditLocation, 'kind' | 'channelId'>;
  readonly fileId?: string;
}

/** Somebody did something with a file. */
export interface FileAuditEntry {
  readonly auditEventId: string;
  readonly userId: string;
  /** The name that the person had then. */
  readonly name: string;
  readonly action: FileAuditAction;
  readonly fileId: string;
  readonly fileName: string;
  readonly previousFileName?: string;
  readonly where: AuditLocation;
  readonly from?: AuditLocation;
  /** Whether it was done with a copy in a chat, which follows the library's file. */
  readonly linkedCopy: boolean;
  readonly status: AuditEventStatus;
  readonly eventDateTime: string;
  readonly ipAddress: string;
}

export interface FileAuditSummary {
  readonly views: number;
  readonly downloads: number;
  readonly people: number;
}

export interface FileAuditChannel {
  readonly channelId: string;
  readonly name: string;
}
