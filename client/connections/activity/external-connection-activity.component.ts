/*
 * Shows the log of one connection as a scrolling list and asks for further pages as its end comes
 * into view. The id of the connection leads to two things in the shared details: the log, which
 * knows its load status and whether more is to come, and the loaded entries, which shownActivities
 * sorts and merges. The first load starts from an effect; later pages and retries come from the
 * template.
 */
import { Component, computed, effect, inject, input, untracked } from '@angular/core';

import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { InViewportDirective } from '@client/ui-kit/scroll/in-viewport.directive';

import { ActivityItemComponent } from './activity-item.component';
import { shownActivities } from './shown-activities';

/** The history of one connection, newest first, which goes on loading towards its beginning. */
@Component({
  selector: 'halvio-external-connection-activity',
  imports: [ActivityItemComponent, InViewportDirective, LoadStateComponent],
  template: `
    <div
      class="scroll-area"
      tabindex="0"
      role="region"
      aria-label="Activity"
      [style.--buffer.px]="rightSideBuffer()"
    >
      @for (activity of activities(); track activity.id) {
        <section class="box"><halvio-activity-item [activity]="activity" /></section>
      }
      @if (log().status() !== 'there') {
        <vyn-load-state
          failure="Couldn't load the activity."
          [status]="log().status()"
          (retry)="log().loadMore()"
        />
      } @else if (log().hasMore()) {
        <!-- Drawn anew for each page, so that it asks for the next one as long as it is in view. -->
        <div class="end" vynInViewport (viewportEntered)="log().loadMore()"></div>
      }
    </div>
  `,
  styleUrl: '../section.scss',
  styles: `
    .end {
      height: 150px;
      margin-top: -150px;
      pointer-events: none;
    }
  `,
})
export class ExternalConnectionActivityComponent {
  readonly externalConnection = input.required<ShownConnection>();
  readonly rightSideBuffer = input.required<number>();

  private readonly details = inject(OrgsFacade).connections.details;
  /**
   * A computed of its own, so that a new object for the same connection ends here: the id stays
   * equal, and neither the log nor the entries are looked up again.
   */
  private readonly id = computed(() => this.externalConnection().id);
  protected readonly log = computed(() => this.details.logOf(this.id()));
  protected readonly activities = computed(() =>
    shownActivities(this.details.of(this.id()).activities.entities),
  );

  constructor() {
    // Runs at the start and again when the log becomes another one, as on a switch to another
    // connection. Only the log is tracked. Without untracked, signals that load reads on its way
    // would become dependencies too, and their changes would start it again.
    effect(() => {
      const log = this.log();
      untracked(() => void log.load());
    });
  }
}
