import { Component, computed, inject, input, model } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { AudienceEntryKind } from '@common/protocol/audience-records';

import { AUDIENCE_KINDS, AudienceEntry, audienceEntryKey, withKnownEntries } from './audience-entry';
import { audienceMentionMatch } from './audience-mention-match';
import { AudienceSourceRegistry, audienceOptionsOf } from './audience-source-registry';

/** Picks spaces, channels, user groups and people as chips. */
@Component({
  selector: 'halvio-audience-picker',
  imports: [ChipListInputComponent],
  template: `
    <vyn-tiptap-chip-list-input
      [placeholder]="placeholder()"
      [items]="offered()"
      [selectedItems]="chips()"
      [toMentionMatch]="toMentionMatch"
      [fromMentionMatch]="toEntry"
      [searchProperties]="searchProperties"
      [shouldAutoFocus]="autoFocus()"
      [readOnly]="readOnly()"
      (selectedItemsChange)="selected.set($event)"
    />
  `,
})
export class AudiencePickerComponent {
  readonly selected = model.required<readonly AudienceEntry[]>();
  /** Entries that the source may not know, such as those of a stored audience. */
  readonly initialSelection = input<readonly AudienceEntry[]>([]);
  readonly kinds = input<readonly AudienceEntryKind[]>(AUDIENCE_KINDS);
  readonly excludeCurrentUser = input(true);
  readonly placeholder = input('Add spaces, channels, groups or people');
  readonly autoFocus = input(false);
  readonly readOnly = input(false);

  private readonly source = inject(AudienceSourceRegistry).source;
  private readonly currentUserId = inject(AuthFacade).currentUserId;

  private readonly options = computed(() => audienceOptionsOf(this.source(), this.kinds()));
  protected readonly offered = computed(() =>
    this.excludeCurrentUser()
      ? this.options().filter(({ kind, id }) => kind !== 'User' || id !== this.currentUserId())
      : this.options(),
  );
  private readonly known = computed(() => [...this.initialSelection(), ...this.options()]);
  protected readonly chips = computed(() => withKnownEntries(this.selected(), this.known()));
  /** Includes the chosen entries, so that one that has left the source stays until somebody removes it. */
  private readonly entriesByKey = computed(
    () => new Map([...this.known(), ...this.chips()].map((entry) => [audienceEntryKey(entry), entry])),
  );

  protected readonly searchProperties = [
    'name',
    'description',
    'searchedText',
  ] as const satisfies (keyof AudienceEntry)[];
  protected readonly toMentionMatch = audienceMentionMatch;
  protected readonly toEntry = ({ id }: MentionMatch) => this.entriesByKey().get(id ?? '');

  constructor() {
    this.source()?.ensureLoaded();
  }
}
