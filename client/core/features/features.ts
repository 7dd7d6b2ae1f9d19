import { Service, Signal, computed, inject, signal } from '@angular/core';

import { FeatureFlag } from '../flags/feature-flag';
import { LaunchDarklyFacade } from '../flags/launch-darkly.facade';

/**
 * What a feature brings, by the places that show it. Each place adds its field here from the file beside its own
 * code, as the bus does with its events:
 *
 *     declare module '@client/core/features/features' {
 *       interface Feature { readonly panels?: readonly Panel[] }
 *     }
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Feature {}

export interface FeatureEntry {
  /** Entries stand in ascending order. Those that a place brings itself use the tens. */
  readonly order: number;
  /** The entry shows only while all of these are on. */
  readonly flags?: readonly FeatureFlag[];
}

type Place = keyof Feature;
type EntryAt<At extends Place> = NonNullable<Feature[At]>[number] & FeatureEntry;

export function entriesOf<At extends Place>(features: readonly Feature[], place: At): EntryAt<At>[] {
  // TypeScript can't tell the type of an entry while the place is a type parameter.
  const entries = features.flatMap((feature): unknown => feature[place] ?? []) as EntryAt<At>[];
  return entries.sort((a, b) => a.order - b.order);
}

/** The features of the page, for the places that show what they bring. Nothing else knows them by name. */
@Service()
export class Features {
  private readonly flags = inject(LaunchDarklyFacade);
  private readonly used = signal<readonly Feature[]>([]);

  /** Sets the features. Each program calls it once, before its first page shows. */
  use(features: readonly Feature[]): void {
    this.used.set(features);
  }

  /** The entries of a place whose flags are on, in their order. */
  at<At extends Place>(place: At): Signal<readonly EntryAt<At>[]> {
    const all = computed(() => entriesOf(this.used(), place));
    return computed(() =>
      all().filter(({ flags = [] }) => flags.every((flag) => this.flags.hasFlag(flag)())),
    );
  }
}
