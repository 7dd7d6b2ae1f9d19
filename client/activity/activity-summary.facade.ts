import { Service, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { ServerEvents } from '@client/core/socket/server-events';
import { ActivitySummary } from '@common/protocol/activity-records';

import { ActivityApi } from './activity-api';
import { isAboutOrg } from './activity-events';

const ACTIVITY_BADGE_LIMIT = 999;
/** How long it may take until the service knows that somebody has read what came before their eyes. */
const READING_MS = 1000;

interface ActivitySummaryState {
  readonly summary: ActivitySummary | null;
}

/** How much of the activity is unread. It is all that the left bar needs; the feed loads with its page. */
@Service()
export class ActivitySummaryFacade extends BaseFacade<ActivitySummaryState> {
  private readonly api = inject(ActivityApi);
  private readonly orgId = inject(AuthFacade).currentOrgId;

  override readonly state = this.initState({ summary: null });
  readonly summary = this.state.summary;

  /** The text of the badge; nothing while all is read. */
  readonly badgeText = computed(() => {
    const count = this.summary()?.unreadCount ?? 0;
    return count > ACTIVITY_BADGE_LIMIT ? `${ACTIVITY_BADGE_LIMIT}+` : count > 0 ? String(count) : undefined;
  });

  private readonly reader = this.loader({
    read: () => this.api.getUserActivitySummary(),
    write: (summary) => this.apply(summary),
    held: () => this.summary() ?? undefined,
    isShown: () => true,
  });
  readonly loadSummary = (): Promise<void> => this.reader.refresh();

  constructor() {
    super();
    void inject(FirstScreen)
      .idle()
      .then(() => this.reader.load());
    this.on('SocketConnected', () => {
      if (this.summary()) {
        void this.loadSummary();
      }
    });
    inject(ServerEvents).on({
      UserActivitySummaryUpdated: (event) => {
        const take = () => {
          if (isAboutOrg(this.orgId(), event)) {
            this.apply(event);
          }
        };
        // In a chat that is being read, news counts only if it stays unread: else the badge would flash with each.
        if (event.unreadCount > (this.summary()?.unreadCount ?? 0)) {
          setTimeout(take, READING_MS);
        } else {
          take();
        }
      },
    });
  }

  override initData(): void {
    void this.loadSummary();
  }

  private apply(summary: Partial<ActivitySummary>): void {
    patchState(this.state, (state) => ({ summary: newerSummary(state.summary, summary) }));
  }
}

/** The newer one of two summaries. With equal versions they say the same. */
export function newerSummary(
  held: ActivitySummary | null,
  {
    unreadCount = 0,
    dms = 0,
    mentions = 0,
    threadMessages = 0,
    replies = 0,
    version = 0,
  }: Partial<ActivitySummary>,
): ActivitySummary {
  return held && version <= held.version
    ? held
    : { unreadCount, dms, mentions, threadMessages, replies, version };
}
