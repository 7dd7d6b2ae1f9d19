import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, afterRenderEffect, computed, inject, output, untracked, viewChild } from '@angular/core';

import { RouterStore } from '@client/core/router-state/router.store';
import { Activity_Duotone } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { NextPageComponent } from '@client/ui-kit/loader/next-page.component';
import { ScrollIsNearEdgeDirective } from '@client/ui-kit/scroll/scroll-is-near-edge.directive';
import { ActivityItem } from '@common/protocol/activity-records';

import { ActivityFacade } from '../feed/activity.facade';
import { ActivityItemComponent } from './activity-item.component';
import { ActivitySkeletonComponent } from './activity-skeleton.component';

/** Every row is this high, so that only those in view are drawn. */
const ACTIVITY_ITEM_HEIGHT = 112;

/** The entries of the chosen filter, newest first. More are loaded near the end. */
@Component({
  selector: 'halvio-activity-list',
  imports: [
    ActivityItemComponent,
    ActivitySkeletonComponent,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    LoadStateComponent,
    NextPageComponent,
    ScrollIsNearEdgeDirective,
  ],
  templateUrl: './activity-list.component.html',
  styleUrl: './activity-list.component.scss',
})
export class ActivityListComponent {
  readonly open = output<ActivityItem>();

  protected readonly feed = inject(ActivityFacade);
  private readonly queryParams = inject(RouterStore).state.queryParams;
  protected readonly selectedEntryId = computed(() => this.queryParams()['entry'] as string | undefined);
  protected readonly icons = { Activity_Duotone };
  protected readonly height = ACTIVITY_ITEM_HEIGHT;
  protected readonly trackItem = (_: number, { id }: ActivityItem) => id;

  private readonly viewport = viewChild(CdkVirtualScrollViewport);
  private before: readonly ActivityItem[] = [];

  constructor() {
    afterRenderEffect(() => {
      const [items, viewport] = [this.feed.items(), this.viewport()];
      untracked(() => viewport && this.keepPlace(viewport, items));
      this.before = items;
    });
  }

  /** Keeps the entries that somebody reads where they are, while others come and go above them. */
  private keepPlace(viewport: CdkVirtualScrollViewport, items: readonly ActivityItem[]): void {
    const offset = viewport.measureScrollOffset();
    const index = Math.floor(offset / ACTIVITY_ITEM_HEIGHT);
    const first = this.before[index];
    const moved = first ? items.findIndex(({ id }) => id === first.id) - index : 0;
    if (offset > 0 && moved !== 0 && moved >= -index) {
      viewport.scrollToOffset(offset + moved * ACTIVITY_ITEM_HEIGHT);
    }
  }
}
