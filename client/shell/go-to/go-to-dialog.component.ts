import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  linkedSignal,
  signal,
  viewChildren,
} from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';
import { Router } from '@angular/router';

import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatAddresses } from '@client/chat/screen-state/navigation/chat-addresses';
import { ServiceBus } from '@client/core/bus/service-bus';
import { EventUtils } from '@client/core/utils/event-utils';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import '@client/orgs/org/org-bus-events';
import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { ArrowSmall_Right, Chevron_Right, IconComponent, Thread } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ChatTypes } from '@common/protocol/chat-enums';

import { GoToItem, matchingItems } from './go-to-items';
import { GoToFacade } from './go-to.facade';

/** Leads to any chat, space or page with a few keys. Without a text it lists what is unread. */
@Component({
  selector: 'halvio-go-to-dialog',
  imports: [
    AvatarComponent,
    ChannelIconComponent,
    DialogComponent,
    FocusOnShowDirective,
    IconComponent,
    MatTooltip,
    SpaceIconComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './go-to-dialog.component.html',
  styleUrl: './go-to-dialog.component.scss',
})
export class GoToDialogComponent {
  private readonly facade = inject(GoToFacade);
  protected readonly data = inject(HalvioDataState);
  private readonly orgs = inject(OrgsFacade);
  private readonly bus = inject(ServiceBus);
  private readonly router = inject(Router);
  private readonly addresses = inject(ChatAddresses);
  private readonly handle = inject<MatDialogRef<unknown>>(MatDialogRef);
  protected readonly icons = { ArrowSmall_Right, Chevron_Right, Thread };

  protected readonly searchText = signal('');
  private readonly searchResults = computed(() => matchingItems(this.facade.goToItems(), this.searchText()));
  protected readonly visibleItems = computed(() =>
    this.searchText() ? this.searchResults() : this.facade.goToHighPriority(),
  );

  /**
   * The first row after each change of the text. While the text stays, the same item stays selected, also when
   * new messages change the list.
   */
  protected readonly selectedIndex = linkedSignal<Listed, number>({
    source: () => ({ text: this.searchText(), items: this.visibleItems() }),
    computation: ({ text, items }, previous) => {
      const selected = previous?.source.items[previous.value];
      const index = selected ? items.findIndex(({ key }) => key === selected.key) : 0;
      return text === previous?.source.text ? Math.max(0, index) : 0;
    },
  });

  private readonly rows = viewChildren<string, ElementRef<HTMLElement>>('row', { read: ElementRef });
  private shownIndex = 0;

  constructor() {
    afterRenderEffect(() => {
      const index = this.selectedIndex();
      const isJump = Math.abs(index - this.shownIndex) > 1;
      this.shownIndex = index;
      this.rows()[index]?.nativeElement.scrollIntoView({
        block: 'nearest',
        behavior: isJump ? 'instant' : 'smooth',
      });
    });
  }

  protected onKeyDown(event: KeyboardEvent): void {
    const items = this.visibleItems();
    if (!items.length || EventUtils.isComposing(event)) {
      return;
    }
    const index = this.selectedIndex();
    switch (event.key) {
      case 'ArrowDown':
        event.preventDefault();
        this.selectedIndex.set((index + 1) % items.length);
        break;
      case 'ArrowUp':
        event.preventDefault();
        this.selectedIndex.set((index - 1 + items.length) % items.length);
        break;
      case 'Enter':
      case 'Tab':
        EventUtils.preventBubble(event);
        this.itemClicked(items[index]);
    }
  }

  protected itemClicked(item: GoToItem | undefined): void {
    if (item && this.goTo(item)) {
      this.handle.close();
    }
  }

  /** Goes to an item. Returns whether there was a way. */
  private goTo({ action, actionData: id, parentChannelId, run }: GoToItem): boolean {
    if (action === 'OpenDestination') {
      // The focus is back on the page by then. What opens can take it from there, and return it.
      this.handle.afterClosed().subscribe(run);
      return true;
    }
    if (action === 'OpenSpace') {
      this.data.setCurrentSpace(id);
    } else if (action === 'SwitchToOrg' && id) {
      this.orgs.switchOrgs(id);
    } else {
      const chat =
        this.data.channelMap().get(id ?? '') ??
        (id && parentChannelId ? { id, parentChannelId, type: ChatTypes.Thread } : undefined);
      if (!chat) {
        return false;
      }
      this.handle.afterClosed().subscribe(leaveButton);
      void this.router.navigate(this.addresses.routeOf(chat));
    }
    this.bus.publish('CloseAdminPanel');
    return true;
  }
}

/** Takes the focus from the button that had it before, since the next keys are meant for the chat that opens. */
function leaveButton(): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && activeElement.matches('button, a')) {
    activeElement.blur();
  }
}

interface Listed {
  readonly text: string;
  readonly items: readonly GoToItem[];
}
