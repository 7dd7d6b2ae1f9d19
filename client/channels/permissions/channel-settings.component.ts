import { Component, inject, input } from '@angular/core';

import { ReactionGroup } from '@client/chat/conversation/message/reactions/reaction-groups';
import { ReactionComponent } from '@client/chat/conversation/message/reactions/reaction.component';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { SwitchComponent } from '@client/ui-kit/field/switch.component';
import { PostingPermission } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { GroupPermissionsComponent } from './group-permissions.component';
import { permittedPeople } from './permitted-people';
import { rulesForm } from './rules-form';

const rulesOf = (channel?: InternalChat) => ({
  groupsThatCanPost: channel?.groupsThatCanPost ?? PostingPermission.Everyone,
  userIdsThatCanPost: channel?.userIdsThatCanPost ?? [],
  userGroupIdsThatCanPost: channel?.userGroupIdsThatCanPost ?? [],
  groupsThatCanPostInThreads: channel?.groupsThatCanPostInThreads ?? null,
  userIdsThatCanPostInThreads: channel?.userIdsThatCanPostInThreads ?? [],
  userGroupIdsThatCanPostInThreads: channel?.userGroupIdsThatCanPostInThreads ?? [],
  groupsThatCanPin: channel?.groupsThatCanPin ?? PostingPermission.Everyone,
  userIdsThatCanPin: channel?.userIdsThatCanPin ?? [],
  userGroupIdsThatCanPin: channel?.userGroupIdsThatCanPin ?? [],
  areReactionsEnabled: channel?.areReactionsEnabled !== false,
});

const sampleReaction = (count: number, ...emojis: readonly string[]): ReactionGroup => ({
  baseName: emojis[0] ?? '',
  variants: emojis.map((emoji) => ({ emoji, userIds: [] })),
  totalCount: count,
  includesSelf: false,
});

/** The page that sets who may post and pin in a channel, and whether its messages can have reactions. */
@Component({
  selector: 'halvio-channel-settings',
  imports: [GroupPermissionsComponent, ReactionComponent, SwitchComponent],
  templateUrl: './channel-settings.component.html',
  styleUrl: './permission-page.scss',
})
export class ChannelSettingsComponent {
  readonly channel = input.required<InternalChat>();

  private readonly store = inject(HalvioFacade);
  protected readonly canEdit = inject(AuthFacade).hasScopedPermission(this.channel, Permission.EditChannel);
  protected readonly people = permittedPeople(this.channel);

  protected readonly rules = rulesForm(this.channel, rulesOf, this.store.updateChannelDetails);

  protected readonly sample = [
    sampleReaction(1, ':grinning:'),
    sampleReaction(3, ':sunglasses:'),
    sampleReaction(8, ':+1::skin-tone-2:', ':+1::skin-tone-4:', ':+1::skin-tone-6:'),
  ];
}
