/*
 * Lists the pinned messages of the view's current channel as cards, from which people can jump to
 * a message or unpin it. One effect asks the store for the pins when the channel's id changes,
 * another keeps the measured width of the list in a signal. The cards are derived from the pins,
 * that width, the known chats and the ids already seen. Cards further down count as not drawn
 * until `draw` is called with their message.
 */
import { Component, ElementRef, computed, effect, inject, signal, untracked, viewChild } from '@angular/core';

import { withMarked } from '@client/core/utils/marked-ids';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';
import { IconComponent, Pin_Outline, Thread, Unpin_Fill } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { NextPageComponent } from '@client/ui-kit/loader/next-page.component';
import { InViewportDirective } from '@client/ui-kit/scroll/in-viewport.directive';
import { ScrollIsNearEdgeDirective } from '@client/ui-kit/scroll/scroll-is-near-edge.directive';
import { ChatMessage } from '@common/protocol/chat-records';

import { MessageSkeletonComponent } from '../conversation/list/message-skeleton.component';
import { MessageContentComponent } from '../conversation/message/content/message-content.component';
import { PanelHeaderComponent } from '../conversation/panels/panel-header.component';
import { ChannelContext } from '../screen-state/conversation/channel-context';
import { MessageJumps } from '../screen-state/conversation/message-jumps';
import { ViewState } from '../screen-state/conversation/view-state';
import { HalvioDataState } from '../screen-state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';
import { isForCard } from './is-for-card';
import { PinHeights } from './pin-heights';

/** The number of cards that are drawn at once. The others follow when they come into view. */
const EAGER_MESSAGE_COUNT = 20;

/** The side panel with what is pinned in a conversation and its threads. */
@Component({
  selector: 'halvio-pinned-messages',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    IconComponent,
    InViewportDirective,
    LoadStateComponent,
    NextPageComponent,
    MessageContentComponent,
    MessageSkeletonComponent,
    PanelHeaderComponent,
    ScrollIsNearEdgeDirective,
  ],
  templateUrl: './pinned-messages.component.html',
  styleUrl: './pinned-messages.component.scss',
  hostDirectives: [KeepFocusDirective],
})
export class PinnedMessagesComponent {
  protected readonly view = inject(ViewState);
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly context = inject(ChannelContext);
  private readonly jumps = inject(MessageJumps);
  protected readonly icons = { Pin_Outline, Thread, Unpin_Fill };

  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  /**
   * Zero until the observer in the constructor has measured the list.
   */
  private readonly width = signal(0);
  private readonly heights = new PinHeights();
  /**
   * Only the id, so that other changes of the channel's record don't start the load again.
   */
  private readonly channelId = computed(() => this.view.currentChannel()?.id);
  private readonly seenIds = signal<ReadonlySet<string>>(new Set());

  protected readonly cards = computed(() => {
    const [pins, width, chats, seenIds] = [
      this.view.currentChannelPinnedMessages(),
      this.width(),
      this.chats.channelMap(),
      this.seenIds(),
    ];
    // Heights depend on how the text wraps, so there are no cards before the first measurement.
    if (width === 0) {
      return [];
    }
    const heightOf = this.heights.of(pins, this.view.channelId(), width);
    return pins.map((message, index) => {
      const chat = chats.get(message.chatId);
      // A pin can come from a thread, whose chat has a parent. If the chat isn't in the map, the
      // card gets neither a thread name nor the 24 pixels for it.
      const thread = chat?.parentChannelId ? chat : undefined;
      return {
        message,
        threadName: thread?.name,
        height: heightOf(message, thread !== undefined),
        isDrawn: index < EAGER_MESSAGE_COUNT || seenIds.has(message.id),
      };
    });
  });
  /**
   * Independent of the width, so it is already true while `cards` is still empty for want of a
   * measurement.
   */
  protected readonly hasPins = computed(() => this.view.currentChannelPinnedMessages().length > 0);

  constructor() {
    effect(() => {
      const channelId = this.channelId();
      if (channelId) {
        // Signals that the store reads while it starts the load must not become dependencies of
        // this effect, or their changes would load the pins again.
        untracked(() => void this.store.loadPinnedMessagesForChannel(channelId));
      }
    });
    // The required query throws if it is read before the view exists, hence an effect and not the
    // constructor's body. The observer reports once right after `observe`, which sets the first
    // width.
    effect((onCleanup) => {
      const list = this.list().nativeElement;
      const observer = new ResizeObserver(([entry]) => this.width.set(entry?.contentRect.width ?? 0));
      observer.observe(list);
      onCleanup(() => observer.disconnect());
    });
  }

  /**
   * With 20 eager cards, indexes 0 to 19 are drawn at once; the card at index 20 waits for this
   * call.
   */
  protected draw({ id }: ChatMessage): void {
    this.seenIds.update((ids) => withMarked(ids, [id], true));
  }

  /**
   * Does nothing while a load is running, since the page count hasn't grown yet and the same page
   * would be requested twice. After 2 retrieved pages it asks for page 3.
   */
  protected loadNextPage(): void {
    const channelId = this.channelId();
    if (channelId && !this.view.loadingPinnedMessages()) {
      void this.store.loadPinnedMessagesForChannel(channelId, this.view.pinnedMessagesPagesRetrieved() + 1);
    }
  }

  protected goToMessage(event: Event, message: ChatMessage): void {
    if (isForCard(event)) {
      this.jump(message);
    }
  }

  /**
   * Uses the message's own chat, which for a pin from a thread is the thread and not the current
   * channel.
   */
  protected jump({ chatId, id }: ChatMessage): void {
    void this.jumps.jump(this.context, { chatId, messageId: id });
  }

  protected unpin({ chatId, id }: ChatMessage): void {
    // A toast tells of a failure.
    this.store.unpinMessage(chatId, id).catch(() => undefined);
  }
}
