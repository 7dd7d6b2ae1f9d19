/*
 * Shows one channel, named in the address, either as plain rows of messages or as the whole
 * conversation component. The page looks the name up among the loaded channels, passes the id
 * found to the channel context it provides, and asks for that channel's messages. The rows then
 * come from the view state, not from the page itself. As the channel list may arrive after the
 * page is built, an effect follows the id and repeats these steps when it changes.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';

import { InMemoryChannelContext } from '@client/chat/screen-state/conversation/in-memory-channel-context';
import { provideChannelContext } from '@client/chat/screen-state/conversation/provide-channel-context';
import { ViewState } from '@client/chat/screen-state/conversation/view-state';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { DateUtils } from '@client/core/dates/date-utils';
import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { MessageComponent } from '@client/chat/conversation/message/message.component';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';

/** All that is loaded of one chat, row by row. */
@Component({
  selector: 'gallery-conversation',
  imports: [MessageComponent],
  template: `
    @for (message of view.currentChannelMessages(); track message.id) {
      @if (message.vm?.isNewDate) {
        <h2>{{ dayOf(message.createdDateTime) }}</h2>
      }
      <halvio-message
        [attr.message-id]="message.id"
        [message]="message"
        [editing]="editingId() === message.id"
        (setEditState)="editingId.set($event)"
        (dismissEphemeral)="view.dismissEphemeralMessage(message)"
        (reply)="answered.set($event.messageId)"
      />
    }
    <output>{{ answered() && 'Answering ' + answered() }}</output>
  `,
  styles: `
    :host {
      display: block;
      margin: 8px auto;
      padding: 12px 0;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-175);
      background: var(--color-surface-flat);
    }
    h2 {
      padding: 8px 20px;
      font: var(--type-label);
      text-align: center;
    }
  `,
  providers: provideChannelContext(),
})
class ConversationSample {
  protected readonly view = inject(ViewState);
  /**
   * Holds a single id, so at most one message is in editing at a time; undefined ends the editing.
   */
  protected readonly editingId = signal<string | undefined>(undefined);
  protected readonly answered = signal('');

  protected dayOf(time: string): string {
    return DateUtils.formatMessageDividerDate(new Date(time));
  }
}

/**
 * The messages of a channel as the signed-in person sees them: `?channel=design`. With `&pane` the whole conversation,
 * as it stands inside other screens.
 */
@Component({
  selector: 'gallery-messages',
  imports: [ChannelComponent, ConversationSample, EmojiPanelHostComponent],
  template: `
    <h1 class="visually-hidden">Messages</h1>
    @if (channel()) {
      @if (isPane) {
        <halvio-channel />
      } @else {
        <gallery-conversation />
      }
    }
    <vyn-emoji-panel-host />
  `,
  styles: `
    :host {
      display: block;
      padding: 0 16px;
    }
    halvio-channel {
      max-width: 480px;
      height: 90vh;
      overflow: hidden;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-175);
      background: var(--color-surface-flat);
    }
  `,
  providers: [InMemoryChannelContext],
  host: { role: 'main' },
})
export class MessagesPage extends BasePageComponent {
  private readonly chats = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly context = inject(InMemoryChannelContext);
  /**
   * Read once when the page is built, so a later change of the query in the same page instance
   * isn't followed.
   */
  private readonly query = new URLSearchParams(location.search);
  /**
   * The fallback applies only when the parameter is absent. An empty "?channel=" gives an empty
   * name, not the fallback.
   */
  private readonly name = this.query.get('channel') ?? 'autumn-release';
  /**
   * Only the presence of the parameter counts, so "&pane" needs no value and "&pane=false" turns
   * it on too.
   */
  protected readonly isPane = this.query.has('pane');

  /**
   * Undefined until the loaded list has a channel of this name, and the template shows neither
   * form of the conversation until then.
   */
  protected readonly channel = computed(() => this.chats.channels().find(({ name }) => name === this.name));
  /**
   * Narrows the channel to its id, so that a fresh channel object with the same id doesn't run the
   * effect below again.
   */
  private readonly channelId = computed(() => this.channel()?.id);

  constructor() {
    super();
    effect(() => {
      // This read is what the effect depends on. While the channel is unknown the context is given
      // undefined, and the id follows once the list has it.
      this.context.setChannel(this.channelId());
      // Signals read while loading must not become dependencies of the effect, or a change to the
      // loaded state could start the load again.
      untracked(() => this.loadMessages());
    });
  }

  /**
   * Asks for the channel list without waiting for it. If the channel isn't known yet, the load
   * that follows does nothing, and the effect catches up when the id appears.
   */
  protected override initializePageData(): void {
    void this.store.initializeLeftNavData();
    this.loadMessages();
  }

  private loadMessages(): void {
    const id = this.channelId();
    if (id) {
      void this.chats.initializeChannelState(id);
    }
  }
}
