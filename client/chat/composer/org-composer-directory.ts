import { InjectionToken, Service, inject } from '@angular/core';

import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { PrincipalMatches } from '@client/orgs/principals/principal-matches';
import { OrgUser } from '@client/orgs/users/org-user';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { SlashCommand } from '@common/protocol/org-records';
import { UserGroup } from '@common/protocol/people-records';

import { ChannelMentionGroupsFacade, asUserGroup } from '../mentions/channel-mention-groups.facade';
import { ChannelMentionResolver } from '../mentions/channel-mention-resolver';
import { HalvioDataState } from '../screen-state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';
import { ComposerDirectory, GroupMatch, OfferedCommand, SlashCommands } from './composer-directory';

/** Answers composers from the stores of the client. */
@Service()
export class OrgComposerDirectory implements ComposerDirectory {
  private readonly orgs = inject(OrgsFacade);
  private readonly users = inject(UsersFacade);
  private readonly groups = inject(UserGroupsFacade);
  private readonly channelGroups = inject(ChannelMentionGroupsFacade);
  private readonly chats = inject(HalvioDataState).channelMap;
  private readonly store = inject(HalvioFacade);
  private readonly matches = inject(PrincipalMatches);

  readonly people = this.users.usersMap;
  readonly channelResolutions = inject(ChannelMentionResolver).resolutions;
  readonly customEmojis = inject(CustomEmojisFacade).customEmojiMap;

  readonly slashCommands: SlashCommands = {
    of: (chatId) =>
      (chatId ? this.store.channelSlashCommands(chatId) : this.store.slashCommands())?.map((command) =>
        this.toOffer(command),
      ),
    load: (chatId) => (chatId ? this.store.loadChannelSlashCommands(chatId) : this.store.loadSlashCommands()),
    run: (chatId, command, text) => this.store.invokeSlashCommand(chatId, { command, text }),
  };

  personMatch(person: OrgUser): MentionMatch {
    const match = this.matches.ofUser(person);
    // Somebody without a name is already shown by the address, which needn't stand there twice.
    return match.secondaryValue === person.displayName ? { ...match, secondaryValue: undefined } : match;
  }

  groupsOf(chatId: string): GroupMatch[] {
    const groups = this.channelGroups.channelGroupsMap().get(this.channelOf(chatId))?.groups ?? [];
    return groups
      .filter(({ representedMemberUserIds }) => representedMemberUserIds.length > 0)
      .map((group) => this.groupMatch(this.groups.groupsMap().get(group.id) ?? asUserGroup(group)));
  }

  loadGroups(chatId: string): Promise<unknown> | undefined {
    this.orgs.ensureExternalConnectionsLoaded();
    const loads = [
      this.groups.loadedGroups() ? undefined : this.groups.loadGroups(),
      this.channelGroups.ensureLoaded(this.channelOf(chatId)),
    ].filter((load) => load !== undefined);
    return loads.length ? Promise.allSettled(loads) : undefined;
  }

  private toOffer({ command, description, handlerType, ...app }: SlashCommand): OfferedCommand {
    const { integrationName: name = '', integrationIcon: icon, integrationAvatarColor: avatarColor } = app;
    const photoUrl = /^(?:https?:)?\/\//.test(icon ?? '') ? icon : undefined;
    const integration = this.orgs.integrationsMap().get(app.integrationId ?? '') ?? {
      name,
      icon,
      avatarColor,
      botUser: { photoUrl },
    };
    const match = UserGroupUtils.identityToMentionFields(buildIdentityAvatar({ integration }));
    return { command, description, match, isOfClient: handlerType === 'Client' };
  }

  private channelOf(chatId: string): string {
    return this.chats().get(chatId)?.parentChannelId ?? chatId;
  }

  private groupMatch(group: UserGroup): GroupMatch {
    return { ...this.matches.ofGroup(group), id: group.id, value: group.name };
  }
}

export const COMPOSER_DIRECTORY = new InjectionToken<ComposerDirectory>('composer directory', {
  factory: () => inject(OrgComposerDirectory),
});
