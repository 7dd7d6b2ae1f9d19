import { CdkContextMenuTrigger } from '@angular/cdk/menu';
import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  output,
  runInInjectionContext,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { UsersFacade } from '@client/orgs/users/users.facade';
import { LinkImageService } from '@client/ui-kit/context-menu/link-image.service';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import { Close_Medium, IconComponent, Pin_Fill } from '@client/ui-kit/icons';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';

import { ViewState } from '../../screen-state/conversation/view-state';
import { ReplyContext } from '../../screen-state/drafts/reply-context';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { SplitChannelFacade } from '../../screen-state/split-channel.facade';
import { HalvioFacade } from '../../store/halvio-facade';
import { ShownMessage } from '../../store/shown-records';
import { MessagePlace } from './actions/message-abilities';
import { MessageActions, MessageRow } from './actions/message-actions';
import { MessageMenuComponent } from './actions/message-menu.component';
import { MessageToolbarComponent } from './actions/message-toolbar.component';
import { MessageContentComponent } from './content/message-content.component';
import { MessageParts } from './content/message-parts';
import { MessageReactionsComponent } from './reactions/message-reactions.component';
import { RepliedMessageComponent } from './reply/replied-message.component';
import { ThreadCardComponent } from './thread/thread-card.component';

/** The pointer has to rest on a message before its tool bar comes. */
const TOOLBAR_DELAY_MS = 300;
const FLASH_MS = 1500;
/** What does something of its own when it is tapped. A tap anywhere else in a message shows its tool bar. */
const CONTROLS =
  'a, button, input, textarea, audio, video, [role="button"], .mention, halvio-replied-message';
/** With less room than this at the right of the message, only the window's tray lies there. In pixels. */
const WINDOW_EDGE = 96;

/**
 * One message in a conversation, with what belongs to it. Hundreds are on a page, so that everything that isn't
 * seen at once is made on first use: tool bar, menu, cards and what they do.
 */
@Component({
  selector: 'halvio-message',
  imports: [
    CdkContextMenuTrigger,
    FadeComponent,
    IconComponent,
    MatTooltip,
    MenuFocusDirective,
    MessageContentComponent,
    MessageMenuComponent,
    MessageReactionsComponent,
    MessageToolbarComponent,
    RepliedMessageComponent,
    ThreadCardComponent,
  ],
  templateUrl: './message.component.html',
  styleUrl: './message.component.scss',
  host: {
    '[class.bundled]': 'message().vm?.bundleWithPrevious',
    '[class.standalone]': 'standalone()',
    '[class.flashable]': 'isFlashable() || isPinned()',
    '[class.flash]': 'shouldFlash() || isPinned()',
    '[class.jumped-to]': 'shouldFlash() && isPinned()',
    '[class.has-active-call]': 'isActive()',
    '[class.ephemeral-message]': 'message().vm?.isEphemeral',
    '[class.ephemeral-error]': 'message().vm?.ephemeralVariant === "error"',
  },
})
export class MessageComponent implements MessageRow {
  readonly message = input.required<ShownMessage>();
  readonly editing = input(false, { transform: booleanAttribute });
  /** Within a thread view, or on top of one. */
  readonly isThreadMessage = input(false, { transform: booleanAttribute });
  readonly isCreatingThread = input(false, { transform: booleanAttribute });
  /** The channel of the thread that is shown. */
  readonly parentChannelId = input<string>();
  readonly canDelete = input(true, { transform: booleanAttribute });
  readonly sidepanelOpen = input(false, { transform: booleanAttribute });
  /** Outside of a live conversation: the message alone. */
  readonly standalone = input(false, { transform: booleanAttribute });
  readonly dmUserCount = input<number>();
  readonly searchHighlights = input<readonly string[]>();
  /** Whether this is the message on top of a thread view. */
  readonly isParentChannelMessage = input(false, { transform: booleanAttribute });
  readonly disableFlash = input(false, { transform: booleanAttribute });
  /** The keyboard is on this message. */
  readonly focused = input(false, { transform: booleanAttribute });

  readonly reply = output<ReplyContext>();
  /** The message to edit, or nothing to stop editing. */
  readonly setEditState = output<string | undefined>();
  /** Emitted before the chat's read mark moves, so that the list doesn't take its messages for read again. */
  readonly markAsUnread = output();
  readonly contextMenuOpenChange = output<boolean>();
  readonly dismissEphemeral = output();

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly users = inject(UsersFacade);
  private readonly parts = inject(MessageParts);
  private readonly emojiPanel = inject(VynEmojiService);
  private readonly split = inject(SplitChannelFacade);
  protected readonly view = inject(ViewState);
  protected readonly icons = { Close_Medium, Pin_Fill };

  private readonly menuTrigger = viewChild(CdkContextMenuTrigger);
  private madeActions: MessageActions | undefined;

  readonly place = computed((): MessagePlace => ({
    isThreadMessage: this.isThreadMessage(),
    isParentChannelMessage: this.isParentChannelMessage(),
    canDelete: this.canDelete(),
    standalone: this.standalone(),
  }));
  readonly chatId = computed(() => {
    const [{ chatId, childThreadId }, parentId] = [this.message(), this.parentChannelId()];
    return parentId && (this.isCreatingThread() || childThreadId) ? parentId : chatId;
  });

  /** Whether the message tells of something that is still going on, such as a call. */
  protected readonly isActive = computed(
    () => !this.standalone() && Boolean(this.parts.headingOf(this.message())?.isActive),
  );
  protected readonly isPinned = computed(() => !this.standalone() && Boolean(this.message().pinnedByUserId));
  protected readonly pinnedBy = computed(() => {
    const name = this.users.usersMap().get(this.message().pinnedByUserId ?? '')?.displayName;
    return name ? ` by ${name}` : '';
  });
  private readonly replyToId = computed(() =>
    this.standalone() ? undefined : (this.message().replyToMessageId ?? undefined),
  );
  protected readonly replyTarget = computed(() => {
    const id = this.replyToId();
    return id && this.chats.referencedMessageMap().get(id);
  });
  protected readonly thread = computed(() => {
    const { childThreadId } = this.message();
    return childThreadId && !this.standalone() && !this.isThreadMessage()
      ? this.view.currentChannelThreadSummaryMap().get(childThreadId)
      : undefined;
  });

  private readonly isPointedAt = signal(false);
  protected readonly wasPointedAt = signal(false);
  /**
   * The tool bar has opened the emoji panel at the window's edge, and stays to show which message it is for.
   */
  private readonly hasRemotePanel = signal(false);
  protected readonly showsToolbar = computed(
    () =>
      (this.isPointedAt() ||
        (this.hasRemotePanel() && this.emojiPanel.currentMessageId() === this.message().id)) &&
      !this.editing() &&
      !this.standalone() &&
      Boolean(this.message().userId),
  );
  protected readonly contextMenuOpen = signal(false);

  protected readonly isFlashable = signal(false);
  protected readonly shouldFlash = signal(false);

  constructor() {
    // Created here because it notes the link or image under each right click, from the first one on.
    inject(LinkImageService);
    this.followPointer();

    const flashDelay = computed(() => (this.disableFlash() ? undefined : flashDelayOf(this.message())));
    effect(() => {
      const delay = flashDelay();
      if (delay !== undefined) {
        this.flash(delay);
      }
    });
    // Loads the answered message, also again after the store has dropped it with a lost connection.
    const missingTargetId = computed(() => (this.replyTarget() ? undefined : this.replyToId()));
    effect(() => {
      const id = missingTargetId();
      if (id) {
        const { chatId } = untracked(this.message);
        setTimeout(() => void this.chats.loadReferenceMessage(id, chatId));
      }
    });
  }

  /** Made with the first tool bar or menu. */
  get actions(): MessageActions {
    this.madeActions ??= untracked(() =>
      runInInjectionContext(this.injector, () => new MessageActions(this)),
    );
    return this.madeActions;
  }

  closeContextMenu(): void {
    this.menuTrigger()?.close();
  }

  startReply(): void {
    const { chatId: channelId, id: messageId, userId } = this.message();
    this.reply.emit({ channelId, messageId, userId });
  }

  startEditing(): void {
    this.setEditState.emit(this.message().id);
  }

  announceUnread(): void {
    this.markAsUnread.emit();
  }

  protected onMenu(isOpen: boolean): void {
    this.contextMenuOpen.set(isOpen);
    this.contextMenuOpenChange.emit(isOpen);
  }

  /** Opens the emoji panel at the window's edge, or beside the tool bar if something else stands there. */
  protected pickFromToolbar(event: MouseEvent): void {
    const hasNeighbour =
      this.sidepanelOpen() ||
      this.split.isVisible() ||
      innerWidth - this.element.getBoundingClientRect().right > WINDOW_EDGE;
    this.hasRemotePanel.set(!hasNeighbour);
    this.actions.pickReaction(event, hasNeighbour);
  }

  protected pickBesideChips(event: MouseEvent): void {
    this.hasRemotePanel.set(false);
    this.actions.pickReaction(event, true);
  }

  /**
   * Plain listeners instead of host listeners, which would check every row that the pointer crosses for
   * changes.
   */
  private followPointer(): void {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isTouch = false;
    const show = () => {
      this.isPointedAt.set(true);
      this.wasPointedAt.set(true);
    };
    this.element.addEventListener('pointerenter', ({ pointerType }) => {
      isTouch = pointerType === 'touch';
      if (!isTouch) {
        timer = setTimeout(show, TOOLBAR_DELAY_MS);
      }
    });
    this.element.addEventListener('pointerleave', () => {
      // A finger leaves as soon as it is lifted.
      if (!isTouch) {
        clearTimeout(timer);
        this.isPointedAt.set(false);
      }
    });
    this.element.addEventListener('click', ({ target }) => {
      if (isTouch && !this.isPointedAt() && !(target as Element).closest(CONTROLS)) {
        show();
        this.hideAtTapElsewhere();
      }
    });
  }

  private hideAtTapElsewhere(): void {
    const { ownerDocument } = this.element;
    const stop = new AbortController();
    ownerDocument.addEventListener(
      'click',
      ({ target }) => {
        if (!this.element.contains(target as Node)) {
          this.isPointedAt.set(false);
          stop.abort();
        }
      },
      { capture: true, signal: stop.signal },
    );
    this.injector.get(DestroyRef).onDestroy(() => stop.abort());
  }

  private flash(delay: number): void {
    const { chatId, id } = untracked(this.message);
    setTimeout(() => {
      this.isFlashable.set(true);
      this.shouldFlash.set(true);
      setTimeout(() => {
        this.shouldFlash.set(false);
        this.store.clearFlash(chatId, id);
        setTimeout(() => this.isFlashable.set(false));
      }, FLASH_MS);
    }, delay);
  }
}

/**
 * How long the target of a jump waits before it flashes: a page that was loaded for it has to settle first.
 */
function flashDelayOf({ vm }: ShownMessage): number | undefined {
  return vm?.isQuickScrollTarget ? 200 : vm?.isScrollTarget ? 2500 : undefined;
}
