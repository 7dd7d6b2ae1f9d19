import {
  Component,
  DestroyRef,
  Injector,
  computed,
  effect,
  inject,
  runInInjectionContext,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationError, Router, RouterOutlet } from '@angular/router';
import { filter, merge } from 'rxjs';

import { AudienceSource } from '@client/chat/audience/audience-source';
import { ChannelComponent } from '@client/chat/conversation/channel.component';
import { MessageSkeletonComponent } from '@client/chat/conversation/list/message-skeleton.component';
import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { Features } from '@client/core/features/features';
import { shownEntries } from '@client/core/features/shown-entries';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { chosenPages } from '@client/core/router-state/chosen-pages';
import { AppShellService } from '@client/core/shell-state/app-shell.service';
import { closeRightPanels } from '@client/core/shell-state/right-panel';
import { AudienceSourceRegistry } from '@client/orgs/audience/audience-source-registry';
import '@client/orgs/admin/admin-pages';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { CornerRoom } from '@client/ui-kit/alerts/corner-room';
import { AsideComponent } from '@client/ui-kit/aside/aside.component';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';
import { ReturnFocusDirective } from '@client/ui-kit/field/return-focus.directive';
import { KitFeedback } from '@client/ui-kit/feedback/kit-feedback';
import { LateFeedback } from '@client/ui-kit/feedback/provide-feedback';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';

import { ShellBannerComponent } from './alerts/shell-banner.component';
import { showAppAlert } from './app-alert/show-app-alert';
import { followAddressOrders } from './address-orders';
import { followCallLinks } from './call-links';
import { DefaultChannel, pathOf } from './default-channel';
import { ShellDialogs } from './dialogs/shell-dialogs';
import { ElectronNavComponent } from './history-nav/electron-nav.component';
import { LeftBarComponent } from './left-bar/left-bar.component';
import { QueryOrders } from './query-orders';
import { RightNavComponent, TRAY_WIDTH } from './right-nav/right-nav.component';
import './shell-places';
import { startListeners } from './start-listeners';
import { ZeroStateComponent } from './zero-state.component';

/** The frame around every chat screen. */
@Component({
  selector: 'halvio-shell',
  imports: [
    AsideComponent,
    AvatarComponent,
    ElectronNavComponent,
    EmojiPanelHostComponent,
    LeftBarComponent,
    LoadStateComponent,
    LoadedComponentComponent,
    MessageSkeletonComponent,
    ReturnFocusDirective,
    RightNavComponent,
    RouterOutlet,
    ShellBannerComponent,
    SpaceIconComponent,
    ZeroStateComponent,
  ],
  templateUrl: './shell.component.html',
  styleUrl: './shell.component.scss',
  host: { '[class.without-transitions]': 'isStarting()' },
})
export class ShellComponent {
  protected readonly data = inject(HalvioDataState);
  protected readonly loadLists = inject(HalvioFacade).initializeLeftNavData;
  private readonly desktop = inject(ElectronServiceBus);
  protected readonly isDesktop = this.desktop.isElectronApp;
  private readonly router = inject(Router);
  private readonly bus = inject(ServiceBus);
  private readonly orders = inject(QueryOrders);
  protected readonly layout = inject(AppShellService);
  protected readonly customEmojis = inject(CustomEmojisFacade).emojiMartCustom;

  private readonly injector = inject(Injector);
  private readonly adminPages = inject(Features).at('adminPages');
  private readonly allSidePanels = inject(Features).at('sidePanels');
  protected readonly sidePanels = computed(() =>
    runInInjectionContext(this.injector, () =>
      this.allSidePanels().map((panel) => ({ ...panel, isVisible: panel.isVisible() })),
    ),
  );

  private readonly asides = viewChildren(AsideComponent);
  protected readonly sidePanelWidth = computed(() => {
    const open = this.asides().find((aside) => aside.anchor() === 'right' && !aside.isCollapsed());
    return open?.width() ?? 0;
  });

  protected readonly hasAdminPages = computed(() => this.adminPages().length > 0);

  protected readonly companions = shownEntries(inject(Features).at('companions'), () => undefined);

  protected readonly trayWidth = TRAY_WIDTH;
  /** Whether side panels lie above the page, as they do in a narrow window. */
  protected readonly sidePanelsFloat = signal(false);

  private readonly leftBar = viewChild.required<AsideComponent>('leftBar');
  protected readonly leftBarIsFloating = signal(false);
  /** The width of the collapsed bar, which leaves room for the window's own buttons. */
  protected readonly collapseWidth = computed(() => (this.desktop.isMacElectronApp() ? 72 : 57));

  protected readonly currentOrg = inject(OrgsFacade).currentOrg;
  protected readonly currentChannelSpace = computed(() => {
    const spaceId = this.data.currentChannel()?.spaceId;
    return spaceId ? this.data.spaceMap().get(spaceId) : undefined;
  });

  private readonly defaultChannel = new DefaultChannel();
  private readonly hasChildRoute = signal(false);
  private readonly firstScreen = inject(FirstScreen);
  protected readonly isStarting = signal(true);
  protected readonly showZeroState = computed(
    () => this.defaultChannel.isMissing() && !this.data.currentChannelId() && !this.hasChildRoute(),
  );

  /** True while it isn't known yet which chat opens, because the lists are being loaded. */
  protected readonly isFindingChat = computed(() => this.data.isInitializing() && !this.hasChildRoute());

  constructor() {
    effect(() => this.showZeroState() && this.firstScreen.drawn());
    void this.firstScreen.idle().then(() => this.isStarting.set(false));
    inject(AudienceSourceRegistry).register(inject(AudienceSource));
    inject(LateFeedback).register(inject(KitFeedback));
    effect(() =>
      this.desktop.setUnreadCounts({
        unreadMentions: this.data.unreadMentionsCount(),
        unreadMessages: this.data.unreadMessagesCount(),
      }),
    );
    const cornerRoom = inject(CornerRoom);
    cornerRoom.setStrip(TRAY_WIDTH);
    inject(DestroyRef).onDestroy(() => {
      cornerRoom.setStrip(0);
      // Clears the desktop app's badges after a log-out.
      this.desktop.setUnreadCounts({ unreadMentions: 0, unreadMessages: 0 });
    });
    effect(() => this.jumpToMessage());
    followCallLinks();
    followAddressOrders();
    startListeners();
    void showAppAlert();
    this.showChosenChat();
    this.tellOfMissingPages();
    this.answerCommands();
  }

  protected openAdminPanel(): void {
    this.bus.publish('OpenAdminPanel');
  }

  protected closeSidePanel(): void {
    closeRightPanels(this.bus);
  }

  protected onChildRouteActivated(page: unknown): void {
    this.hasChildRoute.set(true);
    // A conversation reports itself as drawn once its messages are there.
    if (!(page instanceof ChannelComponent)) {
      this.firstScreen.drawn();
    }
  }

  protected onChildRouteDeactivated(): void {
    this.hasChildRoute.set(false);
    setTimeout(() => {
      if (pathOf(this.router.url) === '/') {
        this.data.goToDefaultChannel();
      }
    });
  }

  /**
   * What covers the page closes when somebody has chosen a chat or a message in it, by a key or a notification say:
   * dialogs such as the settings, in a narrow window a side panel, on touch screens the channel list.
   */
  private showChosenChat(): void {
    const dialogs = inject(DialogService);
    const { currentChannelId, currentThreadId } = this.data;
    // Jumps to other chats end with a change of the page.
    const jumpsOnPage = this.bus
      .on('JumpToMessage')
      .pipe(filter(({ chatId }) => [currentChannelId(), currentThreadId()].includes(chatId)));
    merge(chosenPages(this.router), this.bus.on('ScrollToMessage'), jumpsOnPage)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        dialogs.uncoverPage();
        this.leftBar().uncoverPageByTouch();
        const hidesPage = this.asides().some((aside) => aside.anchor() === 'right' && aside.hidesPage());
        if (hidesPage || (this.sidePanelsFloat() && isBesideChat(this.router.url))) {
          this.closeSidePanel();
        }
      });
    this.bus
      .on('right-panel:opened')
      .pipe(filter(Boolean), takeUntilDestroyed())
      .subscribe(() => dialogs.uncoverPage());
  }

  private tellOfMissingPages(): void {
    const dialogs = inject(LoadedDialogs);
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationError),
        takeUntilDestroyed(),
      )
      .subscribe(() => dialogs.tellOfFailure());
  }

  private jumpToMessage(): void {
    const messageId: unknown = this.orders.params()['jumpToMessageId'];
    const chatId = this.data.currentChannelId();
    if (typeof messageId === 'string' && messageId && chatId && this.data.hasLoadedChannels()) {
      untracked(() => {
        this.orders.take('jumpToMessageId');
        void this.data.jumpToMessageInChat(chatId, messageId);
      });
    }
  }

  /** Handles commands from the keyboard, the desktop menu and the space menu. */
  private answerCommands(): void {
    const on = (
      name: 'CreateChannel' | 'CreateDM' | 'AllOrganizations' | 'GoTo' | 'Find',
      answer: () => unknown,
    ) => this.bus.on(name).pipe(takeUntilDestroyed()).subscribe(answer);
    const dialogs = inject(DialogService);
    const { createChannel, createDirectMessage, goTo } = inject(ShellDialogs);
    const isSearchEnabled = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableSearch);

    on('GoTo', goTo);
    on('Find', () => isSearchEnabled() && this.router.navigate(['/search']));
    on('AllOrganizations', () => this.router.navigate(['/organizations']));
    on('CreateChannel', () => createChannel());
    on('CreateDM', () => {
      if (this.data.mayOpenDMs()) {
        createDirectMessage();
      } else {
        dialogs.alert("You don't have permission to send Direct Messages", 'Create Direct Message');
      }
    });
  }
}

/** Whether a thread or another panel of the chat is open, which a floating side panel covers. */
const isBesideChat = (url: string): boolean => pathOf(url).lastIndexOf('/') > 0;
