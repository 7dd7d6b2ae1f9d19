/*
 * Draws one chip with its emoji variants and total count, and names the people behind it in a
 * hover card. A click only emits toggleReaction; the parent runs the command and reports back
 * through reaction and isWaiting. Pointer and keyboard focus both lead to showPeople, which asks
 * for the users, creates the card on first use and leaves it in card for the host's hide and close
 * handlers. The chip's accessible description is built from the same names as the card.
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
  output,
  viewChild,
} from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { MessageReaction } from '@common/protocol/chat-records';

import { HoverCard } from '../hover-cards/hover-card';
import { MessageEmoji } from '../text/message-emoji';
import { ReactionGroup } from './reaction-groups';

/** One chip under a message. Resting on it tells who reacted. */
@Component({
  selector: 'halvio-reaction',
  imports: [EmojiComponent],
  template: `
    <button
      type="button"
      class="chip"
      [class.own]="reaction().includesSelf"
      [class.waiting]="isWaiting()"
      [attr.aria-busy]="isWaiting() || null"
      [attr.aria-pressed]="reaction().includesSelf"
      [attr.aria-description]="description()"
      [disabled]="!canReact()"
      (click)="onClick($event)"
    >
      @for (variant of reaction().variants; track variant.emoji) {
        <vyn-emoji [size]="16" [emojiName]="variant.emoji" [customEmojiData]="customEmoji(variant.emoji)" />
      }
      <span class="count">{{ reaction().totalCount }}</span>
    </button>
    <ng-template #people>
      <div class="reaction-hover-menu">
        <div class="emoji">
          @for (variant of reaction().variants; track variant.emoji) {
            <vyn-emoji
              [size]="24"
              [emojiName]="variant.emoji"
              [customEmojiData]="customEmoji(variant.emoji)"
            />
          }
        </div>
        @for (variant of reaction().variants; track variant.emoji) {
          <div>
            <strong>{{ namesOf(variant) }}</strong> reacted with <span class="code">{{ variant.emoji }}</span>
          </div>
        }
      </div>
    </ng-template>
  `,
  styleUrl: './reaction.component.scss',
  host: {
    '(pointerenter)': "showPeople('showAtPointer')",
    '(pointerleave)': 'card?.hide()',
    '(focusin)': 'showToKeyboard($event)',
    '(focusout)': 'card?.hide()',
    '(keydown.escape)': 'card?.close()',
    '(contextmenu)': 'card?.close()',
  },
})
export class ReactionComponent {
  readonly reaction = input.required<ReactionGroup>();
  readonly canReact = input.required<boolean>();
  /** The chip was clicked; it stays pressed until the service has answered. */
  readonly isWaiting = input(false);
  /**
   * Has no value, since the parent knows which group it bound to this chip.
   */
  readonly toggleReaction = output();

  private readonly emoji = inject(MessageEmoji).customEmojiMap;
  private readonly users = inject(UsersFacade);
  private readonly injector = inject(Injector);
  private readonly container = inject(ViewContainerRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly people = viewChild.required<TemplateRef<unknown>>('people');
  /**
   * Undefined until the chip is first hovered or focused by keyboard, hence the optional calls in
   * the host handlers.
   */
  protected card: HoverCard | undefined;

  /**
   * For two people and one variant this gives "Ann, Ben reacted with :+1:"; further variants
   * follow after a comma.
   */
  protected readonly description = computed(() =>
    this.reaction()
      .variants.map((variant) => `${this.namesOf(variant)} reacted with ${variant.emoji}`)
      .join(', '),
  );

  /**
   * The map is keyed by bare names, so the colons are cut off: ':orange:' looks up 'orange'. A
   * code that isn't in the map gives undefined.
   */
  protected customEmoji(code: string) {
    return this.emoji().get(code.slice(1, -1));
  }

  /**
   * Ids without a known user or first name are dropped by the empty array, so there can be fewer
   * names than the count says, or none.
   */
  protected namesOf({ userIds }: MessageReaction): string {
    const people = this.users.usersMap();
    return userIds.flatMap((id) => people.get(id)?.firstName ?? []).join(', ');
  }

  /**
   * A waiting chip isn't disabled and still emits; the parent's toggle drops the repeated click.
   */
  protected onClick(event: MouseEvent): void {
    EventUtils.preventBubble(event);
    this.toggleReaction.emit();
  }

  /**
   * focusin fires for a mouse click too. The :focus-visible test keeps this path to keyboard
   * focus, where there is no pointer position to show the card at.
   */
  protected showToKeyboard({ target }: Event): void {
    if ((target as Element).matches(':focus-visible')) {
      this.showPeople('show');
    }
  }

  protected showPeople(show: 'show' | 'showAtPointer'): void {
    this.users.loadUsersByIds(this.reaction().variants.flatMap(({ userIds }) => userIds));
    // The selector is the class on the root of the people template, so the two must be changed
    // together.
    this.card ??= new HoverCard(this.injector, '.reaction-hover-menu');
    this.card[show](this.element, () => new TemplatePortal(this.people(), this.container));
  }
}
