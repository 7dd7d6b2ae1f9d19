import { Service, computed, effect, inject, untracked } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BaseFacade } from '@client/core/facade/base-facade';
import { Commands } from '@client/core/facade/commands';
import { Feedback } from '@client/core/feedback/feedback';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { ServerEvents } from '@client/core/socket/server-events';
import { withoutKey } from '@client/core/utils/without-key';
import { isPeopleOnlyAudience } from '@client/orgs/audience/call-room-audience';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { CallRoom, CallRoomPatch, NewCallRoom } from '@common/protocol/call-room-records';

import { CallRoomsApi } from '../api/call-rooms-api';
import { activeCallParticipantIds } from './active-participants';
import { mayCreateRooms } from './creator-rights';
import { isConfirmed } from './is-confirmed';
import { RoomJoining } from './room-joining';
import { callRoomErrorText } from './room-texts';

interface CallRoomsState {
  readonly hasLoaded: boolean;
  readonly roomMap: ReadonlyMap<string, CallRoom>;
}

/** The answers for a room that is no longer there for this person. */
const GONE: readonly number[] = [403, 404, 410];

/** The call rooms of the current org that the person may join. */
@Service()
export class CallRoomFacade extends BaseFacade<CallRoomsState> {
  private readonly api = inject(CallRoomsApi);
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly groups = inject(CurrentUserGroupsFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly location = inject(LocationConfigService);
  private readonly joining = inject(RoomJoining);
  private readonly feedback = inject(Feedback);
  private readonly commands = new Commands(this.generation);

  readonly state = this.initState({ hasLoaded: false, roomMap: new Map() });
  readonly isVisitorsEnabled = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableCallVisitors);

  private readonly list = this.loader<string, readonly CallRoom[]>({
    read: () => this.api.getCallRooms(),
    write: (rooms) =>
      patchState(this.state, { hasLoaded: true, roomMap: new Map(rooms.map((room) => [room.id, room])) }),
  });
  private readonly single = this.loader<string, CallRoom | undefined>({
    read: ([id = '']) => this.api.getCallRoom(id).catch(nothingIfGone),
    write: (room, [id = '']) => (room ? this.keep(room) : this.drop(id)),
    held: (id) => this.state.roomMap().get(id),
    mostKeys: 1,
  });

  readonly hasLoaded = this.state.hasLoaded;
  readonly loadFailed = computed(() => !this.hasLoaded() && this.list.status() === 'failed');
  /** The newest first. */
  readonly rooms = computed(() =>
    [...this.state.roomMap().values()]
      .filter(({ revokedDateTime }) => !revokedDateTime)
      .sort((a, b) => b.createdDateTime.localeCompare(a.createdDateTime)),
  );
  readonly canCreate = computed(() => {
    const [settings, user] = [this.orgs.callRoomCreatorSettings(), this.users.currentUser()];
    const [roles, groupIds] = [this.auth.currentUserRoles(), this.groups.groupIds()];
    return !!settings && !!user && mayCreateRooms(settings, { user, roles, groupIds });
  });

  constructor() {
    super();
    inject(ServerEvents).on({
      CallRoomCreated: ({ callRoom }) => {
        // The person's own new room is there already.
        if (!this.state.roomMap().has(callRoom.id)) {
          this.onChange(callRoom);
        }
      },
      CallRoomUpdated: ({ callRoom }) => this.onChange(callRoom),
      CallRoomRevoked: ({ callRoom }) => this.drop(callRoom.id),
      CallRoomAccessRemoved: ({ callRoomId }) => this.drop(callRoomId),
    });
    this.on('SocketConnected', () => this.initData());
    effect(() => this.loadPeople());
  }

  /** Nothing is read before somebody wants to see the rooms. */
  override initData(): void {
    if (untracked(this.hasLoaded)) {
      void this.list.refresh();
    }
  }

  /** Never rejects; `loadFailed` tells whether it worked. */
  loadRooms(force = false): Promise<void> {
    return force ? this.list.refreshOrJoin() : this.list.load();
  }

  /** Creates a room. Resolves to nothing when the room was made but couldn't be read yet. */
  async createCallRoom(room: NewCallRoom): Promise<CallRoom | undefined> {
    const id = await this.api.createCallRoom(room);
    if (!id) {
      throw new Error('Call room created without a Location id');
    }
    return this.readAgain(id);
  }

  async updateCallRoom(id: string, changes: CallRoomPatch): Promise<void> {
    await this.api.updateCallRoom(id, changes);
    await this.readAgain(id);
  }

  /** Asks first, and tells whether the room is deleted. */
  async confirmAndRevoke({ id, name }: CallRoom): Promise<boolean> {
    const isMeant = await isConfirmed(this.feedback, {
      title: `Delete “${name?.trim() || 'this call room'}”?`,
      message:
        "The link will stop working for everyone and the room will be removed from the list. This can't be undone.",
      dangerButton: 'Delete',
    });
    return (
      isMeant &&
      this.commands.works({
        send: () => this.revokeCallRoom(id),
        success: 'Call room deleted',
        explain: (error) => callRoomErrorText(error, 'Could not delete call room'),
      })
    );
  }

  async revokeCallRoom(id: string): Promise<void> {
    const belongs = this.generation.ofCommand();
    await this.api.revokeCallRoom(id);
    if (belongs()) {
      this.drop(id);
    }
  }

  /** Asks first if that ends another call. Never rejects: a toast tells of a failure. */
  async joinCallRoom(id: string): Promise<void> {
    if (await this.joining.confirmLeaveCurrentCall(id, this.state.roomMap().get(id)?.name)) {
      await this.joining.enter(id);
    }
  }

  /** The link to share. */
  buildJoinUrl({ id, joinUrl }: CallRoom): string {
    const { callRoomBase, prNumber, isLocalhost, electronProtocol } = this.location;
    const local = `${callRoomBase}/${encodeURIComponent(id)}`;
    if (prNumber) {
      return `${local}?electron_protocol=${electronProtocol}`;
    }
    return isLocalhost || !joinUrl ? local : joinUrl;
  }

  private onChange({ id, orgId }: { readonly id: string; readonly orgId?: string }): void {
    const currentOrgId = this.auth.currentOrgId();
    if (orgId && currentOrgId && orgId !== currentOrgId) {
      return;
    }
    if (this.hasLoaded()) {
      void this.single.refresh(id);
    } else {
      this.list.changed();
    }
  }

  private async readAgain(id: string): Promise<CallRoom | undefined> {
    await this.single.refresh(id);
    return this.state.roomMap().get(id);
  }

  /** Puts a room into the store. A list on its way may be older, and is read again. */
  private keep(room: CallRoom): void {
    patchState(this.state, ({ roomMap }) => ({ roomMap: new Map(roomMap).set(room.id, room) }));
    this.list.changed();
  }

  /** Removes a room. Lists and answers about it that are on their way are older than this. */
  private drop(id: string): void {
    patchState(this.state, ({ roomMap }) => ({
      roomMap: withoutKey(roomMap, id),
    }));
    this.single.changed(id);
    this.list.changed();
  }

  /** Loads the people in the calls, and the creators of rooms that name nobody else who could be shown. */
  private loadPeople(): void {
    const attempted = this.users.attemptedUserIdsMap();
    const wanted = this.rooms().flatMap((room) => [
      ...activeCallParticipantIds(room.activeCall),
      ...(isPeopleOnlyAudience(room) ? [room.createdByUserId] : []),
    ]);
    const missing = [...new Set(wanted)].filter((id) => !attempted.has(id));
    if (missing.length) {
      untracked(() => this.users.loadUsersByIds(missing));
    }
  }
}

function nothingIfGone(error: unknown): undefined {
  if (isHttpErrorResponse(error) && GONE.includes(error.status)) {
    return undefined;
  }
  throw error;
}
