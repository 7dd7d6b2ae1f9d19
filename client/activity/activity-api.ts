import { Service } from '@angular/core';

import { FeatureApi } from '@client/core/api/feature-api';
import { ActivityPageResult, ActivityQuery, ActivitySummary } from '@common/protocol/activity-records';

export const DEFAULT_ACTIVITY_FILTER: ActivityQuery = {
  includeDms: true,
  includeMentions: true,
  includeThreadMessages: true,
  includeReplies: true,
  includeReactions: true,
  onlyShowUnread: false,
};

/** The REST client of the signed-in person's activity. */
@Service()
export class ActivityApi extends FeatureApi {
  getUserActivity(top = 25, cursor?: string, query = DEFAULT_ACTIVITY_FILTER): Promise<ActivityPageResult> {
    const names = Object.keys(DEFAULT_ACTIVITY_FILTER) as (keyof ActivityQuery)[];
    const differing = names.filter((name) => query[name] !== DEFAULT_ACTIVITY_FILTER[name]);
    return this.get('v1/orgs/[org]/user/activity', {
      params: {
        top,
        ...(cursor && { cursor }),
        ...Object.fromEntries(differing.map((name) => [name, query[name]])),
      },
    });
  }

  getUserActivitySummary(): Promise<Partial<ActivitySummary>> {
    return this.get('v1/orgs/[org]/user/activity/summary');
  }
}
