/*
 * Turns one log entry into what its template shows: an icon with a heading, a line about who acted
 * or approved, the settings that changed and the people who came or went. Everything is derived
 * from the activity input together with the connection and its details in OrgsFacade, so an entry
 * fills in by itself when those arrive later. An entry about a rejected amendment takes its
 * content from the stored amendment where that is loaded; otherwise the entry's own activityData
 * is used.
 */
import { Component, computed, inject, input } from '@angular/core';

import { StringUtils } from '@client/core/utils/string-utils';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import {
  Bookmark_Fill,
  Check_Large,
  Close_Medium,
  ExternalConnection_Fill,
  Flag_Fill,
  Prohibit_Outline,
  UserAdd_Fill,
  UserRemove_Fill,
} from '@client/ui-kit/icons';
import { Icon } from '@client/ui-kit/icons/icon';
import { ExternalConnectionMembershipChange } from '@common/protocol/connection-records';
import { ExternalConnectionActivityType } from '@common/protocol/org-records';

import { ConnectionEntryComponent } from '../connection-entry.component';
import { actedByLine, approvedByLine, requestedByLine } from '../connection-lines';
import { ExternalPersonComponent } from '../members/external-person.component';
import { CONNECTION_SETTINGS } from '../settings/connection-settings';
import { isOn } from '../settings/external-connection-setting-text';
import { ShownActivity } from './shown-activities';

interface Look {
  readonly icon: Icon;
  readonly color: string;
  readonly heading: string;
}

/**
 * Partial, so a type without a row gives an undefined look. MembershipChanged has no row because
 * its heading depends on how many people it concerns, and shownActivities takes out
 * AmendmentApproved before it gets here.
 */
const LOOKS: Partial<Record<ExternalConnectionActivityType, Look>> = {
  Initiate: { icon: Flag_Fill, color: 'purple', heading: 'Connection established' },
  Associate: { icon: Bookmark_Fill, color: 'orange', heading: 'Connection associated' },
  Accept: { icon: Check_Large, color: 'blue', heading: 'Connection accepted' },
  Decline: { icon: Close_Medium, color: 'red', heading: 'Connection declined' },
  Terminate: { icon: Prohibit_Outline, color: 'red', heading: 'Connection terminated' },
  SettingsChanged: { icon: ExternalConnection_Fill, color: 'teal', heading: 'Connection Settings Updated' },
  AmendmentRejected: { icon: Close_Medium, color: 'red', heading: 'Amendment rejected' },
};

/**
 * Additions win over removals: with two people added and one removed, the heading counts the two
 * and leaves out the third. With both lists empty or absent it ends in the removed branch with a
 * count of 0. The order of preference must stay the same as in people, or heading and list would
 * speak of different persons.
 */
function membershipLook({
  addedUserIds = [],
  removedUserIds = [],
}: ExternalConnectionMembershipChange): Look {
  return addedUserIds.length
    ? {
        icon: UserAdd_Fill,
        color: 'green',
        heading: `${StringUtils.count(addedUserIds.length, 'member')} added`,
      }
    : {
        icon: UserRemove_Fill,
        color: 'red',
        heading: `${StringUtils.count(removedUserIds.length, 'member')} removed`,
      };
}

/** One entry in the log of a connection, with what was changed. */
@Component({
  selector: 'halvio-activity-item',
  imports: [ConnectionEntryComponent, ExternalPersonComponent],
  templateUrl: './activity-item.component.html',
  styleUrl: './activity-item.component.scss',
})
export class ActivityItemComponent {
  readonly activity = input.required<ShownActivity>();

  private readonly orgs = inject(OrgsFacade);
  private readonly connection = computed(() =>
    this.orgs.externalConnectionMap().get(this.activity().externalConnectionId),
  );
  private readonly details = computed(() =>
    this.orgs.connections.details.of(this.activity().externalConnectionId),
  );

  protected readonly look = computed(() => {
    const { activity, activityData = {} } = this.activity();
    return activity === 'MembershipChanged' ? membershipLook(activityData) : LOOKS[activity];
  });
  /**
   * An approved change is told by its approval, and the plain line about who acted is the fallback
   * when approvedByLine gives nothing. The requester relies on the same value to decide whether
   * the acting user still has to be named.
   */
  private readonly approval = computed(() => approvedByLine(this.connection(), this.activity()));
  protected readonly line = computed(
    () => this.approval() || actedByLine(this.connection(), this.activity()),
  );

  /** The details of a refused proposal, which tell what it was about. */
  private readonly refused = computed(() => {
    // Undefined for other types of activity, and also for a rejection whose amendment isn't among
    // the loaded details. The lookup is by amendmentId, so the entry fills in once the amendment
    // arrives.
    const { activity, amendmentId = '' } = this.activity();
    return activity === 'AmendmentRejected'
      ? this.details().amendments.entityMap.get(amendmentId)
      : undefined;
  });
  /**
   * Names the person who asked, where the main line may be about somebody else. For a refused
   * proposal that is its proposer, and for an approved one the user of the entry itself, since the
   * line then speaks of the approval. Otherwise nobody is named a second time.
   */
  private readonly requester = computed(() => {
    const refused = this.refused();
    const { user, userOrgId } = this.activity();
    return refused
      ? { user: refused.proposedByUser, orgId: refused.proposedByOrgId }
      : this.approval()
        ? { user, orgId: userOrgId }
        : undefined;
  });

  protected readonly changes = computed(() => {
    const connection = this.connection();
    const data = this.refused()?.amendmentData;
    const changes =
      data?.type === 'ChangeSettingsAmendmentData' ? data.changes : this.activity().activityData?.changes;
    const requestedBy = requestedByLine(connection, 'Requested by', this.requester());
    // Nothing is listed before the connection is known, since describe needs it for its wording. A
    // setting that CONNECTION_SETTINGS doesn't contain is dropped by the flatMap.
    return (connection && changes ? changes : []).flatMap((change) => {
      const setting = CONNECTION_SETTINGS.find(({ setting }) => setting === change.setting);
      const on = isOn(change);
      return setting
        ? { label: setting.switchLabel, on, description: setting.describe(connection, on), requestedBy }
        : [];
    });
  });

  protected readonly people = computed(() => {
    const data = this.refused()?.amendmentData;
    const { addedUserIds = [], removedUserIds = [] } =
      data?.type === 'ChangeMembershipAmendmentData' ? data : (this.activity().activityData ?? {});
    const { entityMap } = this.details().externalUsers;
    // Ids whose user isn't loaded are skipped, so the list can be shorter than the heading says:
    // with three added and two of them loaded, the heading counts three above two persons.
    return (addedUserIds.length ? addedUserIds : removedUserIds).flatMap((id) => entityMap.get(id) ?? []);
  });
  protected readonly peopleRequestedBy = computed(() =>
    requestedByLine(this.connection(), 'Requested to be added by', this.requester()),
  );
}
