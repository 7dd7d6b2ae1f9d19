/*
 * Connects the files panel to the list that `ChannelFilesFacade` holds for the current
 * conversation. One effect opens and closes that list as the conversation changes, and computed
 * values turn its items, filter and loading status into rows and exclusive view states. Typed text
 * goes to the facade, which loads again after a pause; the panel compares the filter with the
 * query of the loaded items to know whether they are the answer. Text typed before the list exists
 * is kept here and handed over on opening.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';

import { PanelHeaderComponent } from '@client/chat/conversation/panels/panel-header.component';
import { ViewState } from '@client/chat/screen-state/conversation/view-state';
import { ChatReference, isChannel } from '@client/core/api/chat/chat-paths';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { TodayClock } from '@client/core/dates/today-clock';
import { fileSearch } from '@client/core/features/file-search';
import { EventUtils } from '@client/core/utils/event-utils';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Folder_Outline, Search } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { KeepRowFocusDirective } from '@client/ui-kit/scroll/keep-row-focus.directive';
import { ScrollIsNearEdgeDirective } from '@client/ui-kit/scroll/scroll-is-near-edge.directive';

import { LibraryFileStore } from '../library-store/library-file-store';
import { ChatCopy, groupFiles, nounOf } from './channel-file-row';
import { ChannelFileRowComponent } from './channel-file-row.component';
import { ChannelFilesFacade } from './channel-files.facade';

/** The side panel with every file of a conversation and its threads. */
@Component({
  selector: 'halvio-channel-files',
  imports: [
    ButtonComponent,
    ChannelFileRowComponent,
    InputFieldDirective,
    KeepRowFocusDirective,
    LoadStateComponent,
    LoaderComponent,
    PanelHeaderComponent,
    ScrollIsNearEdgeDirective,
  ],
  templateUrl: './channel-files.component.html',
  styleUrl: './channel-files.component.scss',
})
export class ChannelFilesComponent {
  private readonly view = inject(ViewState);
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly orgs = inject(OrgsFacade);
  private readonly clock = inject(TodayClock);
  private readonly library = inject(LibraryFileStore);
  private readonly lists = inject(ChannelFilesFacade);
  protected readonly fileSearch = fileSearch();
  protected readonly icons = { Folder_Outline, Search };

  /** Keeps its value when other fields of the conversation change, so that the list isn't opened again. */
  protected readonly channel = computed(
    () => {
      // Without a current conversation `id` is undefined, and so is the result, which the effect
      // in the constructor takes as nothing to open.
      const { id, spaceId, type } = this.view.currentChannel() ?? {};
      return id ? { id, spaceId, type } : undefined;
    },
    { equal: (a, b) => a?.id === b?.id && a?.spaceId === b?.spaceId && a?.type === b?.type },
  );
  protected readonly name = computed(() => this.view.currentChannel()?.name ?? '');
  protected readonly chat = computed((): ChatCopy => {
    const isOfSpace = isChannel(this.channel() ?? {});
    // A channel named "general" gets the label "#general". Other chats use their name unchanged.
    return { isChannel: isOfSpace, label: isOfSpace ? `#${this.name()}` : this.name() };
  });
  protected readonly noun = computed(() => nounOf(this.chat()));
  protected readonly isArchived = computed(() => Boolean(this.view.currentChannel()?.archivedDateTime));
  protected readonly canPin = computed(
    () => this.view.canPinInCurrentChannelOrThread() && !this.isArchived(),
  );
  protected readonly orgName = computed(
    () => this.orgs.orgsMap().get(this.auth.currentOrgId() ?? '')?.name ?? 'your organization',
  );

  private readonly entry = computed(() => this.lists.channels().get(this.channel()?.id ?? ''));
  private readonly pages = computed(() => this.lists.pagesFor(this.channel()?.id ?? ''));
  private readonly status = computed(() => this.pages()?.status());
  private readonly items = computed(() => this.entry()?.items ?? []);
  /** What was typed before the list of the conversation was there. */
  private readonly earlyFilter = signal('');
  /**
   * The text in the facade wins as soon as there is an entry, even if it is empty.
   */
  protected readonly filterText = computed(() => this.entry()?.filterText ?? this.earlyFilter());
  protected readonly filter = computed(() => this.filterText().trim());

  /** Whether the list was loaded with the current filter. Otherwise it isn't shown, since it would look like the result. */
  private readonly isAnswered = computed(() => this.entry()?.query === this.filter());
  /**
   * A failure counts here if there is no list for the current filter. With such a list,
   * `hasFailedMore` covers it.
   */
  protected readonly hasFailed = computed(() => !this.isAnswered() && this.status() === 'failed');
  /**
   * Also true during the typing pause. With "plan" typed over an unfiltered list, the filter is
   * "plan" while the query is still empty, so the old rows give way to the loader before any
   * request starts.
   */
  protected readonly isLoading = computed(() => !this.isAnswered() && !this.hasFailed());
  /**
   * The first page is being loaded again while a valid list is there, so that list can stay
   * visible.
   */
  protected readonly isRefreshing = computed(
    () => this.isAnswered() && this.status() === 'loading' && Boolean(this.pages()?.isAtStart()),
  );
  /**
   * What remains of loading with a valid list is a further page.
   */
  protected readonly isLoadingMore = computed(
    () => this.isAnswered() && this.status() === 'loading' && !this.isRefreshing(),
  );
  protected readonly hasFailedMore = computed(
    () => this.isAnswered() && this.status() === 'failed' && Boolean(this.pages()?.hasMore()),
  );

  /**
   * The plus sign means that more pages exist. One item gives "1 result in #general" if it is the
   * last, and "1+ results in #general" if not.
   */
  protected readonly results = computed(() => {
    const count = this.items().length;
    const hasMore = this.pages()?.hasMore();
    return `${count}${hasMore ? '+' : ''} result${count === 1 && !hasMore ? '' : 's'} in ${this.chat().label}`;
  });
  /**
   * Names and library entries that arrive late appear through regrouping, with no new request for
   * the list. In an archived conversation both rights to delete are off, even for owners and
   * admins.
   */
  protected readonly groups = computed(() =>
    groupFiles(this.items(), {
      today: this.clock.today(),
      currentUserId: this.auth.currentUserId(),
      canDeleteOwn: !this.isArchived(),
      canDeleteAny: !this.isArchived() && this.auth.currentUserIsOwnerOrAdmin(),
      library: this.library.fileMap(),
      userNames: this.users.userNameMap(),
      threadNames: this.view.currentChannelThreadSummaryMap(),
    }),
  );

  protected readonly keys = computed(() => this.groups().flatMap(({ rows }) => rows.map(({ key }) => key)));

  constructor() {
    // Pairs each `open` with a `close`, both when the conversation changes and when the panel is
    // destroyed. The facade counts open panels and relies on this.
    effect((onCleanup) => {
      const channel = this.channel();
      if (channel) {
        // `open` reads and clears `earlyFilter`. If that were tracked, typing would close the list
        // and open it again.
        untracked(() => this.open(channel));
        // Uses the captured conversation, since `this.channel()` may already be the next one when
        // the cleanup runs.
        onCleanup(() => this.lists.close(channel.id));
      }
    });
    effect(() => {
      // One person often sent several files, and the set asks for each id once.
      const senders = new Set(this.items().map(({ sentByUserId }) => sentByUserId));
      // Untracked, so that loaded users don't run this effect again.
      untracked(() => this.users.loadUsersByIds([...senders]));
    });
  }

  /**
   * The facade ignores text for a conversation without an entry, so until there is one the text
   * has to be kept here.
   */
  protected setFilter(text: string): void {
    if (this.entry()) {
      this.lists.setFilterText(this.channel()?.id ?? '', text);
    } else {
      this.earlyFilter.set(text);
    }
  }

  /** Escape clears the filter first. In an empty field it has the meaning that it has for the panel. */
  protected onEscape(event: Event): void {
    // Tests the untrimmed text, so a field with just spaces is cleared too. During input with an
    // IME, Escape belongs to the composition and must not clear the field.
    if (this.filterText() && !EventUtils.isComposing(event as KeyboardEvent)) {
      // Keeps the key from the panel, which would otherwise react to the same press.
      event.stopPropagation();
      this.setFilter('');
    }
  }

  protected retry(): void {
    this.lists.retry(this.channel()?.id ?? '');
  }

  protected loadMore(): void {
    void this.lists.loadNextPage(this.channel()?.id ?? '');
  }

  private open(channel: ChatReference): void {
    // Has to come before `setFilterText`, which needs the entry that is created here.
    this.lists.open(channel);
    if (this.earlyFilter()) {
      this.lists.setFilterText(channel.id, this.earlyFilter());
      this.earlyFilter.set('');
    }
  }
}
