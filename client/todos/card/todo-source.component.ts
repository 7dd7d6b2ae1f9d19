import { Component, inject, input } from '@angular/core';

import { SingleLineMessageComponent } from '@client/chat/conversation/message/reply/single-line-message.component';
import { SearchItemHeaderComponent } from '@client/chat/icons/search-item-header.component';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { Todo } from '@common/protocol/todo-records';

import { JumpToTodoTarget } from './jump-to-todo-target';
import { TodoTarget } from './todo-target';

/** The line of a card with the message or chat from which the to-do was made. It leads there. */
@Component({
  selector: 'halvio-todo-source',
  imports: [AvatarComponent, SearchItemHeaderComponent, SingleLineMessageComponent],
  template: `
    @if (target().isChannelUnavailable()) {
      <p>Channel is no longer available</p>
    } @else if (target().isMessageDeleted()) {
      <p>Message has been deleted</p>
    } @else if (!target().isHere()) {
      <button (click)="jumps.jump(todo())">
        @if (target().otherOrg(); as org) {
          <vyn-avatar
            alt=""
            size="small"
            [squircle]="true"
            [src]="org.logoUrl"
            [srcVersion]="org.logoVersion"
            [name]="org.name"
            [color]="org.avatarColor"
            [loadingUser]="false"
          />
          <span class="place">{{ todo().type }} in {{ org.name }} Organization</span>
        } @else {
          <span class="place">{{ todo().type }} in another organization</span>
        }
      </button>
    } @else if (target().message(); as message) {
      <button (click)="jumps.jump(todo())">
        <halvio-single-line-message hasAction [message]="message" />
      </button>
    } @else if (todo().type === 'Channel' && target().channel()) {
      <button (click)="jumps.jump(todo())">
        <halvio-search-item-header [spaceId]="target().channel()?.spaceId" [channelId]="todo().channelId" />
      </button>
    }
  `,
  styles: `
    :host {
      display: block;
      min-height: 9px;
      margin-top: 4px;
      padding-top: 4px;
      border-top: 1px solid var(--color-border-muted);
    }

    p,
    button {
      display: flex;
      gap: 6px;
      align-items: center;
      width: 100%;
      min-height: 24px;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }

    button {
      border-radius: var(--radius-050);
      text-align: start;

      &:hover .place {
        text-decoration: underline;
        text-underline-offset: 2px;
      }
    }

    .place {
      min-width: 0;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    halvio-single-line-message,
    halvio-search-item-header {
      width: 100%;
    }
  `,
})
export class TodoSourceComponent {
  readonly todo = input.required<Todo>();
  readonly target = input.required<TodoTarget>();

  protected readonly jumps = inject(JumpToTodoTarget);
}
