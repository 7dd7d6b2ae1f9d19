import {
  CdkDrag,
  CdkDragDrop,
  CdkDragHandle,
  CdkDragPlaceholder,
  CdkDragPreview,
  CdkDropList,
} from '@angular/cdk/drag-drop';
import { CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, effect, inject, input, output, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Features } from '@client/core/features/features';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DragKeysDirective } from '@client/ui-kit/scroll/drag-keys.directive';
import { Chevron_Down, Close_Medium, Grab, IconComponent, Overflow } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { CollapseComponent } from '@client/ui-kit/motion/collapse.component';
import { ConversationKind } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import '../../shell-places';
import { ChatDropsDirective } from '../conversation/chat-drops.directive';
import { ChatLinkDirective } from '../conversation/chat-link.directive';
import { ConversationRowComponent } from '../conversation/conversation-row.component';
import { SectionRows } from '../conversation-rows';
import { SectionMenuComponent } from './section-menu.component';
import { SpaceSections } from './space-sections';

/** The number of rows that are drawn at first; more than fit into a tall window. */
const ROWS_AT_ONCE = 60;

/** A section of the channel list: its heading, and its chats unless it is collapsed. */
@Component({
  selector: 'halvio-section',
  imports: [
    ButtonComponent,
    CdkDrag,
    CdkDragHandle,
    CdkDragPlaceholder,
    CdkDragPreview,
    CdkDropList,
    CdkMenuTrigger,
    ChatDropsDirective,
    ChatLinkDirective,
    CollapseComponent,
    ConversationRowComponent,
    IconComponent,
    MatTooltip,
    DragKeysDirective,
    SectionMenuComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './section.component.html',
  styleUrl: './section.component.scss',
})
export class SectionComponent {
  readonly content = input.required<SectionRows>();
  readonly sections = input.required<SpaceSections>();
  /** The chat that the address names. */
  readonly openChatId = input.required<string | undefined>();

  readonly hideChat = output<InternalChat>();
  /** Emitted when one of the section's menus opens or closes. */
  readonly menuToggled = output<boolean>();

  private readonly store = inject(HalvioFacade);
  private readonly bus = inject(ServiceBus);
  private readonly settingsPages = inject(Features).at('settingsPages');
  protected readonly icons = { Chevron_Down, Close_Medium, Grab, Overflow };

  protected readonly section = computed(() => this.content().section);
  /** The number of rows that are drawn. A long list grows turn by turn, so that it never blocks the page. */
  private readonly rowCount = signal(ROWS_AT_ONCE);
  protected readonly rows = computed(() => this.content().rows.slice(0, this.rowCount()));
  protected readonly isChannels = computed(() => this.section().type === ConversationKind.Channel);
  protected readonly hasMenu = computed(() => {
    const { isAppsSection, isDefault } = this.section();
    return !isAppsSection && (!isDefault || this.sections().canCreate());
  });
  protected readonly badge = computed(() => {
    const { mentionCount } = this.content();
    return mentionCount > 99 ? '99+' : mentionCount;
  });
  protected readonly canConnectApps = computed(() =>
    this.settingsPages().some(({ id }) => id === 'connected-apps'),
  );
  protected readonly bodyId = computed(() => `section-${this.section().id}`);

  constructor() {
    effect((onCleanup) => {
      if (this.rowCount() < this.content().rows.length) {
        const timer = setTimeout(() => this.rowCount.update((count) => count + ROWS_AT_ONCE));
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  protected readonly canEnter = (
    { data: chatId }: CdkDrag<string>,
    { data: sectionId }: CdkDropList<string>,
  ) => this.sections().canEnter(chatId, sectionId);

  protected onChannelDrop(drop: CdkDragDrop<string, string, string>): void {
    this.sections().move(drop.item.data, drop.previousContainer.data, drop.container.data);
  }

  protected toggle(): void {
    const { id, isCollapsed } = this.section();
    // A toast tells of a failure.
    this.store.updateSectionCollapsed(id, !isCollapsed).catch(() => undefined);
  }

  protected connectApps(): void {
    this.bus.publish('OpenAccountSettings', { page: 'connected-apps' });
  }
}
