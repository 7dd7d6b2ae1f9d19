import { CdkMenuTrigger } from '@angular/cdk/menu';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { Features } from '@client/core/features/features';
import { shownEntries } from '@client/core/features/shown-entries';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { GlobalShortcutService } from '@client/core/shortcuts/global-shortcut.service';
import { takesLong } from '@client/core/utils/async/takes-long';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UserStatusComponent } from '@client/orgs/user-status/user-status.component';
import { OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ShownCommand, shownCommands } from '@client/ui-kit/commands/command-entry';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import {
  HelpCenter_Duotone,
  IconComponent,
  MultipleOrganizations_Duotone,
  Update_Duotone,
} from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { AppUpdate } from '../alerts/app-update.service';
import '../shell-places';
import { MENU_POSITIONS } from './menu-positions';
import { notificationIcon } from './notification-icon';
import { NotificationsMenuComponent } from './notifications-menu.component';
import { OtherOrg, Unreads, ownOtherOrgs, sumOfUnreads } from './other-orgs';
import { OwnAvatarComponent } from './own-avatar.component';
import { UserMenuComponent } from './user-menu.component';

export const TRAY_WIDTH = 48;
const MOST_ORGS = 3;

/**
 * The narrow tray at the window's right edge, with the person's other orgs above and their own buttons below.
 */
@Component({
  selector: 'halvio-right-nav',
  imports: [
    ButtonComponent,
    CdkMenuTrigger,
    IconComponent,
    LoadedComponentComponent,
    LoaderComponent,
    MatTooltip,
    NgTemplateOutlet,
    NotificationsMenuComponent,
    OrgLogoComponent,
    OwnAvatarComponent,
    RouterLink,
    UserMenuComponent,
    UserStatusComponent,
  ],
  templateUrl: './right-nav.component.html',
  styleUrl: './right-nav.component.scss',
  host: { '[style.width.px]': 'width' },
})
export class RightNavComponent extends BasePageComponent {
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly firstScreen = inject(FirstScreen);
  protected readonly update = inject(AppUpdate);
  private readonly features = inject(Features);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly shortcuts = inject(GlobalShortcutService);

  protected readonly width = TRAY_WIDTH;
  protected readonly icons = { HelpCenter_Duotone, MultipleOrganizations_Duotone, Update_Duotone };
  protected readonly menuPositions = MENU_POSITIONS;
  protected readonly documentation = inject(LocationConfigService).documentationLocation;

  private readonly otherOrgs = ownOtherOrgs();
  protected readonly visibleOrgs = computed(() => this.otherOrgs().slice(0, MOST_ORGS));
  protected readonly overflowUnreads = computed(() => sumOfUnreads(this.otherOrgs().slice(MOST_ORGS)));
  private readonly pages = this.features.at('pages');
  protected readonly hasOrganizationsPage = computed(() =>
    this.pages().some(({ path }) => path === 'organizations'),
  );

  private readonly sidePanels = this.features.at('sidePanels');
  private readonly buttons = computed(() => [
    ...this.features.at('trayCommands')(),
    ...this.sidePanels().flatMap(({ order, name, isVisible, button }) =>
      button ? { order, name, isActive: isVisible, ...button } : [],
    ),
  ]);
  /** The commands of features, sorted among the page's own buttons. */
  protected readonly trayCommands = shownCommands(
    computed(() => this.buttons().toSorted((a, b) => a.order - b.order)),
    () => undefined,
  );
  protected readonly trayControls = shownEntries(this.features.at('trayControls'), () => undefined);
  private readonly statusCommands = shownCommands(this.features.at('statusCommands'), () => undefined);
  protected readonly changeStatus = computed(() => this.statusCommands()[0]);

  protected readonly notificationsIcon = computed(() =>
    notificationIcon(this.data.globalNotificationSettings()),
  );
  protected readonly status = this.auth.currentStatus;
  protected readonly isLoggingOut = takesLong(this.auth.isLoggingOut);

  /** Loads the data of the tray. Each part loads only once and reports its own failures. */
  protected override initializePageData(): void {
    void this.firstScreen.idle().then(() => {
      void this.auth.initializeUserStatuses();
      void this.orgs.initializeRightNavData();
      void this.store.initializeRightNavData();
    });
  }

  protected tooltipOf({ name, shortcut }: Pick<ShownCommand, 'name' | 'shortcut'>): string {
    const { isElectronApp, isMacElectronApp } = this.desktop;
    return shortcut
      ? `${name} (${this.shortcuts.getAccelerator(shortcut, isElectronApp, isMacElectronApp())})`
      : name;
  }

  protected switchOrg({ id }: OtherOrg): void {
    this.orgs.switchOrgs(id);
  }

  /** Text for screen readers that explains the number in the badge, which follows it. */
  protected unreadsText({ unreadMentions, unreadMessages }: Unreads): string {
    return unreadMentions ? ', new mentions:' : unreadMessages ? ', new messages' : '';
  }
}
