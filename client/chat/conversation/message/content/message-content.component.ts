import {
  Component,
  ElementRef,
  Injector,
  booleanAttribute,
  computed,
  inject,
  input,
  output,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Router } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { DateUtils } from '@client/core/dates/date-utils';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UserStatusComponent } from '@client/orgs/user-status/user-status.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Delete_Outline, Headset_Fill, IconComponent } from '@client/ui-kit/icons';
import { ThemeService } from '@client/ui-kit/theme/theme.service';
import { ProfileExtraField } from '@common/protocol/people-records';

import { ChatAddresses } from '../../../screen-state/navigation/chat-addresses';
import { showsDeleted } from '../../../store/announcements/announcement-copies';
import { ShownMessage } from '../../../store/shown-records';
import { MessageParts } from './message-parts';
import { MessageAuthor, isSystemMessage } from '../author/message-author';
import { MessageEditorComponent } from '../edit/message-editor.component';
import { UnsavedEdits } from '../edit/unsaved-edits';
import { MessageHoverCards } from '../hover-cards/message-hover-cards';
import { CustomEmojiReducedMotionDirective } from '../text/custom-emoji-reduced-motion.directive';
import { MessageText } from '../text/message-text';

/** One message with its author, wherever a message is shown in full. */
@Component({
  selector: 'halvio-message-content',
  imports: [
    CustomEmojiReducedMotionDirective,
    IconComponent,
    IdentityAvatarComponent,
    LoadedComponentComponent,
    MatTooltip,
    MessageEditorComponent,
    UserStatusComponent,
  ],
  templateUrl: './message-content.component.html',
  styleUrl: './message-content.component.scss',
  host: {
    '[class.ephemeral-message]': 'message().vm?.isEphemeral',
    '[class.ephemeral-error]': 'message().vm?.ephemeralVariant === "error"',
    '[class.bundled]': '!showsAuthor()',
    '[class.deleted]': 'isDeleted()',
    '(click)': 'handleMentionClick($event)',
  },
})
export class MessageContentComponent {
  readonly message = input.required<ShownMessage>();
  /** Outside of a list: with its author, also where the list would join it with the message before. */
  readonly standalone = input(false, { transform: booleanAttribute });
  readonly editing = input(false, { transform: booleanAttribute });
  /** Whether the keyboard is on the message, which is then read out on its own. */
  readonly focused = input(false, { transform: booleanAttribute });
  readonly isThreadMessage = input(false, { transform: booleanAttribute });
  readonly dmUserCount = input<number>();
  readonly searchHighlights = input<readonly string[]>();
  readonly preventMultiLineBlocks = input(false, { transform: booleanAttribute });
  /** Pixels. */
  readonly singleLineMaxWidth = input<number>();
  /** False to leave the edit mode. */
  readonly setEditState = output<boolean>();

  private readonly orgs = inject(OrgsFacade);
  private readonly auth = inject(AuthFacade);
  private readonly presence = inject(HalvioOnlineUserFacade);
  private readonly router = inject(Router);
  private readonly addresses = inject(ChatAddresses);
  protected readonly themeFamily = inject(ThemeService).family;
  protected readonly icons = { Delete_Outline, Headset_Fill };

  protected readonly author = new MessageAuthor(this.message);
  private readonly edits = inject(UnsavedEdits);
  protected readonly text = new MessageText(
    computed(() => this.edits.shown(this.message())),
    this.searchHighlights,
  );

  private readonly messageParts = inject(MessageParts);
  /** Where each text has only one line, the text itself shows in place of a part that says the same. */
  protected readonly parts = computed(() =>
    this.messageParts
      .of(this.message())
      .filter(({ standsForText }) => !standsForText || !this.preventMultiLineBlocks()),
  );
  protected readonly textBlocks = computed(() =>
    this.parts().some(({ standsForText }) => standsForText) ? [] : this.text.blocks(),
  );

  protected readonly isSystemMessage = computed(() => isSystemMessage(this.message()));
  protected readonly heading = computed(() => this.messageParts.headingOf(this.message()));
  /**
   * Whether a note shows in place of the message. The store leaves one for a message that is gone, and a deleted
   * announcement stays for a while.
   */
  protected readonly isDeleted = computed(() => {
    const { body } = this.message();
    const isPlaceholder = !this.isSystemMessage() && body.length === 1 && Boolean(body[0]?.isDeleted);
    return isPlaceholder || showsDeleted(this.message());
  });
  protected readonly showsAuthor = computed(
    () =>
      Boolean(this.message().createdDateTime) &&
      (this.standalone() || !this.message().vm?.bundleWithPrevious),
  );

  protected readonly isZib = computed(() => {
    const userId = this.author.userId();
    return userId !== undefined && userId === this.orgs.zibUserId();
  });
  /** Only people who are online have a dot: a row of empty rings would say nothing. */
  protected readonly isOnline = computed(
    () => this.presence.onlineStatus().get(this.author.userId() ?? '')?.isOnline || undefined,
  );
  /** What the org lets everybody see beside a name. */
  protected readonly title = computed(() => {
    const user = this.author.user();
    switch (this.orgs.orgsMap().get(this.auth.currentOrgId() ?? '')?.titlesInChatDisplay) {
      case ProfileExtraField.JobTitle:
        return user?.jobTitle;
      case ProfileExtraField.Location:
        return user?.location;
      default:
        return undefined;
    }
  });
  protected readonly time = computed(() =>
    DateUtils.formatTime(DateUtils.getTime(new Date(this.message().createdDateTime))),
  );

  constructor() {
    new MessageHoverCards(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, inject(Injector), {
      message: this.message,
      authorId: this.author.userId,
      dmUserCount: this.dmUserCount,
    });
  }

  /** Opens a mentioned channel, if the person may see it. */
  protected handleMentionClick(event: Event): void {
    const link = event.target instanceof Element && event.target.closest('a.mention-channel');
    if (!link) {
      return;
    }
    event.preventDefault();
    const channelId = link.getAttribute('href')?.replace('#channel-', '');
    if (channelId && link.classList.contains('mention-channel-resolved')) {
      void this.router.navigate(this.addresses.route(channelId));
    }
  }
}
