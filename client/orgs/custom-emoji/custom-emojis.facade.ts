import { DOCUMENT, Service, computed, effect, inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { StillBelongs } from '@client/core/facade/generation';
import { Retries } from '@client/core/facade/retries';
import { SharedLoad } from '@client/core/facade/shared-load';
import { ResponseHeaderUtils } from '@client/core/http/response-header-utils';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { CustomEmojiRecord, EmojiSocketMessage, NewCustomEmoji } from '@client/core/records/emoji-records';
import { CustomEmoji, CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';

import { CurrentUserGroupsFacade } from '../groups/current-user-groups.facade';
import { OrgsFacade } from '../org/orgs.facade';
import { writeCustomEmojiStyles } from './custom-emoji-styles';
import { CustomEmojisApi } from './custom-emojis-api';
import {
  CustomEmojisState,
  EmojisChange,
  emojiAdded,
  emojiRemoved,
  emojiReplaced,
  emojisOfPacks,
  initialCustomEmojisState,
  withImage,
} from './custom-emojis-state';
import { mayManageEmojis } from './emoji-keepers';
import { EmojiPacks } from './emoji-packs';
import { EmojiRequestsReport } from './emoji-requests-report';

const PAGE_SIZE = 30;

/** The org's own emoji, which every view that shows emoji reads, and the packs that it can switch on. */
@Service()
export class CustomEmojisFacade extends BaseFacade<CustomEmojisState> {
  private readonly api = inject(CustomEmojisApi);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly groups = inject(CurrentUserGroupsFacade);
  private readonly logger = inject(LoggerService);

  readonly state = this.initState(initialCustomEmojisState);

  readonly customEmojis = this.state.customEmojis;
  readonly emojiPacksCatalog = this.state.emojiPacksCatalog;
  readonly orgEmojiPacks = this.state.orgEmojiPacks;
  readonly loaded = this.state.loaded;
  readonly loadingCustomEmojis = this.state.loadingCustomEmojis;
  readonly loadingPacksCatalog = this.state.loadingPacksCatalog;
  readonly loadingPackEmojiImages = this.state.loadingPackEmojiImages;

  /** What drawing and finding them takes. */
  readonly packEmojis = computed<readonly CustomEmoji[]>(() =>
    this.customEmojis().map(({ name, keywords, imageUrl }) => ({ name, keywords, imageUrl })),
  );
  /** The picker's own category. */
  readonly emojiMartCustom = this.packEmojis;
  readonly customEmojiMap = computed<CustomEmojiMap>(
    () => new Map(this.packEmojis().map((emoji) => [emoji.name, emoji])),
  );
  readonly enabledPackIds = computed(
    (): ReadonlySet<string> => new Set(this.orgEmojiPacks().map(({ packId }) => packId)),
  );
  readonly emojiPackEmojisMap = computed(() =>
    emojisOfPacks({
      customEmojis: this.customEmojis(),
      emojiPackDefinitions: this.state.emojiPackDefinitions(),
      packEmojiImages: this.state.packEmojiImages(),
    }),
  );
  readonly canManageEmojis = computed(() =>
    mayManageEmojis(this.orgs.emojiUploadSettings(), {
      userId: this.auth.currentUserId(),
      groupIds: this.groups.groupIds(),
      isOwnerOrAdmin: this.auth.currentUserIsOwnerOrAdmin(),
    }),
  );

  private readonly report = new EmojiRequestsReport();
  private readonly retries = new Retries();
  private readonly emojis = new SharedLoad(() => this.readEmojis());
  private readonly definitions = new SharedLoad(() => this.readDefinitions());
  private readonly packs = new EmojiPacks(this.state, this.generation, () => this.reload());

  constructor() {
    super();
    this.on('MessageReceived', (message) => void this.handleSocketEvent(message as EmojiSocketMessage));
    effect(() => {
      if (this.auth.currentOrgId()) {
        untracked(() => this.initData());
      }
    });
    const document = inject(DOCUMENT);
    const location = inject(LocationConfigService);
    effect(() => writeCustomEmojiStyles(document, this.packEmojis(), location.baseApiUrl));
  }

  override initData(): void {
    this.logger.debug('[CustomEmojisFacade] Initializing custom emojis data');
    void this.loadCustomEmojis();
    void this.loadPackDefinitions();
  }

  override handleOffline(): void {
    this.logger.debug('[CustomEmojisFacade] Handling offline state');
  }

  /** What is shown stays until its fresh copy arrives. */
  override handleOnline(): void {
    this.logger.debug('[CustomEmojisFacade] Handling online state');
    if (this.auth.currentOrgId()) {
      void this.reload();
      this.packs.refresh();
    }
  }

  override reset(): void {
    this.retries.end();
    this.emojis.forget();
    this.definitions.forget();
    super.reset();
  }

  loadCustomEmojis(): Promise<void> {
    return this.emojis.start();
  }

  loadPackDefinitions(): Promise<void> {
    return this.definitions.start();
  }

  loadEmojiPacksCatalog(): Promise<void> {
    return this.packs.loadCatalog();
  }

  loadOrgEmojiPacks(): Promise<void> {
    return this.packs.loadEnabled();
  }

  loadPackEmojiImages(packId: string): Promise<void> {
    return this.packs.loadImages(packId);
  }

  enablePack(packId: string): Promise<boolean> {
    return this.packs.enable(packId);
  }

  disablePack(packId: string): Promise<boolean> {
    return this.packs.disable(packId);
  }

  /** The emoji itself comes with the socket's word of it. */
  uploadEmoji(emoji: NewCustomEmoji): Promise<boolean> {
    const texts = {
      success: 'Emoji uploaded successfully.',
      failure: 'Failed to upload emoji',
      log: 'Failed to upload custom emoji',
    };
    return this.report.run(texts, this.generation.ofCommand(), () => this.api.createCustomEmoji(emoji));
  }

  async renameEmoji(id: string, changes: Partial<NewCustomEmoji>): Promise<boolean> {
    const texts = { failure: 'Failed to rename emoji', log: 'Failed to rename custom emoji' };
    const isRenamed = await this.report.run(texts, this.generation.ofCommand(), () =>
      this.api.updateCustomEmoji(id, changes),
    );
    // It has its new name, whatever comes of reading it again.
    if (isRenamed) {
      await this.onUpdated(id);
    }
    return isRenamed;
  }

  deleteEmoji(id: string): Promise<boolean> {
    const belongs = this.generation.ofCommand();
    const texts = { failure: 'Failed to delete emoji', log: 'Failed to delete custom emoji' };
    return this.report.run(texts, belongs, async () => {
      await this.api.deleteCustomEmoji(id);
      if (belongs()) {
        this.change(emojiRemoved(id));
      }
    });
  }

  private async readEmojis(): Promise<void> {
    const belongs = this.generation.ofRead();
    const failure = this.retries.isFirst() ? 'Failed to load emojis' : undefined;
    patchState(this.state, { loadingCustomEmojis: true });
    await this.report.run({ failure, log: 'Failed to load emoji images' }, belongs, async () => {
      try {
        const customEmojis = await this.readPages(belongs);
        if (belongs()) {
          patchState(this.state, { customEmojis });
          this.retries.end();
        }
      } catch (error) {
        if (belongs()) {
          this.retries.after(error, () => this.emojis.again());
        }
        throw error;
      }
    });
    if (belongs()) {
      patchState(this.state, { loaded: true, loadingCustomEmojis: false });
    }
  }

  private async readPages(belongs: StillBelongs): Promise<readonly CustomEmojiRecord[]> {
    const emojis: CustomEmojiRecord[] = [];
    for (let skip = 0, total = 1; skip < total && belongs(); skip += PAGE_SIZE) {
      const page = ResponseHeaderUtils.getListWithTotalCountFromHeader(
        await this.api.getOrgEmojiImages(PAGE_SIZE, skip),
      );
      emojis.push(...(page.list ?? []).map(withImage));
      total = page.totalCount;
    }
    return emojis;
  }

  private async readDefinitions(): Promise<void> {
    const belongs = this.generation.ofRead();
    await this.report.run({ log: 'Failed to load pack definitions' }, belongs, async () => {
      const emojiPackDefinitions = await this.api.getOrgEmojis();
      if (belongs()) {
        patchState(this.state, { emojiPackDefinitions });
      }
    });
  }

  private async reload(): Promise<void> {
    await Promise.all([this.emojis.again(), this.definitions.again()]);
  }

  private async handleSocketEvent(message: EmojiSocketMessage): Promise<void> {
    switch (message.type) {
      case 'OrgCustomEmojiCreated':
        return this.onCreated(message.emojiId);
      case 'OrgCustomEmojiUpdated':
        return this.onUpdated(message.emojiId);
      case 'OrgCustomEmojiDeleted':
        return this.change(emojiRemoved(message.emojiId));
      case 'OrgEmojiPackEnabled':
      case 'OrgEmojiPackDisabled':
        await Promise.all([this.packs.loadEnabled(), this.reload()]);
        return;
      case 'EmojiPackUpdated':
        return this.packs.onUpdated(message.packId);
      case 'EmojiPackDeleted':
        return this.packs.onDeleted(message.packId);
    }
  }

  private onCreated(emojiId: string): Promise<void> {
    return this.follow('created', async () => {
      const [emoji, imageUrl] = await Promise.all([
        this.api.getCustomEmoji(emojiId),
        this.api.getCustomEmojiImage(emojiId),
      ]);
      return emojiAdded({ ...emoji, imageUrl });
    });
  }

  private onUpdated(emojiId: string): Promise<void> {
    return this.follow('updated', async () => emojiReplaced(await this.api.getCustomEmoji(emojiId)));
  }

  private async follow(event: 'created' | 'updated', read: () => Promise<EmojisChange>): Promise<void> {
    const belongs = this.generation.ofRead();
    const isFollowed = await this.report.run(
      { log: `Failed to handle emoji ${event} event` },
      belongs,
      async () => {
        const change = await read();
        if (belongs()) {
          this.change(change);
        }
      },
    );
    if (!isFollowed && belongs()) {
      await this.emojis.again();
    }
  }

  /** A load under way may have read the list before the change, so another one follows it. */
  private change(change: EmojisChange): void {
    patchState(this.state, change);
    if (this.emojis.isRunning) {
      void this.emojis.again();
    }
  }
}
