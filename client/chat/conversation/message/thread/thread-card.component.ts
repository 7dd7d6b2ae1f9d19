import { Component, computed, inject, input } from '@angular/core';

import { Chevron_Right, IconComponent, Thread } from '@client/ui-kit/icons';
import { ChatThreadSummary } from '@common/protocol/chat-records';

import { ThreadLinkComponent } from './thread-link.component';
import { HalvioDataState } from '../../../screen-state/halvio-data-state';

/** Leads from a message to its thread. */
@Component({
  selector: 'halvio-thread-card',
  imports: [IconComponent, ThreadLinkComponent],
  template: `
    <halvio-thread-link [thread]="thread()" [path]="['threads', thread().id]">
      <vyn-icon class="x-small-icon icon-info" [icon]="icons.Thread" [class.has-news]="hasNews()" />
      View Messages
      <vyn-icon class="x-small-icon chevron" [icon]="icons.Chevron_Right" />
    </halvio-thread-link>
  `,
  styles: `
    :host {
      display: block;
      max-width: 372px;
    }

    // Its drawing ends where the text below it does.
    .chevron {
      margin: 0 -4px 0 auto;
      color: var(--color-icon-secondary);
    }

    .has-news {
      position: relative;

      &::after {
        content: '';
        position: absolute;
        top: -2px;
        right: -3px;
        width: 7px;
        height: 7px;
        border: 1.5px solid var(--color-surface-flat);
        border-radius: 50%;
        background: var(--color-background-badge);
      }
    }
  `,
})
export class ThreadCardComponent {
  readonly thread = input.required<ChatThreadSummary>();

  private readonly unreads = inject(HalvioDataState).unreadsMap;
  protected readonly icons = { Chevron_Right, Thread };

  protected readonly hasNews = computed(() => {
    const { unreadMessageCount, unreadMentionCount } = this.unreads().get(this.thread().id) ?? {};
    return Boolean(unreadMessageCount || unreadMentionCount);
  });
}
