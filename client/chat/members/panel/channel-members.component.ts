/*
 * Lists who is in the current conversation, with a search and ways to write to somebody or to add
 * people. The rows follow from signals: memberships and user records become members, these are
 * split into teammates and connected users, and the half that is chosen is filtered by the search
 * text. An effect asks for the user records that the memberships refer to, and the rows are
 * computed again when the records arrive.
 */
import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { Component, computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';

import { newDirectMessage } from '@client/core/api/chat/chats-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { keepPageTitle } from '@client/core/router-state/keep-page-title';
import { PageTitleUtils } from '@client/core/router-state/page-title-utils';
import { StringUtils } from '@client/core/utils/string-utils';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UserStatusComponent } from '@client/orgs/user-status/user-status.component';
import { PersonLinesComponent } from '@client/orgs/users/person-lines.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { DirectMessage_Fill, Group_Fill, Search, UserAdd_Outline } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { Tab, TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { ThemeService } from '@client/ui-kit/theme/theme.service';
import { ChatTypes } from '@common/protocol/chat-enums';
import { Permission } from '@common/protocol/permission';

import { PanelHeaderComponent } from '../../conversation/panels/panel-header.component';
import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { ViewState } from '../../screen-state/conversation/view-state';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../store/halvio-facade';
import { MembersDialogs } from '../members-dialogs';
import { MemberMarksComponent } from '../roles/member-marks.component';
import { PanelMember, panelMembers, withWords } from './panel-members';

/** The panel with the members of a conversation. */
@Component({
  selector: 'halvio-channel-members',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    IdentityAvatarComponent,
    InputFieldDirective,
    LoadStateComponent,
    MemberMarksComponent,
    PanelHeaderComponent,
    PersonLinesComponent,
    TabGroupComponent,
    UserStatusComponent,
  ],
  templateUrl: './channel-members.component.html',
  styleUrl: './channel-members.component.scss',
})
export class ChannelMembersComponent {
  private readonly view = inject(ViewState);
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly users = inject(UsersFacade);
  private readonly connections = inject(OrgsFacade).activeExternalConnections;
  private readonly dialogs = inject(MembersDialogs);
  private readonly userId = inject(AuthFacade).currentUserId;

  protected readonly icons = { DirectMessage_Fill, Group_Fill, Search, UserAdd_Outline };
  protected readonly nobody = buildIdentityAvatar({});
  protected readonly avatars = this.users.identityAvatarMap;
  protected readonly attemptedIds = this.users.attemptedUserIdsMap;
  protected readonly online = inject(HalvioOnlineUserFacade).onlineStatus;
  protected readonly zibUserId = this.data.zibUserId;
  protected readonly zibFamily = inject(ThemeService).family;

  private readonly channel = this.view.currentChannel;
  protected readonly canEditMembers = inject(AuthFacade).hasScopedPermission(
    this.channel,
    Permission.UpdateChannelMembership,
  );

  /**
   * Empty until both the channel's memberships and the signed-in user are there, because
   * panelMembers needs that user to work out who can be written to.
   */
  private readonly members = computed(() =>
    panelMembers(this.channel()?.memberships, {
      me: this.users.currentUser(),
      users: this.users.usersMap(),
      connections: this.connections(),
    }),
  );
  private readonly connectedUsers = computed(() =>
    this.members().filter(({ user }) => user?.isConnectedUser),
  );
  /**
   * A member whose record hasn't arrived has no user and counts as a teammate, so a connected user
   * can move from this list to the other one once the record is there.
   */
  private readonly teammates = computed(() => this.members().filter(({ user }) => !user?.isConnectedUser));

  /**
   * Tabs exist only if there is a connected user. With 5 members of whom 2 are connected, the tabs
   * count 3 teammates and 2 connected users, and the title is just "Members". Without connected
   * users there are no tabs, and the title carries the count instead.
   */
  protected readonly tabs = computed((): readonly Tab[] => {
    const connected = this.connectedUsers().length;
    return connected
      ? [
          { alias: 'teammates', label: StringUtils.count(this.teammates().length, 'Teammate') },
          { alias: 'guests', label: StringUtils.count(connected, 'Connected user') },
        ]
      : [];
  });
  protected readonly title = computed(() =>
    this.tabs().length ? 'Members' : StringUtils.count(this.members().length, 'Member'),
  );
  /** Falls back to the teammates when the last connected user leaves. */
  protected readonly currentMode = linkedSignal<boolean, string>({
    source: () => this.tabs().length > 0,
    // While there are tabs, the former choice survives a change of their counts. Without tabs the
    // mode goes back to the teammates, and from there it starts again if tabs return.
    computation: (hasTabs, former) => (hasTabs && former?.value) || 'teammates',
  });
  protected readonly searchTerm = signal('');
  /**
   * Any mode but 'guests' shows the teammates, which are all members if nobody is connected. The
   * search narrows the rows alone: the counts in the tabs and the title ignore it.
   */
  protected readonly rows = computed(() =>
    withWords(this.currentMode() === 'guests' ? this.connectedUsers() : this.teammates(), this.searchTerm()),
  );
  /**
   * The role is part of the key, so a member whose role changes counts as a new row, not as the
   * same one.
   */
  protected readonly trackBy = (_: number, { id, role }: PanelMember) => `${id}-${role}`;

  /** A direct message with one other person is already the conversation with them. */
  private readonly offersMessages = computed(
    () => this.channel()?.type !== ChatTypes.Direct || this.members().length > 2,
  );
  /**
   * The id of the person with whom sendMessage is starting a conversation. It is set only while
   * that request runs.
   */
  protected readonly startingWith = signal('');

  constructor() {
    effect(() => {
      // Read inside the effect, so a change of channel or memberships asks again. People who have
      // left are included, as the list isn't filtered here.
      const ids = (this.channel()?.memberships ?? []).map(({ user }) => user.id);
      // Without untracked, signals that are read during loading would trigger this effect too, and
      // it could set itself off again.
      untracked(() => this.users.loadUsersByIds(ids));
    });
    if (inject(ChannelContext).isPrimary) {
      keepPageTitle(() => {
        // Without a channel the function gives undefined, not a title.
        const channel = this.channel();
        return channel && PageTitleUtils.nameMembersPage(channel.name);
      });
    }
  }

  /**
   * In a direct chat with 2 present members nobody can be messaged from here; with 3, the two
   * others can, as far as canDM allows it.
   */
  protected canMessage({ id, canDM }: PanelMember): boolean {
    return canDM && id !== this.userId() && this.offersMessages();
  }

  protected addMembers(): void {
    const channel = this.channel();
    if (channel) {
      this.dialogs.addToChannel(channel.id);
    }
  }

  protected sendMessage({ id }: PanelMember): void {
    // One conversation is started at a time: until the request has settled, further calls do
    // nothing, whoever they are for.
    if (!this.startingWith()) {
      this.startingWith.set(id);
      this.store
        .createChannel(newDirectMessage([id]))
        // A toast has reported the failure.
        .catch(() => undefined)
        .finally(() => this.startingWith.set(''));
    }
  }
}
