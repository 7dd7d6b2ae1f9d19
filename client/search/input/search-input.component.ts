import { Component, DestroyRef, computed, effect, inject, output, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { MatTooltip } from '@angular/material/tooltip';
import { switchMap, timer } from 'rxjs';

import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { PERSON_FIELDS } from '@client/orgs/users/person-fields';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DateRange } from '@client/ui-kit/date-time/date/date-range';
import { DateRangePickerComponent } from '@client/ui-kit/date-time/date/date-range-picker.component';
import { rangeOf, timesOf } from '@client/ui-kit/date-time/date/range-times';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SelectOnShowDirective } from '@client/ui-kit/field/select-on-show.directive';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

import { ChosenFilter } from '../state/search-filter';
import { SearchState } from '../state/search-state';
import { availableChannels, availableSpaces, availableUsers, shouldIncludeDMs } from './search-options';

const TYPING_PAUSE_MS = 500;
const NOBODY = buildIdentityAvatar({});

/** The field for the text with the filters below it. Every change is emitted as a whole filter. */
@Component({
  selector: 'halvio-search-input',
  imports: [
    ButtonComponent,
    ChannelIconComponent,
    DateRangePickerComponent,
    IdentityAvatarComponent,
    InputFieldDirective,
    MatTooltip,
    ReactiveFormsModule,
    SelectComponent,
    SelectOnShowDirective,
    SpaceIconComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './search-input.component.html',
  styleUrl: './search-input.component.scss',
})
export class SearchInputComponent {
  readonly filterChange = output<ChosenFilter>();

  private readonly data = inject(HalvioDataState);
  private readonly users = inject(UsersFacade);
  private readonly search = inject(SearchState);
  private readonly stored = this.search.searchFilter;
  protected readonly personFields = [...PERSON_FIELDS, 'jobTitle'];
  protected readonly zibUserId = this.data.zibUserId;
  protected readonly zibFamily = inject(ThemeService).family;

  protected readonly form = new FormGroup({
    searchText: new FormControl('', { nonNullable: true }),
    fromUserIds: new FormControl<readonly string[]>([], { nonNullable: true }),
    spaceIds: new FormControl<ChosenFilter['spaceIds']>([], { nonNullable: true }),
    channelIds: new FormControl<readonly string[]>([], { nonNullable: true }),
  });
  protected readonly dateRange = signal<DateRange | undefined>(undefined);

  // The lists follow the search that runs, not choices that still wait in the form.
  protected readonly availableUsers = computed(() =>
    availableUsers(this.users.users(), this.stored(), this.data.spaces(), this.data.channelMap()),
  );
  protected readonly availableChannels = computed(() =>
    availableChannels(this.data.channels(), this.stored(), this.data.channelMap()),
  );
  protected readonly availableSpaces = computed(() =>
    availableSpaces(this.data.spaces(), this.stored(), this.availableChannels(), this.data.channelMap()),
  );
  protected readonly filtersHaveValue = computed(() => {
    const { fromUserIds, spaceIds, channelIds, fromDateTime, toDateTime } = this.stored();
    return (
      fromUserIds.length + spaceIds.length + channelIds.length > 0 || Boolean(fromDateTime && toDateTime)
    );
  });

  /** What this field emitted last. Another stored filter comes from elsewhere and has to be shown here. */
  private emitted: ChosenFilter | undefined;
  private lastText = '';
  /** Whether the same person is still signed in to the same org as when the last change was made. */
  private belongs = () => false;

  constructor() {
    effect(() => {
      const filter = this.stored();
      if (filter !== this.emitted) {
        untracked(() => this.show(filter));
      }
    });
    this.form.valueChanges
      .pipe(
        // A newer change replaces the waiting one, and with it the time to wait.
        switchMap(({ searchText = '' }) => {
          this.belongs = this.search.generation.ofCommand();
          const isTyped = searchText !== this.lastText;
          this.lastText = searchText;
          return timer(isTyped ? TYPING_PAUSE_MS : 0);
        }),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.updateFilter());
    // Keeps a search that still waits for the pause, for when the person comes back.
    inject(DestroyRef).onDestroy(() => {
      const filter = this.chosenFilter();
      if (filter.searchText !== this.stored().searchText && this.belongs()) {
        this.search.updateFilters(filter);
      }
    });
  }

  updateSearchText(searchText: string): void {
    this.form.patchValue({ searchText });
  }

  protected avatarOf(userId: string) {
    return this.users.identityAvatarMap().get(userId) ?? NOBODY;
  }

  protected isLoadingUser(userId: string): boolean {
    return !this.users.attemptedUserIdsMap().has(userId);
  }

  protected clearFilters(): void {
    this.dateRange.set(undefined);
    this.form.reset({ searchText: this.form.getRawValue().searchText });
  }

  protected updateDateRange(range: DateRange | undefined): void {
    this.dateRange.set(range);
    this.updateFilter();
  }

  private chosenFilter(): ChosenFilter {
    const choice = this.form.getRawValue();
    const includeDms = shouldIncludeDMs(choice, this.data.channelMap());
    return { ...choice, includeDms, ...timesOf(this.dateRange()) };
  }

  private updateFilter(): void {
    const filter = this.chosenFilter();
    // The text may have been searched already, together with a date that was picked while it waited.
    if (JSON.stringify(filter) !== JSON.stringify(this.emitted)) {
      this.emitted = filter;
      this.filterChange.emit(filter);
    }
  }

  private show({ searchText, fromUserIds, spaceIds, channelIds, ...times }: ChosenFilter): void {
    this.emitted = undefined;
    this.lastText = searchText;
    this.form.reset({ searchText, fromUserIds, spaceIds, channelIds }, { emitEvent: false });
    this.dateRange.set(rangeOf(times));
  }
}
