import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { TemplatePortal } from '@angular/cdk/portal';
import {
  Component,
  DestroyRef,
  TemplateRef,
  ViewContainerRef,
  afterNextRender,
  computed,
  inject,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatTooltip } from '@angular/material/tooltip';
import { NavigationEnd, Router } from '@angular/router';
import { debounceTime, filter, startWith } from 'rxjs';

import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { NavPortalService } from '@client/core/shell-state/nav-portal.service';
import { asideHolder } from '@client/ui-kit/aside/aside-holder';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import {
  ArrowTiny_Right,
  ArrowTiny_left,
  IconComponent,
  Search,
  Thread,
  TimeSmall_Outline,
} from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { historyEntries, nearestShown } from './history-entries';
import { HistorySteps } from './history-steps';

/** The history is read after this time, because the page gets its title a moment after it opens. */
const READ_DELAY_MS = 300;
const OUTLET = 'electron-history-nav';

/**
 * The desktop app's history: back, forward and a menu. It belongs to the shell and is shown in the window's
 * title bar.
 */
@Component({
  selector: 'halvio-electron-nav',
  imports: [
    ButtonComponent,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    ChannelIconComponent,
    IconComponent,
    ListItemComponent,
    MatTooltip,
    TooltipIfClippedDirective,
  ],
  templateUrl: './electron-nav.component.html',
  styleUrl: './electron-nav.component.scss',
})
export class ElectronNavComponent {
  protected readonly desktop = inject(ElectronServiceBus);
  private readonly channelMap = inject(HalvioDataState).channelMap;
  protected readonly holdAside = asideHolder();
  private readonly steps = new HistorySteps(this.desktop);
  private readonly strip = viewChild.required<TemplateRef<unknown>>('strip');

  protected readonly icons = { Search, Thread, TimeSmall_Outline };

  protected readonly entries = computed(() => historyEntries(this.desktop.history(), this.channelMap()));
  protected readonly activeIndex = computed(() => this.desktop.history().activeIndex);
  protected readonly hasRecent = computed(() => this.entries().some(({ shouldHide }) => !shouldHide));
  protected readonly ways = computed(() => {
    const isMac = this.desktop.isMacElectronApp();
    return [
      {
        label: 'Go Back',
        keys: isMac ? '⌘ + [' : 'Alt + ←',
        icon: ArrowTiny_left,
        isOpen: nearestShown(this.entries(), this.activeIndex(), 'back') !== undefined,
        go: () => this.desktop.goBack(),
      },
      {
        label: 'Go Forward',
        keys: isMac ? '⌘ + ]' : 'Alt + →',
        icon: ArrowTiny_Right,
        isOpen: this.activeIndex() < this.entries().length - 1,
        go: () => this.desktop.goForward(),
      },
    ];
  });

  constructor() {
    const portals = inject(NavPortalService);
    const container = inject(ViewContainerRef);
    afterNextRender(() => portals.attachTemplate(OUTLET, new TemplatePortal(this.strip(), container)));
    inject(DestroyRef).onDestroy(() => portals.detach(OUTLET));

    const { goBack$, goForward$ } = this.desktop;
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationEnd),
        startWith(undefined),
        debounceTime(READ_DELAY_MS),
        takeUntilDestroyed(),
      )
      .subscribe(() => void this.desktop.getHistory());
    goBack$.pipe(takeUntilDestroyed()).subscribe(() => this.go('back'));
    goForward$.pipe(takeUntilDestroyed()).subscribe(() => this.go('forward'));
  }

  private go(direction: 'back' | 'forward'): void {
    void this.steps.step(() => nearestShown(this.entries(), this.activeIndex(), direction));
  }
}
