import { Service, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { BaseFacade } from '@client/core/facade/base-facade';

import { ChannelResolution, ChannelResolutions } from '../format/message-format.types';
import { HalvioDataState } from '../state/halvio-data-state';

interface ResolverState {
  /** Channels that the person doesn't belong to, by id. */
  readonly fetched: ReadonlyMap<string, ChannelResolution>;
}

/** What the channels are called that messages mention. */
@Service()
export class ChannelMentionResolver extends BaseFacade<ResolverState> {
  private readonly api = inject(InternalChatV1Api);
  private readonly chats = inject(HalvioDataState).channelMap;

  readonly state = this.initState({ fetched: new Map() });

  /** A chat that the client has loaded always wins. */
  readonly resolutions = computed((): ChannelResolutions => {
    const [chats, fetched] = [this.chats(), this.state.fetched()];
    return {
      get: (id) => {
        const chat = chats.get(id);
        return chat ? { status: 'resolved', name: chat.name } : fetched.get(id);
      },
    };
  });

  resolutionFor(channelId: string): ChannelResolution | undefined {
    return this.resolutions().get(channelId);
  }

  /** Asks the service once about a channel that nobody has loaded. */
  resolve(channelId: string): void {
    if (channelId && !this.resolutionFor(channelId)) {
      void this.fetch(channelId);
    }
  }

  override initData(): void {
    // Names are fetched when a message mentions them.
  }

  override handleOffline(): void {
    // What is known stays.
  }

  /** A look-up may have failed only because there was no connection. */
  override handleOnline(): void {
    for (const [id, { status }] of this.state.fetched()) {
      if (status !== 'resolved') {
        void this.fetch(id);
      }
    }
  }

  private async fetch(channelId: string): Promise<void> {
    const belongs = this.generation.ofRead();
    this.set(channelId, { status: 'loading' });
    const channel = await this.api.getPublicChannel(channelId).catch(() => undefined);
    if (belongs()) {
      this.set(channelId, channel ? { status: 'resolved', name: channel.name } : { status: 'unresolvable' });
    }
  }

  private set(channelId: string, resolution: ChannelResolution): void {
    patchState(this.state, ({ fetched }) => ({ fetched: new Map(fetched).set(channelId, resolution) }));
  }
}
