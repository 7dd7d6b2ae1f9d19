import { inject } from '@angular/core';

import { NewSpace, SpacesApi } from '@client/core/api/chat/spaces-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { SpaceMembershipRole } from '@common/protocol/chat-enums';
import { Space } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { withTrimmedName } from '../trimmed-name';
import { withNews } from '../with-news';
import { SpaceChanges } from './space-changes';

/** What people do with spaces. */
export class SpaceCommands {
  private readonly api = inject(SpacesApi);
  private readonly auth = inject(AuthFacade);
  private readonly commands: StoreCommands;

  constructor(
    private readonly store: ChatStore,
    private readonly changes: SpaceChanges,
  ) {
    this.commands = new StoreCommands(store);
  }

  /** Resolves to the new space's id when the space is in the store. */
  readonly createSpace = async (asked: NewSpace): Promise<string | undefined> => {
    const space = withTrimmedName(asked);
    const me = this.auth.currentUserId();
    const id = await this.commands.run({
      send: (asSender) =>
        this.commands.create(asSender, {
          post: () => this.api.spaces.post(space),
          known: this.store.state.spaces().entities,
          readAll: () => this.api.spaces.get(),
          isMeant: ({ name, memberships }) =>
            name === space.name &&
            !!memberships?.some(({ user, role }) => user.id === me && role === SpaceMembershipRole.Owner),
        }),
      failure: 'There was an error creating the space.',
    });
    if (id) {
      // The space exists even if it can't be read back now; an event brings it later.
      await this.changes.loadSpace(id);
    }
    return id;
  };

  /** Changes the named fields; all others stay as they are. */
  readonly updateSpace = async (asked: Partial<Space> & { id: string }): Promise<void> => {
    const change = withTrimmedName(asked);
    const before = this.store.space(change.id);
    if (!before) {
      // A form may save its last change after the person has lost the space.
      return;
    }
    const { iconEmoji, iconColor } = change;
    // A chosen colour or symbol replaces the picture.
    const dropsPicture = iconEmoji !== undefined || iconColor !== undefined;
    await this.commands.run({
      send: () => this.api.spaces.patch(change.id, change),
      success: 'Space updated successfully.',
      failure: 'There was an error updating the space.',
      done: () =>
        this.store.patchSpace(change.id, (space) => {
          const changed = { ...space, ...change, ...(dropsPicture && { hasIconImage: false }) };
          // Events may have brought a later change of somebody else before this answer.
          return withNews(changed, space, before);
        }),
    });
  };

  readonly archiveSpace = async (spaceId: string): Promise<void> => {
    await this.store.closing.during([spaceId], () =>
      this.commands.run({
        send: () => this.api.archiveSpace(spaceId),
        failure: 'There was an error archiving the space.',
        done: () => this.changes.gone(spaceId),
      }),
    );
  };
}
