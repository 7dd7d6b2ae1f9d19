/*
 * Draws one chip for each group of reactions on a message, then a button that asks the parent for
 * another emoji. The raw reactions are grouped by mapReactions from the view of the signed-in
 * user, and each group is bound to one chip. A click on a chip comes back as toggleReaction and
 * goes through toggle to ReactionCommands, with the chip's base name held in waiting so that it is
 * drawn as busy. Counts aren't changed here: they follow from the message input.
 */
import { Component, computed, inject, input, output } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BusyIds } from '@client/core/utils/async/busy-ids';
import { Emoji_Outline, IconComponent } from '@client/ui-kit/icons';
import { ChatMessage } from '@common/protocol/chat-records';

import { MessageParts } from '../content/message-parts';
import { ReactionCommands } from './reaction-commands';
import { ReactionGroup, mapReactions } from './reaction-groups';
import { ReactionComponent } from './reaction.component';

/** The chips under a message, and the button for another one. */
@Component({
  selector: 'halvio-message-reactions',
  imports: [IconComponent, ReactionComponent],
  template: `
    @for (group of reactionVMs(); track group.baseName) {
      <halvio-reaction
        [reaction]="group"
        [canReact]="canReact()"
        [isWaiting]="waiting.has(group.baseName)"
        (toggleReaction)="toggle(group)"
      />
    }
    <button
      type="button"
      class="add emoji-trigger"
      aria-label="Add Reaction"
      [attr.aria-description]="text()"
      [disabled]="!canReact()"
      (click)="addReaction.emit($event)"
    >
      <vyn-icon class="x-small-icon" [icon]="icons.Emoji_Outline" />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 4px 6px;
      padding-right: 42px;
    }
    .add {
      display: grid;
      place-items: center;
      width: 36px;
      height: 28px;
      /* Stands in the padding, since a line of its own would be empty for most of the time. */
      margin-right: -42px;
      border: 1px solid transparent;
      border-radius: 14px;
      color: var(--color-icon-secondary);
      opacity: 0;
      transition:
        background-color 0.12s,
        opacity 0.12s;
    }
    /* The button shows when the pointer or the focus is near. */
    :host-context(halvio-message:hover) .add:enabled,
    .add:focus-visible {
      opacity: 1;
    }
    .add:enabled:hover {
      background: var(--color-surface-pressed);
    }
  `,
})
export class MessageReactionsComponent {
  readonly message = input.required<ChatMessage>();
  /** The chat that commands go to. */
  readonly chatId = input.required<string>();
  /**
   * Disables the add button and is handed to each chip, which disables its own button by it;
   * toggle doesn't check it again.
   */
  readonly canReact = input.required<boolean>();
  /**
   * Carries the click itself; choosing an emoji and adding it is left to the listener.
   */
  readonly addReaction = output<MouseEvent>();

  private readonly auth = inject(AuthFacade);
  private readonly commands = inject(ReactionCommands);
  private readonly parts = inject(MessageParts);
  /** Names of the chips that were clicked and have no answer yet. */
  protected readonly waiting = new BusyIds();
  protected readonly icons = { Emoji_Outline };

  protected readonly text = computed(() => this.parts.textOf(this.message()));
  /**
   * Empty while there is no user id, so no chips are drawn then, even for a message with
   * reactions.
   */
  protected readonly reactionVMs = computed(() => {
    const userId = this.auth.currentUserId();
    return userId ? mapReactions(this.message().reactions ?? [], userId) : [];
  });

  /**
   * A second click on a chip is dropped until the first is answered, since both would start from
   * the same group and send the same command. The lock is per base name, so other chips stay
   * usable meanwhile.
   */
  protected async toggle(group: ReactionGroup): Promise<void> {
    const { baseName } = group;
    if (!this.waiting.has(baseName)) {
      await this.waiting.during([baseName], () =>
        this.commands.toggle(this.chatId(), this.message().id, group),
      );
    }
  }
}
