import { CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { Features } from '@client/core/features/features';
import { AppVersionService } from '@client/core/logging/app-version.service';
import { EventUtils } from '@client/core/utils/event-utils';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { minToTimeString } from '@client/orgs/user-status/status-duration';
import { StatusEmojiComponent } from '@client/orgs/user-status/status-emoji.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { shownCommands } from '@client/ui-kit/commands/command-entry';
import {
  Close_Medium,
  Emoji_Duotone,
  IconComponent,
  Logout,
  Mark,
  Status_Offline,
  Status_Online,
  TinyAppIcon,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { RecentStatus } from '@common/protocol/people-records';

import { AppUpdate } from '../alerts/app-update.service';
import '../shell-places';
import { OwnAvatarComponent } from './own-avatar.component';

/** The signed-in person's own menu: status, presence, settings and the way out. */
@Component({
  selector: 'halvio-user-menu',
  imports: [
    ButtonComponent,
    CdkMenu,
    CdkMenuItem,
    IconComponent,
    ListItemComponent,
    MatTooltip,
    NgTemplateOutlet,
    OwnAvatarComponent,
    StatusEmojiComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './user-menu.component.html',
  styleUrl: './user-menu.component.scss',
})
export class UserMenuComponent {
  protected readonly auth = inject(AuthFacade);
  protected readonly update = inject(AppUpdate);
  protected readonly isDesktop = inject(ElectronServiceBus).isElectronApp;
  private readonly online = inject(HalvioOnlineUserFacade);
  private readonly features = inject(Features);

  protected readonly commands = shownCommands(this.features.at('accountCommands'), () => undefined);
  private readonly statusCommands = shownCommands(this.features.at('statusCommands'), () => undefined);
  protected readonly changeStatus = computed(() => this.statusCommands()[0]);

  protected readonly icons = {
    Close_Medium,
    Emoji_Duotone,
    Logout,
    Mark,
    Status_Offline,
    Status_Online,
    TinyAppIcon,
  };
  protected readonly user = inject(UsersFacade).currentUser;
  protected readonly isOnline = computed(
    () => this.online.onlineStatus().get(this.user()?.id ?? '')?.isOnline ?? false,
  );
  protected readonly status = this.auth.currentStatus;
  protected readonly version = inject(AppVersionService).clientVersion;
  protected readonly durationText = minToTimeString;

  protected setStatus(recent: RecentStatus): void {
    const { presence, statusText, statusEmoji, statusDurationInMinutes } = recent;
    this.auth.setUserStatus({
      presence,
      statusText,
      statusEmoji,
      statusDurationInMinutes,
      ...(statusDurationInMinutes && {
        clearAfterDateTime: new Date(Date.now() + statusDurationInMinutes * 60_000).toISOString(),
      }),
    });
  }

  /**
   * Removes a status without also choosing it. The focus moves to the next row, because the menu would close
   * without it.
   */
  protected removeRecentStatus(recent: RecentStatus, event: Event): void {
    EventUtils.preventBubble(event);
    const next = (event.target as Element).closest('li')?.nextElementSibling;
    (next as HTMLElement | null | undefined)?.focus();
    // A toast tells of a failure.
    this.auth.removeRecentStatus(recent).catch(() => undefined);
  }

  protected setManualPresence(): void {
    const user = this.user();
    if (user) {
      this.online.setManualPresence(user.id, !this.isOnline()).catch(() => undefined);
    }
  }
}
