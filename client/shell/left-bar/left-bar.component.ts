import { CDK_DRAG_CONFIG, DragDropConfig } from '@angular/cdk/drag-drop';
import { CdkScrollable } from '@angular/cdk/scrolling';
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  Injector,
  computed,
  effect,
  inject,
  input,
  output,
  runInInjectionContext,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatTooltip } from '@angular/material/tooltip';
import { Router, RouterLink } from '@angular/router';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatAddresses } from '@client/chat/screen-state/navigation/chat-addresses';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { Features } from '@client/core/features/features';
import { RouterStore } from '@client/core/router-state/router.store';
import { GlobalShortcutService } from '@client/core/shortcuts/global-shortcut.service';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Close_Medium, Search } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { SlideComponent } from '@client/ui-kit/motion/slide.component';
import { ScrollBarRoomDirective } from '@client/ui-kit/scroll/scroll-bar-room.directive';
import { isOutsider } from '@common/people/is-outsider';

import { SpaceComponent } from '../channel-list/space/space.component';
import { directMembers } from '../direct-members';
import { MarkAllRead } from '../mark-all-read';
import '../shell-places';
import { SpaceBarComponent } from '../space-bar/space-bar.component';
import { KeepScrollDirective } from './keep-scroll.directive';

const FIRST_SPACE_DELAY_MS = 100;
const NEXT_LIST_DELAY_MS = 300;

/** A finger that moves at once scrolls the list; one that rests first drags what lies under it. */
const DRAGS: DragDropConfig = { dragStartDelay: { mouse: 0, touch: 300 } };

/** The org, the channels of the current space, and the way to the other spaces. */
@Component({
  selector: 'halvio-left-bar',
  imports: [
    ButtonComponent,
    CdkScrollable,
    KeepScrollDirective,
    ListItemComponent,
    LoadStateComponent,
    MatTooltip,
    NgTemplateOutlet,
    OrgLogoComponent,
    RouterLink,
    ScrollBarRoomDirective,
    SlideComponent,
    SpaceBarComponent,
    SpaceComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './left-bar.component.html',
  styleUrl: './left-bar.component.scss',
  providers: [{ provide: CDK_DRAG_CONFIG, useValue: DRAGS }],
  host: { '[class.below-window-buttons]': 'desktop.isMacElectronApp()' },
})
export class LeftBarComponent extends BasePageComponent {
  /** True if the parent handles `toggleOutputPanel`; otherwise the org isn't a button. */
  readonly hasOrgPanel = input(false);
  readonly toggleOutputPanel = output();

  protected readonly data = inject(HalvioDataState);
  private readonly addresses = inject(ChatAddresses);
  private readonly store = inject(HalvioFacade);
  protected readonly desktop = inject(ElectronServiceBus);
  private readonly orgs = inject(OrgsFacade);
  private readonly users = inject(UsersFacade);
  private readonly shortcuts = inject(GlobalShortcutService);
  private readonly address = inject(RouterStore).state.url;
  private readonly coming = inject(Router).currentNavigation;
  /** The address for marking the current page. A page that is still being loaded counts already. */
  private readonly url = computed(() => this.coming()?.extractedUrl.toString() ?? this.address());
  protected readonly icons = { Close_Medium, Search };

  protected readonly currentOrg = this.orgs.currentOrg;
  protected readonly canOpenOrgPanel = computed(() => {
    const user = this.users.currentUser();
    return this.hasOrgPanel() && user !== undefined && !isOutsider(user);
  });

  private readonly injector = inject(Injector);
  private readonly pages = inject(Features).at('pages');
  protected readonly isSearchEnabled = computed(() => this.pages().some(({ path }) => path === 'search'));
  protected readonly links = computed(() =>
    runInInjectionContext(this.injector, () =>
      this.pages().flatMap(({ path, link }) => (link ? { ...link, path, badge: link.badge?.() } : [])),
    ),
  );
  protected readonly isIn = (path: string) => this.url().split(/[/?#]/, 2)[1] === path;
  protected readonly isInSearchMode = computed(() => this.isIn('search'));
  protected readonly returnLink = computed(() => this.addresses.path(this.data.lastChannelId() ?? ''));
  protected readonly findTooltip = computed(() => {
    if (this.isInSearchMode()) {
      const chat = this.data.channelMap().get(this.data.lastChannelId() ?? '');
      return `Return to ${chat?.name ?? 'channel'}`;
    }
    const { isElectronApp, isMacElectronApp } = this.desktop;
    return `Search (${this.shortcuts.getAccelerator('find', isElectronApp, isMacElectronApp())})`;
  });

  /** The space whose list is shown; undefined until one has been chosen. */
  protected readonly shown = signal<{ readonly id?: string; readonly order: number } | undefined>(undefined);
  /**
   * The spaces whose lists are drawn: the one on screen first, then the others one by one, so that they open
   * without a delay.
   */
  protected readonly drawnSpaceIds = signal<ReadonlySet<string | undefined>>(new Set());
  protected readonly navDirection = signal<'forward' | 'backward'>('forward');

  private readonly directMembers = computed(() => directMembers(this.data.channels()));

  constructor() {
    super();
    inject(ServiceBus).on('MarkAllRead').pipe(takeUntilDestroyed()).subscribe(new MarkAllRead().confirm);
    effect(() => {
      const userIds = [...this.directMembers()];
      if (userIds.length) {
        untracked(() => this.users.loadUsersByIds(userIds));
      }
    });
    effect((onCleanup) => {
      const id = this.data.currentSpaceId();
      const order = this.data.spaceMap().get(id ?? '')?.displayOrder ?? 0;
      if (id !== 'loading') {
        const timer = untracked(() => this.goToSpace(id, order));
        onCleanup(() => clearTimeout(timer));
      }
    });
    effect((onCleanup) => this.chooseFirstSpace(onCleanup));
    effect((onCleanup) => this.drawNextList(onCleanup));
  }

  protected override initializePageData(): void {
    // Both log their failures and can be called again.
    void this.store.initializeLeftNavData();
    void this.orgs.initializeRightNavData();
  }

  /** Shows another space. The direction is set first, because the old list needs it to slide out. */
  private goToSpace(id: string | undefined, order: number): ReturnType<typeof setTimeout> | undefined {
    const before = this.shown();
    const show = () => {
      this.drawList(id);
      this.shown.set({ id, order });
    };
    if (!before) {
      show();
      return undefined;
    }
    this.navDirection.set(order >= before.order ? 'forward' : 'backward');
    return setTimeout(show);
  }

  private drawList(spaceId: string | undefined): void {
    this.drawnSpaceIds.update((ids) => (ids.has(spaceId) ? ids : new Set([...ids, spaceId])));
  }

  private drawNextList(onCleanup: (cleanup: () => void) => void): void {
    const drawn = this.drawnSpaceIds();
    const next = drawn.size > 0 ? this.data.spaces().find(({ id }) => !drawn.has(id)) : undefined;
    if (next) {
      const timer = setTimeout(() => this.drawList(next.id), NEXT_LIST_DELAY_MS);
      onCleanup(() => clearTimeout(timer));
    }
  }

  /** Chooses the first space after a delay, unless a chat has been opened meanwhile, which sets its own. */
  private chooseFirstSpace(onCleanup: (cleanup: () => void) => void): void {
    const [first] = this.data.spaces();
    if (first && this.data.currentSpaceId() === 'loading') {
      const timer = setTimeout(() => this.data.setCurrentSpace(first.id), FIRST_SPACE_DELAY_MS);
      onCleanup(() => clearTimeout(timer));
    }
  }
}
