import { inject, signal } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { StillBelongs } from '@client/core/facade/generation';
import { Retries } from '@client/core/facade/retries';
import { SharedLoad } from '@client/core/facade/shared-load';
import { Feedback } from '@client/core/feedback/feedback';
import { LoggerService } from '@client/core/logging/logger.service';
import { ChatSection, InternalChat, Space } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { withUntoldFields } from '../chats/chat-list';
import { withListedMutes } from '../chats/muted-chats';
import { UnreadCounts } from '../reading/unread-counts';
import { withReloadedList } from './list-reload';

/** Loads what the left bar shows: spaces, sections, chats, what is muted and what is unread. */
export class LeftNavigation {
  private readonly api = inject(InternalChatV1Api);
  private readonly auth = inject(AuthFacade);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);

  private readonly isInitializing = signal(true);
  /** Until the chats are there for the first time. */
  readonly initializing = this.isInitializing.asReadonly();

  private readonly shared = new SharedLoad((isNewest) => this.load(isNewest));
  private readonly retries = new Retries();
  private listedSpaceIds: ReadonlySet<string> = new Set();
  private listedChatIds: ReadonlySet<string> = new Set();

  constructor(
    private readonly store: ChatStore,
    private readonly unreads: UnreadCounts,
    private readonly tryAgain: () => Promise<unknown>,
  ) {}

  get hasStarted(): boolean {
    return this.shared.isRunning || this.store.state.hasLoadedChannels();
  }

  /** Never rejects. Whoever asks while it loads shares the load; after a failed one the next call loads again. */
  readonly initializeLeftNavData = (): Promise<void> =>
    this.store.state.hasLoadedLeftNavData() ? Promise.resolve() : this.shared.start();

  /** Spaces, chats and counts may have changed since they were asked for. */
  forgetLoad(): void {
    this.shared.forget();
    this.retries.end();
    this.setLoading(false);
  }

  forgetLists(): void {
    this.listedSpaceIds = new Set();
    this.listedChatIds = new Set();
  }

  private async load(isNewest: StillBelongs): Promise<void> {
    this.logger.debug('[HalvioFacade] Loading left nav data');
    // Taken first: what comes while the requests run is newer than their answers.
    const before = this.store.state();
    this.setLoading(true);
    const additions = Promise.allSettled([
      this.told(this.api.getMutedChannelIds(), 'There was an error getting channel notification status.'),
      this.told(this.api.getReadInformations(), 'There was an error getting unread counts.'),
    ]);
    try {
      const [spaces, sections, chats] = await Promise.all([
        this.api.spaces.get(),
        this.told(this.api.sections.get(), 'There was an error loading the sections.'),
        this.api.getMyChannels(),
      ]);
      const [muted, reads] = await additions;
      if (!isNewest()) {
        return;
      }
      this.applySpaces(spaces, before.spaces);
      this.applySections(sections, before.sections);
      this.applyChats(chats, before.channels);
      if (muted.status === 'fulfilled') {
        this.store.changeMutes((held) => withListedMutes(held, before.mutedChatIds, muted.value));
      }
      if (reads.status === 'fulfilled') {
        this.unreads.replaceAll(reads.value, before.unreads);
      }
      this.isInitializing.set(false);
      const failure = [muted, reads].find((result) => result.status === 'rejected');
      patchState(this.store.state, { hasLoadedChannels: true, hasLoadedLeftNavData: !failure });
      if (failure) {
        this.logger.error('[HalvioFacade] Failed to load muted channels or unreads');
        this.retries.after(failure.reason, this.tryAgain);
      } else {
        this.retries.end();
      }
    } catch (error) {
      this.logger.error('[HalvioFacade] Failed to load left nav data', error);
      if (isNewest()) {
        this.retries.after(error, this.tryAgain);
      }
    } finally {
      if (isNewest()) {
        this.setLoading(false);
      }
    }
  }

  private setLoading(isLoading: boolean): void {
    patchState(this.store.state, ({ spaces, sections, channels }) => ({
      spaces: { ...spaces, isLoading },
      sections: { ...sections, isLoading },
      channels: { ...channels, isLoading },
    }));
  }

  private applySpaces(list: readonly Space[], before: StateOf<'spaces'>): void {
    const reload = { before, listedIds: this.listedSpaceIds, userId: this.auth.currentUserId() };
    const held = this.store.state.spaces();
    const spaces = withReloadedList(held, list, reload);
    // Whoever shows something of a space leaves it while its chats are still there.
    held.entities
      .filter(({ id }) => !spaces.entityMap.has(id))
      .forEach(({ id }) => this.store.raise('RemovedFromSpace', { spaceId: id }));
    patchState(this.store.state, { spaces });
    this.listedSpaceIds = new Set(list.map(({ id }) => id));
  }

  /** The service lists all of them, so only those that have just been made may be missing. */
  private applySections(list: readonly ChatSection[], before: StateOf<'sections'>): void {
    const reload = { before, listedIds: new Set(before.entityMap.keys()), userId: undefined };
    patchState(this.store.state, ({ sections }) => ({ sections: withReloadedList(sections, list, reload) }));
  }

  private applyChats(list: readonly InternalChat[], before: StateOf<'channels'>): void {
    const reload = { before, listedIds: this.listedChatIds, userId: this.auth.currentUserId() };
    const held = this.store.state.channels().entityMap;
    this.store.updateChats((chats) => {
      const received = list.map((chat) => withUntoldFields(chat, chats.entityMap.get(chat.id)));
      return withReloadedList(chats, received, reload);
    });
    this.store.forgetContents([...held.keys()].filter((id) => !this.store.chat(id)));
    this.listedChatIds = new Set(list.map(({ id }) => id));
  }

  private async told<T>(request: Promise<T>, errorMessage: string): Promise<T> {
    const belongs = this.store.generation.ofRead();
    try {
      return await request;
    } catch (error) {
      if (belongs() && this.retries.isFirst()) {
        this.feedback.showError(errorMessage, error);
      }
      throw error;
    }
  }
}

type StateOf<Key extends keyof ReturnType<ChatStore['state']>> = ReturnType<ChatStore['state']>[Key];
