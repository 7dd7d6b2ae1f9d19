import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { SectionsApi } from '@client/core/api/chat/sections-api';
import { withMerged, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { ConversationKind } from '@common/protocol/chat-enums';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { withTrimmedName } from '../trimmed-name';
import { PendingSectionChanges } from './pending-changes';
import {
  SectionList,
  SectionListChange,
  chatMovedTo,
  isCatchAllDefaultSection,
  sectionCollapsed,
  sectionName,
  sectionsOrdered,
} from './section-rules';

/** The sections of the person's own left bar. */
export class Sections {
  private readonly api = inject(SectionsApi);
  private readonly commands: StoreCommands;
  /** New sections, as far as their events haven't brought them. */
  private readonly created: Loader<string>;

  constructor(
    private readonly store: ChatStore,
    private readonly pending: PendingSectionChanges,
  ) {
    this.commands = new StoreCommands(store);
    this.created = store.loader({
      read: ([id = '']) => this.api.sections.getById(id),
      held: (id) => store.state.sections().entityMap.get(id),
      write: (section) => this.change((sections) => withMerged(sections, [section])),
      mostKeys: 1,
    });
  }

  readonly socketHandlers: ServerEventHandlers = {
    ChatSectionCreated: ({ sectionId, sectionType, type: _event, ...fields }) => {
      const section = { ...fields, id: sectionId, type: sectionType };
      this.change((sections) => withMerged(sections, [{ ...section, name: sectionName(section) }]));
    },
    ChatSectionUpdated: ({ sectionId, isCollapsed, name, chatIds }) =>
      this.change((sections) =>
        withReplaced(sections, sectionId, (section) =>
          isCatchAllDefaultSection(section)
            ? { ...section, isCollapsed }
            : { ...section, isCollapsed, name, chatIds },
        ),
      ),
    ChatSectionRemoved: ({ sectionId }) => {
      this.created.changed(sectionId);
      this.change((sections) => withoutIds(sections, [sectionId]));
    },
    ChatSectionReordered: ({ sectionIds }) => this.change(sectionsOrdered(sectionIds)),
  };

  /** Resolves to the new section's id when the section is in the store. */
  readonly createSection = async (
    name: string,
    type: ConversationKind,
    spaceId?: string,
  ): Promise<string | undefined> => {
    const section = withTrimmedName({ name, type, spaceId });
    const id = await this.commands.run({
      send: (asSender) =>
        this.commands.create(asSender, {
          post: () => this.api.sections.post(section),
          known: this.store.state.sections().entities,
          readAll: () => this.api.sections.get(),
          isMeant: (one) =>
            one.name === section.name && one.type === type && (one.spaceId ?? '') === (spaceId ?? ''),
        }),
      failure: 'There was an error creating this section',
    });
    if (id) {
      await this.created.load(id);
    }
    return id;
  };

  readonly renameSection = async (id: string, newName: string): Promise<void> => {
    const name = newName.trim();
    await this.commands.run({
      send: () => this.api.sections.patch(id, { name }),
      done: () => this.change((sections) => withReplaced(sections, id, (section) => ({ ...section, name }))),
      failure: 'There was an error renaming this section',
    });
  };

  readonly updateSectionCollapsed = (id: string, isCollapsed: boolean): Promise<void> =>
    this.showAtOnce(
      sectionCollapsed(id, isCollapsed),
      () => this.api.sections.patch(id, { isCollapsed }),
      'There was an error updating this section',
    );

  readonly deleteSection = async (id: string): Promise<void> => {
    await this.commands.run({
      send: () => this.api.sections.delete(id),
      done: () => this.change((sections) => withoutIds(sections, [id])),
      failure: 'There was an error deleting this section',
    });
  };

  /** A toast reports how it ends, so its failure isn't passed on. */
  readonly moveChannelBetweenSections = async (
    chatId: string,
    fromSectionId: string,
    toSectionId: string,
  ): Promise<void> => {
    await this.showAtOnce(
      chatMovedTo(chatId, toSectionId),
      async ({ entityMap }) => {
        // The service takes the chat out of its former section by itself.
        const sent = [toSectionId, fromSectionId]
          .map((id) => entityMap.get(id))
          .find((section) => section && !isCatchAllDefaultSection(section));
        if (sent) {
          await this.api.sections.patch(sent.id, { chatIds: sent.chatIds });
        }
      },
      'There was an error moving this conversation',
    ).catch(() => undefined);
  };

  readonly reorderSections = (
    type: ConversationKind,
    sectionIds: readonly string[],
    spaceId?: string,
  ): Promise<void> =>
    this.showAtOnce(
      sectionsOrdered(sectionIds),
      () => this.api.reorderSections(type, sectionIds, spaceId),
      'There was an error reordering the sections.',
    );

  /** A toast tells of a failure, and the former state returns. */
  private async showAtOnce(
    change: SectionListChange,
    send: (sections: SectionList) => Promise<unknown>,
    failure: string,
  ): Promise<void> {
    await this.commands.run({ send: () => this.pending.run(change, send), failure });
  }

  private change(change: SectionListChange): void {
    patchState(this.store.state, ({ sections }) => ({ sections: change(sections) }));
    this.pending.settle();
  }
}
