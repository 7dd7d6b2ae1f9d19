/*
 * Turns one event block into the values its template shows: header, title, time, guests, former
 * values and a link to join. These are computed from the block and the shared clocks, so a
 * reminder's countdown and the disappearance of the link follow the time without a timer here. The
 * list of changes is worked out once and steers the header, the former values and whether times
 * name their day. A click on the link may become a navigation within the page instead.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Router } from '@angular/router';

import { MinuteClock } from '@client/core/dates/minute-clock';
import { TodayClock } from '@client/core/dates/today-clock';
import { EventUtils } from '@client/core/utils/event-utils';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import {
  Brand_GoogleMeet,
  Brand_Teams,
  Brand_Webex,
  Brand_Zoom,
  Icon,
  Mark,
  VideoCall_Outline,
} from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { parseCallRoomJoinUrl } from '@common/desktop/deep-links';

import { ChatCalls } from '../store/calls/chat-calls';
import { chosenRoom } from '../store/calls/chosen-room';
import { CalendarEventBlock } from './calendar-blocks';
import {
  NO_TITLE,
  buildGuestsLine,
  formatEventHeader,
  formatKindHeader,
  getEventChanges,
  getEventPhase,
  needsDayForChange,
} from './calendar-texts';
import { formatTimeRange } from './calendar-times';

/**
 * Keyed by the provider as the app reports it; joinLink uses a general video icon for one that
 * isn't listed.
 */
const CONFERENCE_ICONS: Readonly<Record<string, Icon>> = {
  googleMeet: Brand_GoogleMeet,
  zoom: Brand_Zoom,
  teams: Brand_Teams,
  webex: Brand_Webex,
  halvio: Mark,
};

/** An event that a calendar app invites to, reminds of, or tells changes of. */
@Component({
  selector: 'halvio-calendar-event-block',
  imports: [ButtonComponent, MatTooltip, TooltipIfClippedDirective],
  templateUrl: './calendar-event-block.component.html',
  styleUrls: ['./calendar-block.scss', './calendar-event-block.component.scss'],
})
export class CalendarEventBlockComponent {
  readonly block = input.required<CalendarEventBlock>();

  private readonly router = inject(Router);
  private readonly calls = inject(ChatCalls);
  private readonly now = inject(MinuteClock).now;
  private readonly today = inject(TodayClock).today;

  protected readonly event = computed(() => this.block().event);
  /**
   * Empty for all kinds but an update that carries its previous event, so no other block shows
   * former values.
   */
  private readonly changes = computed(() => getEventChanges(this.block()));
  protected readonly header = computed(() => {
    const { kind, event, affectedCount } = this.block();
    // The clocks are read only for reminders, so the other headers aren't worked out again every
    // minute.
    return kind === 'Reminder'
      ? formatEventHeader(event, this.now(), this.today())
      : formatKindHeader(kind, this.changes(), affectedCount);
  });
  protected readonly title = computed(() => this.event().title ?? NO_TITLE);
  protected readonly isCanceled = computed(() => this.block().kind === 'Canceled');

  /** What has changed, as it was before. */
  protected readonly before = computed(() => {
    // A former value is given only for a field that changed. An event that had no title gives the
    // placeholder, whereas one that had no location gives undefined.
    const [{ previous }, changes] = [this.block(), this.changes()];
    return {
      time: previous && changes.includes('time') ? this.rangeOf(previous) : undefined,
      title: previous && changes.includes('title') ? (previous.title ?? NO_TITLE) : undefined,
      location: changes.includes('location') ? previous?.location : undefined,
    };
  });
  protected readonly time = computed(() => this.rangeOf(this.event()));
  protected readonly guests = computed(() => buildGuestsLine(this.event().guests, this.event().guestCount));

  protected readonly joinLink = computed(() => {
    const { conference } = this.event();
    // An event without known times counts as ended, so it gets no link even if it has a
    // conference.
    return conference && getEventPhase(this.event(), this.now()) !== 'Ended'
      ? {
          url: conference.url,
          label: `Join ${conference.label ?? 'meeting'}`,
          icon: CONFERENCE_ICONS[conference.provider ?? ''] ?? VideoCall_Outline,
        }
      : undefined;
  });

  /** The product's own rooms open in this page, if it can show calls. */
  protected join(event: MouseEvent, url: string): void {
    const callRoom = parseCallRoomJoinUrl(url);
    const isOwn = this.event().conference?.provider === 'halvio' && this.calls.ofWindow() !== undefined;
    // If any of these conditions fails, nothing is prevented and the browser follows the link as
    // usual.
    if (isOwn && callRoom && !EventUtils.isForBrowser(event)) {
      // Without this the browser would open the link in addition to the navigation below.
      event.preventDefault();
      chosenRoom.leave(callRoom);
      // The empty command list keeps the current path and merging keeps the other query
      // parameters, so only callRoom changes.
      void this.router.navigate([], { queryParams: { callRoom }, queryParamsHandling: 'merge' });
    }
  }

  /**
   * Former and current time get the same choice about the day, so they can be compared: a move
   * from 10:00 on Monday to 10:00 on Tuesday would otherwise read the same twice.
   */
  private rangeOf(event: CalendarEventBlock['event']): string {
    const { event: current, previous } = this.block();
    const showsDay =
      previous !== undefined && this.changes().includes('time') && needsDayForChange(current, previous);
    return formatTimeRange(event, this.today(), showsDay);
  }
}
