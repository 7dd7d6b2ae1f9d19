import { Component, computed, inject, input } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Features } from '@client/core/features/features';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { shownCommands } from '@client/ui-kit/commands/command-entry';
import { Edit_Outline, UserAdd_Outline } from '@client/ui-kit/icons';
import { InternalChat } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { MembersDialogs } from '../../members/members-dialogs';
import '../conversation-commands';

/** The buttons at the beginning of a channel, for what whoever looks after it can do first. */
@Component({
  selector: 'halvio-welcome-buttons',
  imports: [ButtonComponent],
  template: `
    @if (canEditMembers()) {
      <button
        class="vyn-button vyn-secondary"
        [icon]="icons.UserAdd_Outline"
        (click)="dialogs.addToChannel(channel().id)"
      >
        Add Members
      </button>
    }
    @if (canEditChannel() && settings(); as settings) {
      <button class="vyn-button vyn-secondary" [icon]="icons.Edit_Outline" (click)="settings.run()">
        Edit Channel
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
    }

    :host(:has(button)) {
      margin-top: 16px;
    }
  `,
})
export class WelcomeButtonsComponent {
  readonly channel = input.required<InternalChat>();

  private readonly auth = inject(AuthFacade);
  protected readonly dialogs = inject(MembersDialogs);
  protected readonly icons = { Edit_Outline, UserAdd_Outline };

  protected readonly canEditMembers = this.auth.hasScopedPermission(
    this.channel,
    Permission.UpdateChannelMembership,
  );
  protected readonly canEditChannel = this.auth.hasScopedPermission(this.channel, Permission.EditChannel);
  private readonly commands = shownCommands(inject(Features).at('conversationCommands'), () =>
    this.channel(),
  );
  protected readonly settings = computed(() => this.commands()[0]);
}
