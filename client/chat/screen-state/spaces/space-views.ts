import { Signal, computed, inject, linkedSignal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { EmbeddedPage } from '@client/core/environment/embedded-page';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';

import { HalvioFacade } from '../../store/halvio-facade';
import { ChatSectionUtils, SectionIndex, Unreads, ViewSpace, indexSections } from '../chat-section-utils';
import { keepingUnchanged, viewSpaces } from './space-list';

/**
 * The person's spaces with their sections, chats and unread sums. Sections are worked out when chats or sections
 * change, sums when something is read or written; what comes out the same stays the same record.
 */
export class SpaceViews {
  private readonly store = inject(HalvioFacade);
  private readonly auth = inject(AuthFacade);
  private readonly orgs = inject(OrgsFacade);

  private readonly sections = linkedSignal<SectionIndex, SectionIndex>({
    source: () => {
      const chats = this.store.channels().filter(({ id }) => !this.store.isHidden(id));
      return indexSections(this.store.sections(), chats, this.auth.currentUserId());
    },
    computation: (index, previous) =>
      new Map(
        [...index].map(([place, views]) => [
          place,
          keepingUnchanged(views, previous?.value.get(place), ({ id }) => id),
        ]),
      ),
  });

  private readonly unreads = computed((): Unreads => ({
    byChat: this.store.unreadsMap(),
    inThreads: this.store.childUnreadsMap(),
  }));

  /** Direct messages first, for those who may write some. */
  private readonly list = linkedSignal<readonly ViewSpace[], readonly ViewSpace[]>({
    source: () => this.build(),
    computation: (spaces, previous) => keepingUnchanged(spaces, previous?.value, ({ id }) => id),
  });
  readonly spaces = this.list.asReadonly();
  readonly spaceMap = computed(() => new Map(this.spaces().map((space) => [space.id ?? '', space])));

  /** What is unread in the person's other orgs. An embed leaves it out, because nothing there leads to another org. */
  private readonly elsewhere = inject(EmbeddedPage) ? () => [] : this.store.externalUnreads;
  readonly unreadMessagesCount = computed(
    () =>
      sumOf(this.spaces(), ({ unreadCount }) => unreadCount) +
      sumOf(this.elsewhere(), ({ unreadMessages }) => unreadMessages),
  );
  readonly unreadMentionsCount = computed(
    () =>
      sumOf(this.spaces(), ({ mentionCount }) => mentionCount) +
      sumOf(this.elsewhere(), ({ unreadMentions }) => unreadMentions),
  );

  constructor(private readonly canSendDMs: Signal<boolean>) {}

  private build(): readonly ViewSpace[] {
    const userId = this.auth.currentUserId();
    if (!userId) {
      return [];
    }
    const [sections, unreads] = [this.sections(), this.unreads()];
    const order = this.store.orgHalvioUserSettings();
    const spaces = viewSpaces(this.store.spaces(), userId, order, sections, unreads);
    if (!this.canSendDMs()) {
      return spaces;
    }
    const direct = sections.get('') ?? [];
    // Apps show their empty section only where there are apps to write to.
    const shown = this.orgs.hasEnabledOAuthApps() ? direct : ChatSectionUtils.withoutEmptyApps(direct);
    return [ChatSectionUtils.createDMPseudoSpace(shown, unreads), ...spaces];
  }
}

function sumOf<Item>(items: readonly Item[], read: (item: Item) => number | undefined): number {
  return items.reduce((sum, item) => sum + (read(item) ?? 0), 0);
}
