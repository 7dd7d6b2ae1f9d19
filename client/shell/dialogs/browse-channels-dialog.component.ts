import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { isLiveMember } from '@client/chat/store/members/members';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { ChannelBrowse, Check_Large, Search } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { InternalChat } from '@common/protocol/chat-records';

import { JoinableChannel, findChannels, summaryOf } from './joinable-channels';

/** The public channels of the person's spaces that they aren't in yet. */
@Component({
  selector: 'halvio-browse-channels-dialog',
  imports: [
    ButtonComponent,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    ChannelIconComponent,
    DialogComponent,
    FocusOnShowDirective,
    InputFieldDirective,
    LoadStateComponent,
    LoaderComponent,
    MatTooltip,
    SpaceIconComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './browse-channels-dialog.component.html',
  styleUrl: './browse-channels-dialog.component.scss',
})
export class BrowseChannelsDialogComponent {
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly currentUserId = inject(AuthFacade).currentUserId;

  protected readonly icons = { ChannelBrowse, Check_Large, Search };
  protected readonly status = this.data.availableChannelsStatus;
  protected readonly search = signal('');
  /** The channels that the search has found. One that the person joins here stays in the list. */
  private readonly wantedIds = signal<ReadonlySet<string>>(new Set());

  private readonly channels = computed(() => {
    const [wanted, spaces, chats] = [this.wantedIds(), this.data.spaceMap(), this.data.channelMap()];
    const available = this.data.availablePublicChannels().filter(({ id }) => !wanted.has(id));
    return [...available, ...[...wanted].flatMap((id) => chats.get(id) ?? [])].filter(
      ({ spaceId }) => spaceId && spaces.has(spaceId),
    );
  });
  /**
   * Channels that are being joined. They count as such until the membership arrives, which may take longer
   * than the answer.
   */
  private readonly joiningIds = linkedSignal<readonly InternalChat[], ReadonlySet<string>>({
    source: this.channels,
    computation: (channels, former) => {
      const joining = channels.filter((chat) => former?.value.has(chat.id) && !this.isMember(chat));
      return new Set(joining.map(({ id }) => id));
    },
  });
  protected readonly rows = computed(() =>
    findChannels(this.channels(), this.search()).map((chat): JoinableChannel => ({
      chat,
      isJoined: this.isMember(chat),
      isJoining: this.joiningIds().has(chat.id),
      space: this.data.spaceMap().get(chat.spaceId ?? ''),
      summary: summaryOf(chat),
    })),
  );
  protected readonly trackById = (_: number, { chat }: JoinableChannel) => chat.id;

  constructor() {
    this.load();
  }

  protected load(): void {
    void this.store.loadAllPublicChannels();
  }

  protected join({ id }: InternalChat): void {
    if (!this.joiningIds().has(id)) {
      this.wantedIds.update((ids) => new Set(ids).add(id));
      this.joiningIds.update((ids) => new Set(ids).add(id));
      this.data.joinChannel(id).catch(() => {
        // A toast has reported the failure.
        this.joiningIds.update((ids) => new Set([...ids].filter((one) => one !== id)));
      });
    }
  }

  protected leave({ id }: InternalChat): void {
    void this.data.leaveChannel(id);
  }

  private isMember({ memberships }: InternalChat): boolean {
    return isLiveMember(memberships, this.currentUserId());
  }
}
