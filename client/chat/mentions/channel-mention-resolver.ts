import { Service, computed, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { ChatsApi } from '@client/core/api/chat/chats-api';
import { BaseFacade } from '@client/core/facade/base-facade';

import { ChannelResolution, ChannelResolutions } from '../format/message-format.types';
import { HalvioFacade } from '../store/halvio-facade';

interface ResolverState {
  /** Channels that the client hasn't loaded as chats, by id. */
  readonly fetched: ReadonlyMap<string, ChannelResolution>;
}

/** Knows the names of the channels that messages mention. */
@Service()
export class ChannelMentionResolver extends BaseFacade<ResolverState> {
  private readonly api = inject(ChatsApi);
  private readonly chats = inject(HalvioFacade).channelMap;

  readonly state = this.initState({ fetched: new Map() });

  private readonly names = this.loader({
    read: ([channelId = '']: readonly string[]) => this.api.getPublicChannel(channelId),
    write: (channel, [channelId = '']) => {
      const resolution: ChannelResolution = channel
        ? { status: 'resolved', name: channel.name }
        : { status: 'unresolvable' };
      patchState(this.state, ({ fetched }) => ({ fetched: new Map(fetched).set(channelId, resolution) }));
    },
    // A channel that couldn't be resolved is asked for again, since it may be public by now.
    isShown: (channelId) => this.state.fetched().get(channelId)?.status !== 'resolved',
    mostKeys: 1,
  });

  /** The names of all known channels. A chat that the client has loaded wins over a fetched name. */
  readonly resolutions = computed((): ChannelResolutions => {
    const [chats, fetched] = [this.chats(), this.state.fetched()];
    return {
      get: (id) => {
        const chat = chats.get(id);
        return chat ? { status: 'resolved', name: chat.name } : (fetched.get(id) ?? this.progressOf(id));
      },
    };
  });

  resolutionFor(channelId: string): ChannelResolution | undefined {
    return this.resolutions().get(channelId);
  }

  /** Asks the service once about a channel that nobody has loaded. */
  resolve(channelId: string): void {
    if (channelId && !this.resolutionFor(channelId)) {
      void this.names.load(channelId);
    }
  }

  private progressOf(channelId: string): ChannelResolution | undefined {
    const status = this.names.status(channelId);
    return status === 'not asked' ? undefined : { status: status === 'loading' ? 'loading' : 'unresolvable' };
  }
}
