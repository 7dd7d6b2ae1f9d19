/*
 * Sorts the blocks of one message into single events and day lists and draws a card for each. All
 * event cards come first, whatever the order of the blocks in the body, so an agenda sent before
 * an invitation is shown after it.
 */
import { Component, computed, input } from '@angular/core';

import { ChatMessage } from '@common/protocol/chat-records';

import { CalendarAgendaBlockComponent } from './calendar-agenda-block.component';
import { agendaBlocksOf, eventBlocksOf } from './calendar-blocks';
import { CalendarEventBlockComponent } from './calendar-event-block.component';

/** What a calendar app has sent. */
@Component({
  selector: 'halvio-calendar-cards',
  imports: [CalendarAgendaBlockComponent, CalendarEventBlockComponent],
  template: `
    @for (block of events(); track $index) {
      <halvio-calendar-event-block [block]="block" />
    }
    @for (block of agendas(); track $index) {
      <halvio-calendar-agenda-block [block]="block" />
    }
  `,
})
export class CalendarCardsComponent {
  readonly message = input.required<ChatMessage>();

  protected readonly events = computed(() => eventBlocksOf(this.message()));
  protected readonly agendas = computed(() => agendaBlocksOf(this.message()));
}
