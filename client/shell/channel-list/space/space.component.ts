import {
  CdkDrag,
  CdkDragDrop,
  CdkDragPlaceholder,
  CdkDragPreview,
  CdkDropList,
  CdkDropListGroup,
} from '@angular/cdk/drag-drop';
import { CdkContextMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { Features } from '@client/core/features/features';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { asideHolder } from '@client/ui-kit/aside/aside-holder';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { shownCommands } from '@client/ui-kit/commands/command-entry';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';
import { IconComponent, Plus, Settings_Filled } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { IsolateMenuStacksDirective } from '@client/ui-kit/menu/isolate-menu-stacks.directive';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { withDropped } from '@client/ui-kit/scroll/with-dropped';
import { InternalChat } from '@common/protocol/chat-records';

import { directMembers } from '../../direct-members';
import { ShellDialogs } from '../../dialogs/shell-dialogs';
import '../../shell-places';
import { ConversationMenuComponent } from '../conversation/conversation-menu.component';
import { SectionRows } from '../conversation-rows';
import { SectionComponent } from '../section/section.component';
import { SpaceSections } from '../section/space-sections';

/** The channel list of one space, or of direct messages. */
@Component({
  selector: 'halvio-space',
  imports: [
    ButtonComponent,
    CdkContextMenuTrigger,
    CdkDrag,
    CdkDragPlaceholder,
    CdkDragPreview,
    CdkDropList,
    CdkDropListGroup,
    ConversationMenuComponent,
    IconComponent,
    IsolateMenuStacksDirective,
    KeepFocusDirective,
    MatTooltip,
    MenuFocusDirective,
    SectionComponent,
    SpaceIconComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './space.component.html',
  styleUrl: './space.component.scss',
})
export class SpaceComponent {
  readonly space = input.required<ViewSpace>();
  /** True when the list is scrolled, so that the header shows a shadow. */
  readonly isScrolled = input(false);

  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly presence = inject(HalvioOnlineUserFacade);
  private readonly dialogs = inject(ShellDialogs);
  protected readonly holdAside = asideHolder();
  protected readonly icons = { Plus, Settings_Filled };

  protected readonly sections = new SpaceSections(this.space);
  protected readonly openChatId = this.data.openChannelId;
  protected readonly isDirect = computed(() => !this.space().id);
  private readonly commands = shownCommands(inject(Features).at('spaceCommands'), () => this.space());
  /** The command behind the heading; direct messages have none. */
  protected readonly settings = computed(() => (this.isDirect() ? undefined : this.commands()[0]));

  /** The chat whose row was clicked with the right button. */
  private readonly menuChatId = signal('');
  protected readonly menuChat = computed(() => this.data.channelMap().get(this.menuChatId()));

  private readonly directMembers = computed(() =>
    directMembers(this.space().sections.flatMap(({ channels }) => channels)),
  );

  constructor() {
    effect((onCleanup) => {
      const userIds = [...this.directMembers()];
      const timer = setTimeout(() => this.presence.loadUserPresences(userIds));
      onCleanup(() => clearTimeout(timer));
    });
  }

  protected create(): void {
    if (this.isDirect()) {
      this.dialogs.createDirectMessage();
    } else {
      this.dialogs.createChannel();
    }
  }

  /** Notes which row was clicked. Where there is no row, the menu stays closed. */
  protected chooseMenuChat({ target }: Event, menu: CdkContextMenuTrigger): void {
    const row = (target as Element).closest<HTMLElement>('[data-chat-id]');
    this.menuChatId.set(row?.dataset['chatId'] ?? '');
    menu.disabled = !row;
  }

  protected onSectionDrop({ item, currentIndex }: CdkDragDrop<unknown, unknown, SectionRows>): void {
    const shown = withDropped(this.sections.list(), item.data.id, currentIndex);
    const all = [...shown, ...this.sections.all().slice(shown.length)].map(({ id }) => id);
    // A toast reports the failure, and the old order returns.
    this.store.reorderSections(this.sections.kind(), all, this.space().id).catch(() => undefined);
  }

  protected async hide(chat: InternalChat): Promise<void> {
    try {
      await this.data.hideDirectChat(chat);
    } catch {
      return;
    }
    if (this.openChatId() === chat.id) {
      this.data.goToDefaultChannel();
    }
  }
}
