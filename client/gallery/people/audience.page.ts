/*
 * Shows three audience pickers: one for a new choice, one filled from a stored audience, and one
 * that only displays. The signal `chosen` links the first and the third: the first picker writes
 * it through its two-way binding, and the summary line and the read-only picker follow it. The
 * second picker works on `changed` alone, so the two choices don't mix.
 */
import { Component, computed, inject, signal } from '@angular/core';

import { AudienceSource } from '@client/chat/audience/audience-source';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { StringUtils } from '@client/core/utils/string-utils';
import {
  AudienceEntry,
  audienceIdsByKind,
  resolveAudienceEntries,
} from '@client/orgs/audience/audience-entry';
import { AudiencePickerComponent } from '@client/orgs/audience/audience-picker.component';
import { AudienceSourceRegistry } from '@client/orgs/audience/audience-source-registry';

/** Choosing an audience among the spaces, channels, groups and people of the signed-in org. */
@Component({
  selector: 'gallery-audience',
  imports: [AudiencePickerComponent],
  template: `
    <h1 class="visually-hidden">Audience</h1>
    <section aria-labelledby="new-title">
      <h2 id="new-title">New audience</h2>
      <halvio-audience-picker [(selected)]="chosen" />
      <output>{{ summary() }}</output>
    </section>
    <section aria-labelledby="stored-title">
      <h2 id="stored-title">Stored audience with a space that you can't see</h2>
      <halvio-audience-picker
        placeholder="Add people"
        [kinds]="['User']"
        [excludeCurrentUser]="false"
        [initialSelection]="stored"
        [(selected)]="changed"
      />
    </section>
    <section aria-labelledby="read-title">
      <h2 id="read-title">To read only</h2>
      <halvio-audience-picker placeholder="Nobody" [readOnly]="true" [selected]="chosen()" />
    </section>
  `,
  styleUrl: '../examples.scss',
  host: { role: 'main' },
})
export class AudiencePage extends BasePageComponent {
  private readonly store = inject(HalvioFacade);

  protected readonly chosen = signal<readonly AudienceEntry[]>([]);
  /**
   * Splits the mixed list into ids by kind, so that each kind is counted by itself. It runs again
   * when `chosen` gets a new list.
   */
  protected readonly summary = computed(() => {
    const { spaceIds, channelIds, userGroupIds, userIds } = audienceIdsByKind(this.chosen());
    return [
      StringUtils.count(spaceIds.length, 'space'),
      StringUtils.count(channelIds.length, 'channel'),
      StringUtils.count(userGroupIds.length, 'group'),
      StringUtils.count(userIds.length, 'person', 'people'),
    ].join(', ');
  });

  /**
   * With no known entries to take a name from, the id still comes out as an entry, a nameless
   * space that the picker must cope with.
   */
  protected readonly stored = resolveAudienceEntries({ Space: ['a space of others'] }, []);
  /**
   * Starts with the stored entries and not empty, so this field has to stay below `stored`.
   */
  protected readonly changed = signal<readonly AudienceEntry[]>(this.stored);

  constructor() {
    super();
    // Both `inject` calls need the injection context that the constructor gives.
    inject(AudienceSourceRegistry).register(inject(AudienceSource));
  }

  protected override initializePageData(): void {
    void this.store.initializeLeftNavData();
  }
}
