import { Service, Signal } from '@angular/core';

import { Port } from '@client/core/features/port';
import { AudienceEntryKind } from '@common/protocol/audience-records';

import { AUDIENCE_KINDS, AudienceEntry } from './audience-entry';

/** Whom the signed-in person can choose from. The lists fill and change with the data behind them. */
export interface AudienceSource {
  readonly spaces: Signal<readonly AudienceEntry[]>;
  readonly channels: Signal<readonly AudienceEntry[]>;
  readonly userGroups: Signal<readonly AudienceEntry[]>;
  readonly people: Signal<readonly AudienceEntry[]>;
  /** Starts loading what is missing in the lists. */
  ensureLoaded(): void;
}

/** Lets features find the page's audience source without depending on the chat. The shell registers it. */
@Service()
export class AudienceSourceRegistry extends Port<AudienceSource> {
  readonly source = this.holder;
}

const LISTS = {
  Space: 'spaces',
  Channel: 'channels',
  UserGroup: 'userGroups',
  User: 'people',
} as const satisfies Record<AudienceEntryKind, keyof AudienceSource>;

export function audienceOptionsOf(
  source: AudienceSource | undefined,
  kinds = AUDIENCE_KINDS,
): AudienceEntry[] {
  return source
    ? AUDIENCE_KINDS.filter((kind) => kinds.includes(kind)).flatMap((kind) => source[LISTS[kind]]())
    : [];
}
