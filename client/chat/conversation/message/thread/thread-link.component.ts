import { NgTemplateOutlet } from '@angular/common';
import { Component, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';

import { ChatThreadSummary } from '@common/protocol/chat-records';

import { ChannelContext } from '../../../screen-state/conversation/channel-context';
import { SingleLineMessageComponent } from '../reply/single-line-message.component';

/** A card that opens a thread and shows its latest message. In the main view it is a link, elsewhere a button. */
@Component({
  selector: 'halvio-thread-link',
  imports: [NgTemplateOutlet, RouterLink, SingleLineMessageComponent],
  template: `
    @if (context.isPrimary) {
      <a class="card vyn-aside-trigger" [routerLink]="path()">
        <ng-container [ngTemplateOutlet]="content" />
      </a>
    } @else {
      <button type="button" class="card vyn-aside-trigger" (click)="context.openThread(thread().id)">
        <ng-container [ngTemplateOutlet]="content" />
      </button>
    }
    <ng-template #content>
      <span class="title"><ng-content /></span>
      @if (thread().lastMessage; as lastMessage) {
        <halvio-single-line-message showTimeSince [message]="lastMessage" />
      }
    </ng-template>
  `,
  styleUrl: './thread-link.component.scss',
})
export class ThreadLinkComponent {
  readonly thread = input.required<ChatThreadSummary>();
  /** The address of the thread, relative to the route that shows this card. */
  readonly path = input.required<readonly string[]>();

  protected readonly context = inject(ChannelContext);
}
