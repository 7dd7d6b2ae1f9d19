/*
 * Reduces a message to one line for places that only refer to it. The template takes the first
 * form that fits: a loading text without a message, an icon and title if there is a heading, a
 * fixed text for a system message, and otherwise the author with the text. These are computed from
 * the message input, so the line fills in once the message arrives. A click on the host passes
 * through tryHandleAction to the parent.
 */
import { AsyncPipe } from '@angular/common';
import { Component, booleanAttribute, computed, inject, input, output } from '@angular/core';

import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { IconComponent } from '@client/ui-kit/icons';
import { ChatMessage } from '@common/protocol/chat-records';

import { MessageAuthor, isSystemMessage } from '../author/message-author';
import { MessageParts } from '../content/message-parts';
import { TimeSincePipe } from '../time/time-since.pipe';

/** A message on one line, wherever it is only referred to. */
@Component({
  selector: 'halvio-single-line-message',
  imports: [AsyncPipe, IconComponent, IdentityAvatarComponent, TimeSincePipe],
  template: `
    @if (showReplyLine()) {
      <span class="reply-line"></span>
    }
    @if (message(); as message) {
      @if (heading(); as heading) {
        <vyn-icon [class.active]="heading.isActive" [icon]="heading.icon" />
        <strong class="author">{{ heading.title }}</strong>
        <span class="text">{{ text() }}</span>
      } @else if (isSystemMessage()) {
        <span class="text">System message</span>
      } @else {
        @if (message.userId || message.integrationId) {
          <halvio-identity-avatar
            size="small"
            alt=""
            [avatar]="author.avatar()"
            [isDeleted]="author.isDeleted()"
            [loadingUser]="author.isLoading()"
          />
          <strong class="author" dir="auto">{{ author.label() }}</strong>
        }
        @if (text(); as text) {
          <span class="text" dir="auto">{{ text }}</span>
        }
      }
      @if (showTimeSince()) {
        <span class="time">
          · {{ message.createdDateTime | halvioTimeSince: 'm' : 'normal' : 'Just now' | async }}
        </span>
      }
    } @else {
      <span class="text">Loading message...</span>
    }
  `,
  styleUrl: './single-line-message.component.scss',
  host: { '[class.has-action]': 'hasAction()', '(click)': 'tryHandleAction()' },
})
export class SingleLineMessageComponent {
  /** Undefined while it is being fetched. */
  readonly message = input.required<ChatMessage | undefined>();
  /** The curved line that leads down to the answer. */
  readonly showReplyLine = input(false, { transform: booleanAttribute });
  readonly showTimeSince = input(false, { transform: booleanAttribute });
  /**
   * Off by default. It sets the has-action class and decides whether a click is passed on.
   */
  readonly hasAction = input(false, { transform: booleanAttribute });
  readonly handleAction = output();

  private readonly parts = inject(MessageParts);
  /**
   * Gets the input signal itself, not its value, because a required input can't be read yet while
   * fields are initialised. It must stay below message, which has to exist first.
   */
  protected readonly author = new MessageAuthor(this.message);
  protected readonly isSystemMessage = computed(() => isSystemMessage(this.message()));
  /**
   * The template asks for this before isSystemMessage, so a system message with a heading shows
   * that heading.
   */
  protected readonly heading = computed(() => this.parts.headingOf(this.message()));
  /**
   * Undefined while the message is loading. An empty text leaves out the span in the author form.
   */
  protected readonly text = computed(() => {
    const message = this.message();
    return message && this.parts.textOf(message);
  });

  /**
   * The host listens to clicks anywhere on the line, so the check sits here. Keys aren't handled;
   * a parent that wants them binds them itself, as the replied message does.
   */
  protected tryHandleAction(): void {
    if (this.hasAction()) {
      this.handleAction.emit();
    }
  }
}
