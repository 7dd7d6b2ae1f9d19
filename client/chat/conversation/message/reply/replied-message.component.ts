/*
 * Shows the message that an answer refers to as a single line, and jumps to the original on a
 * click, Enter or Space. Resting the pointer on it opens a card with the whole content, created on
 * first use and then reused. Both depend on isDeleted: a deleted message has no button role, no
 * tab stop and no click action, and gets no card.
 */
import { TemplatePortal } from '@angular/cdk/portal';
import {
  Component,
  ElementRef,
  Injector,
  TemplateRef,
  ViewContainerRef,
  computed,
  inject,
  input,
  viewChild,
} from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';
import { ChatMessage } from '@common/protocol/chat-records';

import { ChannelContext } from '../../../screen-state/conversation/channel-context';
import { MessageJumps } from '../../../screen-state/conversation/message-jumps';
import { MessageContentComponent } from '../content/message-content.component';
import { HoverCard } from '../hover-cards/hover-card';
import { SingleLineMessageComponent } from './single-line-message.component';

/** The answered message above an answer. A click leads to it, resting on it shows it in full. */
@Component({
  selector: 'halvio-replied-message',
  imports: [MessageContentComponent, SingleLineMessageComponent],
  template: `
    <halvio-single-line-message
      showReplyLine
      [attr.role]="isDeleted() ? null : 'button'"
      [attr.tabindex]="isDeleted() ? null : 0"
      [hasAction]="!isDeleted()"
      [message]="message()"
      (handleAction)="jump()"
      (keydown.enter)="jump()"
      (keydown.space)="$event.preventDefault(); jump()"
    />
    <ng-template #whole>
      <div class="reply-hover-card">
        <halvio-message-content standalone [message]="message()" />
      </div>
    </ng-template>
  `,
  styles: `
    :host {
      display: block;
    }
    halvio-single-line-message {
      border-radius: var(--radius-075);
    }
    .reply-hover-card {
      width: max-content;
      max-width: min(540px, 100vw - 16px);
      max-height: 320px;
      padding: 12px 16px;
      overflow: auto;
    }
  `,
  host: {
    '(pointerenter)': 'showWhole()',
    '(pointerleave)': 'card?.hide()',
    '(contextmenu)': 'card?.close()',
  },
})
export class RepliedMessageComponent {
  readonly message = input.required<ChatMessage>();

  private readonly context = inject(ChannelContext);
  private readonly jumps = inject(MessageJumps);
  private readonly logger = inject(LoggerService);
  private readonly injector = inject(Injector);
  private readonly container = inject(ViewContainerRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly whole = viewChild.required<TemplateRef<unknown>>('whole');
  /**
   * Stays undefined until showWhole first has something to show, so the handlers that hide or
   * close it use optional calls.
   */
  protected card: HoverCard | undefined;

  /** A deleted message can't be jumped to. */
  protected readonly isDeleted = computed(() => this.message().body.some(({ isDeleted }) => isDeleted));

  /**
   * A message with neither body parts nor attachments opens no card, since the card would be
   * blank; a missing attachments list counts as none.
   */
  protected showWhole(): void {
    const { body, attachments } = this.message();
    if (!this.isDeleted() && (body.length || attachments?.length)) {
      // The selector must match the class on the root of the whole template.
      this.card ??= new HoverCard(this.injector, '.reply-hover-card');
      this.card.showAtPointer(this.element, () => new TemplatePortal(this.whole(), this.container));
    }
  }

  /**
   * The line emits handleAction for clicks alone, and a button role doesn't turn key presses into
   * clicks, so the template binds Enter and Space here as well. Space has its default prevented
   * because it would scroll the page.
   */
  protected jump(): void {
    // The card closes, since the message itself comes into view.
    this.card?.close();
    // The jump needs both ids. If either is missing or empty, a warning is logged and the view
    // stays where it is, with the card closed already.
    const { chatId, id } = this.message();
    if (chatId && id) {
      void this.jumps.jump(this.context, { chatId, messageId: id });
    } else {
      this.logger.warn('RepliedMessage: Cannot jump to replied message - missing IDs');
    }
  }
}
