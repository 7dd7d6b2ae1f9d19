import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { BaseFacade } from '@client/core/facade/base-facade';
import { CollectionState } from '@client/core/facade/collection-state';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { RepresentedUserGroup } from '@client/core/records/group-access-records';
import { debounceByKey } from '@client/core/utils/stream-operators';

/** The groups that have members in one channel. */
export interface ChannelMentionGroups {
  /** The channel's. */
  readonly id: string;
  readonly groups: readonly RepresentedUserGroup[];
}

interface ChannelMentionGroupsState {
  readonly channels: CollectionState<ChannelMentionGroups>;
}

/** The socket messages that change them. */
interface GroupChange {
  readonly type: string;
  readonly groupId?: string;
  readonly channelId?: string;
}

const GROUP_CHANGES = ['UserGroupMembershipChanged', 'UserGroupDeleted'];
/** Changes of members come in bursts. */
const PAUSE_MS = 1000;

/** Which user groups can be mentioned in which channel; kept up to date for channels that somebody looks at. */
@Service()
export class ChannelMentionGroupsFacade extends BaseFacade<ChannelMentionGroupsState> {
  private readonly api = inject(InternalChatV1Api);

  readonly state = this.initState({ channels: EntityStateHelper.createInitialState<ChannelMentionGroups>() });
  readonly channelGroupsMap = this.state.channels.entityMap;

  private readonly fresh = new Set<string>();
  private readonly running = new Map<string, Promise<void>>();
  /** To be loaded again once the load under way has ended. */
  private readonly queued = new Set<string>();
  private readonly viewCounts = new Map<string, number>();
  /** Grows with each change: a load that began before one may bring what was true then. */
  private epoch = 0;

  constructor() {
    super();
    const messages = this.serviceBus.on('MessageReceived').pipe(takeUntilDestroyed());
    messages
      .pipe(
        filter(({ type }) => GROUP_CHANGES.includes(type)),
        debounceByKey(PAUSE_MS, (message) => `${message.type} ${(message as GroupChange).groupId}`),
      )
      .subscribe(() => this.distrustAll());
    messages
      .pipe(filter(({ type }) => type === 'HalvioChannelUserGroupsChanged'))
      .subscribe((message) => this.distrust((message as GroupChange).channelId ?? ''));
  }

  /** For as long as a view shows the channel; call what it returns when that ends. */
  registerActiveChannel(channelId: string): () => void {
    this.viewCounts.set(channelId, (this.viewCounts.get(channelId) ?? 0) + 1);
    let isActive = true;
    return () => {
      const count = this.viewCounts.get(channelId) ?? 0;
      if (isActive && count > 1) {
        this.viewCounts.set(channelId, count - 1);
      } else if (isActive) {
        this.viewCounts.delete(channelId);
      }
      isActive = false;
    };
  }

  /** Nothing to wait for when the channel's groups are there already. */
  ensureLoaded(channelId: string): Promise<void> | undefined {
    return this.fresh.has(channelId) ? undefined : (this.running.get(channelId) ?? this.load(channelId));
  }

  override initData(): void {
    // Groups are loaded where somebody wants to mention them.
  }

  override handleOffline(): void {
    // What is known stays.
  }

  override handleOnline(): void {
    this.forget();
    this.reloadShown();
  }

  override reset(): void {
    this.forget();
    super.reset();
  }

  private forget(): void {
    this.epoch++;
    this.fresh.clear();
    this.queued.clear();
    EntityStateHelper.clearEntities(this.state, 'channels');
  }

  private distrustAll(): void {
    this.epoch++;
    this.fresh.clear();
    const unseen = [...this.channelGroupsMap().keys()].filter((id) => !this.viewCounts.has(id));
    EntityStateHelper.deleteEntitiesSync(unseen, this.state, 'channels');
    this.reloadShown();
  }

  private distrust(channelId: string): void {
    this.epoch++;
    this.fresh.delete(channelId);
    if (this.viewCounts.has(channelId)) {
      this.reload(channelId);
    } else {
      EntityStateHelper.deleteEntitySync(channelId, this.state, 'channels');
    }
  }

  private reloadShown(): void {
    for (const channelId of this.viewCounts.keys()) {
      this.reload(channelId);
    }
  }

  private reload(channelId: string): void {
    if (this.running.has(channelId)) {
      this.queued.add(channelId);
    } else {
      void this.load(channelId);
    }
  }

  private load(channelId: string): Promise<void> {
    const epoch = this.epoch;
    const request = this.api
      .getRepresentedUserGroups(channelId)
      .then((groups) => ({ id: channelId, groups }));
    const running = EntityStateHelper.loadEntity<'channels', ChannelMentionGroups>(
      request,
      this.state,
      'channels',
      { errorMessage: 'Failed to load mentionable groups' },
    )
      // The toast tells it; the next change or return online tries again.
      .catch(() => undefined)
      .then(() => {
        if (epoch === this.epoch) {
          this.fresh.add(channelId);
        }
        this.running.delete(channelId);
        if (this.queued.delete(channelId)) {
          void this.load(channelId);
        }
      });
    this.running.set(channelId, running);
    return running;
  }
}
