/*
 * Lets a caller ask first whether users may be added to groups. Calls without outsiders pass at
 * once; otherwise the assignments of each group are fetched and reduced to their elevated grants.
 * Grants found lead to the detailed dialog, a failed lookup without grants leads to a plain
 * question, and a full lookup without grants needs neither. The methods resolve to a boolean and
 * change no membership, so the caller has to act on the answer.
 */
import { Service, inject } from '@angular/core';

import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { isOutsider } from '@common/people/is-outsider';
import { User } from '@common/protocol/people-records';

import { ElevatedGrantsData, ElevatedGrantsDialogComponent } from './elevated-grants-dialog.component';

/** Asks before guests or connected users get more rights in spaces and channels because of a group. */
@Service()
export class ElevatedAccess {
  private readonly groups = inject(UserGroupsFacade);
  private readonly dialogs = inject(DialogService);

  /**
   * Whether the people may join the groups. `whose` names the groups in the question if it can't be found out what they
   * grant.
   */
  async allows(
    users: readonly User[],
    groupIds: readonly string[],
    whose: "this group's" | "every group's",
  ): Promise<boolean> {
    const outsiders = users.filter(isOutsider);
    if (!outsiders.length) {
      return true;
    }
    // Waits for every lookup to settle, so one failure doesn't lose the grants found for other
    // groups. The answers keep the order of `groupIds`, which the index below relies on.
    const answers = await Promise.allSettled(groupIds.map((id) => this.groups.getUserGroupAssignments(id)));
    // A 404 still counts as an answer. With one group fulfilled and one answering 404, the check
    // is complete; a 500 makes it incomplete.
    const isComplete = answers.every((answer) => answer.status === 'fulfilled' || isMissing(answer.reason));
    const sections = answers.flatMap((answer, index) => {
      const grants = answer.status === 'fulfilled' ? UserGroupUtils.elevatedGroupGrants(answer.value) : [];
      // A section names its group only if several were asked about.
      const group = groupIds.length > 1 ? this.groups.groupsMap().get(groupIds[index] ?? '') : undefined;
      return grants.length ? [{ group, grants }] : [];
    });
    const doubt = `Couldn't check ${whose} space access. Groups can grant elevated roles in spaces and channels; continue adding these external users?`;
    if (!sections.length) {
      return isComplete || this.confirm(doubt);
    }
    const intro = UserGroupUtils.elevatedGrantIntro(outsiders, this.nameOf(groupIds));
    return this.show({ intro, sections, caveat: isComplete ? undefined : doubt });
  }

  private nameOf(groupIds: readonly string[]): string {
    const [first = ''] = groupIds;
    if (groupIds.length > 1) {
      return `the ${groupIds.length} selected groups`;
    }
    const group = this.groups.groupsMap().get(first);
    return group ? `"${group.name}"` : 'this group';
  }

  private async confirm(message: string): Promise<boolean> {
    // Stays false unless the callback runs, so closing the question without agreeing counts as a
    // refusal.
    let isAllowed = false;
    const question = { title: 'Grant elevated access?', message, primaryButton: 'Add' };
    await this.dialogs.confirm(question, () => (isAllowed = true));
    return isAllowed;
  }

  private async show(data: ElevatedGrantsData): Promise<boolean> {
    let isAllowed = false;
    await this.dialogs.open(ElevatedGrantsDialogComponent, { data }, () => (isAllowed = true));
    return isAllowed;
  }
}

/** Whether the service knows of no roles of a group, which counts as none. */
const isMissing = (error: unknown) => isHttpErrorResponse(error) && error.status === 404;
