import {
  CdkDrag,
  CdkDragDrop,
  CdkDragPlaceholder,
  CdkDragPreview,
  CdkDropList,
} from '@angular/cdk/drag-drop';
import { CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import { CdkScrollable } from '@angular/cdk/scrolling';
import { Component, computed, inject, linkedSignal, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import {
  Person,
  canBrowseChannelsIn,
  canCreateChannelsIn,
} from '@client/chat/screen-state/spaces/space-rights';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { GlobalShortcutService } from '@client/core/shortcuts/global-shortcut.service';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import {
  Add_Outline,
  ChannelBrowse,
  ChannelNew,
  DirectMessageNew_Fill,
  DirectMessage_Outline,
  Icon,
  IconComponent,
  SectionNew_Fill,
} from '@client/ui-kit/icons';
import { DragKeysDirective } from '@client/ui-kit/scroll/drag-keys.directive';
import { withDropped } from '@client/ui-kit/scroll/with-dropped';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ConversationKind } from '@common/protocol/chat-enums';
import { Permission } from '@common/protocol/permission';

import { ShellDialogs } from '../dialogs/shell-dialogs';

interface QuickAction {
  readonly label: string;
  readonly icon: Icon;
  readonly run: () => void;
}

/** The menu for spaces: creating something, going to a space, and changing their order. */
@Component({
  selector: 'halvio-space-menu',
  imports: [
    CdkDrag,
    CdkDragPlaceholder,
    CdkDragPreview,
    CdkDropList,
    CdkMenu,
    CdkMenuItem,
    CdkScrollable,
    IconComponent,
    ListItemComponent,
    MatTooltip,
    DragKeysDirective,
    SpaceIconComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './space-menu.component.html',
  styleUrl: './space-menu.component.scss',
})
export class SpaceMenuComponent {
  readonly chosen = output<string | undefined>();

  protected readonly data = inject(HalvioDataState);
  private readonly auth = inject(AuthFacade);
  private readonly groupIds = inject(CurrentUserGroupsFacade).groupIds;
  private readonly shortcuts = inject(GlobalShortcutService);
  protected readonly dialogs = inject(ShellDialogs);
  protected readonly icons = { Add_Outline, DirectMessage_Outline };

  protected readonly pinned = computed(() => this.data.spaces().filter(({ id }) => !id));
  /**
   * The spaces that can be reordered. A new order shows at once, and is replaced by the saved one when that
   * arrives.
   */
  protected readonly movable = linkedSignal((): readonly ViewSpace[] =>
    this.data.spaces().filter(({ id }) => id),
  );

  protected readonly canCreateSpaces = this.auth.hasScopedPermission(
    this.auth.currentOrgId,
    Permission.CreateSpace,
  );
  private readonly person = computed((): Person => ({
    userId: this.auth.currentUserId(),
    groupIds: this.groupIds(),
  }));

  protected readonly actions = computed((): readonly QuickAction[] => {
    const { createChannel, createDirectMessage, browseChannels } = this.dialogs;
    const [spaces, person] = [this.movable(), this.person()];
    const mayCreate = spaces.some((space) => canCreateChannelsIn(space, person));
    const mayBrowse = spaces.some((space) => canBrowseChannelsIn(space, person));
    return [
      mayCreate && { label: 'Channel', icon: ChannelNew, run: () => createChannel() },
      this.data.canSendDMs() && {
        label: 'Message',
        icon: DirectMessageNew_Fill,
        run: () => createDirectMessage(),
      },
      { label: 'Section', icon: SectionNew_Fill, run: () => this.createSection() },
      mayBrowse && { label: 'Browse', icon: ChannelBrowse, run: () => browseChannels() },
    ].filter((action) => typeof action === 'object');
  });

  protected markAllRead(): void {
    this.shortcuts.markAllRead();
  }

  protected handleReorderSpace({ item, currentIndex }: CdkDragDrop<unknown, unknown, string>): void {
    const spaces = withDropped(this.movable(), item.data, currentIndex);
    this.movable.set(spaces);
    const order = spaces.flatMap(({ id }, displayOrder) => (id ? [{ spaceId: id, displayOrder }] : []));
    void this.data.reorderHalvio(order);
  }

  private createSection(): void {
    const space = this.data.currentSpace();
    this.dialogs.nameSection({
      type: space?.id ? ConversationKind.Channel : ConversationKind.DM,
      existingSections: space?.sections ?? [],
    });
  }
}
