import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { Features } from '@client/core/features/features';
import { shownCommands } from '@client/ui-kit/commands/command-entry';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { InternalChat } from '@common/protocol/chat-records';

import '../conversation-commands';

/** The name above a conversation. It opens the settings, if there are any. */
@Component({
  selector: 'halvio-conversation-name',
  imports: [MatTooltip, TooltipIfClippedDirective],
  template: `
    @if (settings(); as settings) {
      <button
        aria-haspopup="dialog"
        matTooltip
        vynTooltipIfClipped
        [tooltip]="channel().name"
        (click)="settings.run()"
      >
        {{ channel().name }}
      </button>
    } @else {
      <span matTooltip vynTooltipIfClipped [tooltip]="channel().name">{{ channel().name }}</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      min-width: 0;
    }

    button,
    span {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    button {
      // The padding is for the hover ground and mustn't move the name.
      margin: 0 -6px;
      padding: 0 6px;
      border-radius: var(--radius-050);
      font: inherit;
      // High enough to be hit.
      line-height: 24px;

      &:hover {
        background: var(--color-button-overlay-tertiary-hover);
      }
    }
  `,
})
export class ConversationNameComponent {
  readonly channel = input.required<InternalChat>();

  private readonly commands = shownCommands(inject(Features).at('conversationCommands'), () =>
    this.channel(),
  );
  protected readonly settings = computed(() => this.commands()[0]);
}
