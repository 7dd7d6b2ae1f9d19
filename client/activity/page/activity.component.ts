import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  signal,
} from '@angular/core';
import { Router, RouterLink, RouterOutlet } from '@angular/router';

import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatAddresses } from '@client/chat/screen-state/navigation/chat-addresses';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { moveFocus } from '@client/core/utils/web/move-focus';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { Activity_Duotone, Close_Large } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { ActivityItem } from '@common/protocol/activity-records';

import { ActivitySummaryFacade } from '../activity-summary.facade';
import { ActivityFilter } from '../feed/activity-filter';
import { ActivityFacade } from '../feed/activity.facade';
import type { ActivityMessagePaneComponent } from '../pane/activity-message-pane.component';
import { ActivityFiltersComponent } from './activity-filters.component';
import { ActivityListComponent } from './activity-list.component';

/** The feed of what concerns the person, and beside it the conversation of the chosen entry. */
@Component({
  selector: 'halvio-activity',
  imports: [
    ActivityFiltersComponent,
    ActivityListComponent,
    ButtonComponent,
    ButtonNameDirective,
    FocusOnShowDirective,
    LoadStateComponent,
    RouterLink,
    RouterOutlet,
  ],
  template: `
    <section class="feed" aria-labelledby="activity-heading">
      <header>
        <h1 id="activity-heading" tabindex="-1" vynFocusOnShow>Activity</h1>
        <a
          class="vyn-button vyn-tertiary"
          vynName="Close activity"
          [icon]="icons.Close_Large"
          [routerLink]="returnLink()"
        ></a>
      </header>
      <halvio-activity-filters
        [filter]="feed.filter()"
        [summary]="summary.summary()"
        (filterChange)="setFilter($event)"
      />
      <halvio-activity-list (open)="openItem($event)" />
    </section>
    <div class="pane">
      <router-outlet (activate)="pane.set($event)" (deactivate)="leavePane()" />
      @if (!pane()) {
        <vyn-load-state heading="Nothing selected" [icon]="icons.Activity_Duotone" />
      }
    </div>
  `,
  styleUrl: './activity.component.scss',
  host: { '[class.has-pane]': '!!pane()' },
})
export class ActivityComponent {
  protected readonly feed = inject(ActivityFacade);
  protected readonly summary = inject(ActivitySummaryFacade);
  private readonly chats = inject(HalvioDataState);
  private readonly addresses = inject(ChatAddresses);
  private readonly router = inject(Router);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly icons = { Activity_Duotone, Close_Large };

  protected readonly pane = signal<ActivityMessagePaneComponent | undefined>(undefined);
  protected readonly returnLink = computed(() => this.addresses.path(this.chats.lastChannelId() ?? ''));

  constructor() {
    void this.summary.loadSummary();
    inject(DestroyRef).onDestroy(this.feed.open());
    inject(FirstScreen).drawn();
  }

  protected setFilter(filter: ActivityFilter): void {
    void this.summary.loadSummary();
    void this.feed.setFilter(filter);
  }

  /** The button that closed the conversation is gone with it, so the focus returns to the entry. */
  protected leavePane(): void {
    this.pane.set(undefined);
    const entry = this.host.querySelector<HTMLElement>('halvio-activity-list [aria-current]');
    if (entry) {
      afterNextRender(() => moveFocus(entry), { injector: this.injector });
    }
  }

  protected openItem({ id, chatType, channelId, parentChannelId, messageId }: ActivityItem): void {
    const chat =
      chatType === 'Thread' && parentChannelId ? [parentChannelId, 'threads', channelId] : [channelId];
    const target = this.router.createUrlTree(['/activity', ...chat, 'messages', messageId], {
      queryParams: { entry: id },
    });
    if (this.router.serializeUrl(target) === this.router.url) {
      // The router ignores an address that is open already, but the reader may have scrolled away.
      this.pane()?.openAgain();
    } else {
      void this.router.navigateByUrl(target);
    }
  }
}
