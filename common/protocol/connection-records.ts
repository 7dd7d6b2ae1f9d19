import {
  ExternalConnection,
  ExternalConnectionActivityType,
  ExternalConnectionAmendmentType,
  ExternalConnectionGroupsThatCanJoin,
} from './org-records';
import { User } from './people-records';
import { TextOf, textEnum } from './text-enum';

/** What the people of a connection may do, and who takes part. */
export type ExternalConnectionSettings = Pick<
  ExternalConnection,
  'allowDirectMessages' | 'allowFileUploads' | 'allowNicknames' | 'groupsThatCanJoin'
>;

/** The settings as the invited org, and then the host, takes them. */
export type AcceptExternalConnectionRequest = ExternalConnectionSettings;

/** An invitation as somebody writes it. */
export interface NewExternalConnection extends ExternalConnectionSettings {
  readonly recipientEmail: string;
  readonly recipientOrgName: string;
  readonly reasonForConnection: string;
}

export interface CreateExternalConnectionRequest extends NewExternalConnection {
  /** The client's own page to which the link in the mail leads. */
  readonly discoveryRedirectUrl: string;
}

/** The settings by the names that amendments and the activity log have for them. */
export const ExternalConnectionSetting = textEnum(
  'GroupsThatCanJoin',
  'AllowDirectMessages',
  'AllowFileUploads',
  'AllowNicknames',
);
export type ExternalConnectionSetting = TextOf<typeof ExternalConnectionSetting>;

export interface ExternalConnectionSettingsChange {
  readonly setting: ExternalConnectionSetting;
  /** "True" or "False", or who can join. */
  readonly newValue: 'True' | 'False' | ExternalConnectionGroupsThatCanJoin;
}

export interface ExternalConnectionMembershipChange {
  readonly addedUserIds?: readonly string[];
  readonly removedUserIds?: readonly string[];
}

export const ExternalConnectionAmendmentStatus = textEnum('Proposed', 'Accepted', 'Rejected', 'Retracted');
export type ExternalConnectionAmendmentStatus = TextOf<typeof ExternalConnectionAmendmentStatus>;

type Actor = Pick<User, 'fullName' | 'email'>;

interface MembershipAmendment extends ExternalConnectionMembershipChange {
  readonly type: typeof ExternalConnectionAmendmentType.ChangeMembershipAmendmentData;
}

interface SettingsAmendment {
  readonly type: typeof ExternalConnectionAmendmentType.ChangeSettingsAmendmentData;
  readonly changes: readonly ExternalConnectionSettingsChange[];
}

/** A change that one org has proposed and the other one decides about. */
export interface ExternalConnectionAmendment {
  readonly id: string;
  readonly externalConnectionId: string;
  readonly amendmentStatus: ExternalConnectionAmendmentStatus;
  readonly proposedByUserId: string;
  readonly proposedByOrgId: string;
  readonly proposedByUser?: Actor;
  readonly proposedDateTime: string;
  readonly amendmentData: MembershipAmendment | SettingsAmendment;
}

/** A connection in the list of those that wait for somebody, with what the other org proposes. */
export interface ExternalConnectionInNeed extends ExternalConnection {
  readonly amendments?: readonly ExternalConnectionAmendment[];
}

/** Somebody of the invited org who takes part. The id is that of their user there. */
export interface ExternalConnectionMembership {
  readonly id: string;
  readonly externalConnectionId: string;
  readonly userId: string;
  readonly createdDateTime: string;
  readonly endedDateTime?: string | null;
}

/** Somebody of the invited org, as both orgs see them. */
export type ExternalOrgUser = Pick<
  User,
  | 'id'
  | 'email'
  | 'fullName'
  | 'nickname'
  | 'jobTitle'
  | 'location'
  | 'photoUrl'
  | 'photoVersion'
  | 'avatarColor'
>;

/** One entry in the log of a connection. */
export interface ExternalConnectionActivity {
  readonly id: string;
  readonly externalConnectionId: string;
  readonly activity: ExternalConnectionActivityType;
  /** The org of the person who acted. */
  readonly userOrgId: string;
  readonly user?: Actor;
  readonly timestamp: string;
  /** The amendment that the entry comes from. */
  readonly amendmentId?: string;
  /** Lists of people for `MembershipChanged`, of settings for `SettingsChanged`. */
  readonly activityData?: ExternalConnectionMembershipChange & {
    readonly changes?: readonly ExternalConnectionSettingsChange[];
  };
}

interface OfConnection {
  readonly externalConnectionId: string;
  /** The org of the person who acted. */
  readonly principalOrgId: string;
}

interface OfAmendment extends OfConnection {
  readonly amendmentId: string;
}

interface Proposal extends OfConnection {
  readonly externalConnectionAmendmentId: string;
}

/** What each socket message about connections carries beside its type and uuid. */
interface ConnectionSocketFields {
  ExternalConnectionCreated: OfConnection & {
    readonly org: { readonly id: string };
    readonly recipientEmail: string;
  };
  /** The acting org may be missing here. */
  ExternalConnectionAssociated: Pick<OfConnection, 'externalConnectionId'> &
    Partial<OfConnection> & { readonly recipientName?: string };
  ExternalConnectionAccepted: OfConnection;
  ExternalConnectionDeclined: OfConnection;
  /** Names the amendment if the change was one. */
  ExternalConnectionUpdated: OfConnection & Partial<Proposal>;
  ExternalConnectionTerminated: OfConnection;
  ExternalConnectionAmendmentProposed: Proposal;
  ExternalConnectionAmendmentRejected: OfAmendment;
  ExternalConnectionAmendmentRetracted: OfAmendment;
  ExternalConnectionMembersAdded: OfConnection & Partial<Proposal>;
  ExternalConnectionMembersRemoved: OfConnection;
  ExternalConnectionActivityCreated: OfConnection & { readonly externalConnectionActivityId: string };
}

export type ConnectionSocketEvent = keyof ConnectionSocketFields;

/** One socket message about connections between orgs, told apart by its `type`. */
export type ConnectionSocketMessage = {
  [Type in ConnectionSocketEvent]: { readonly type: Type } & ConnectionSocketFields[Type];
}[ConnectionSocketEvent];

/** The message of one type. */
export type ConnectionMessage<Type extends ConnectionSocketEvent> = ConnectionSocketFields[Type];
