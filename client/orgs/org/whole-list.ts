import { untracked } from '@angular/core';
import { getState } from '@ngrx/signals';

import { CollectionSource, EntityStateHelper, RequestOptions } from '@client/core/facade/entity-state-helper';

/**
 * A collection that the service gives as one whole list. Its records stay on the screen through an outage;
 * the next answer says which of them are gone.
 */
export class WholeList<Key extends string, Entity extends { readonly id: string }> {
  private formerIds: readonly string[] = [];

  constructor(
    private readonly state: CollectionSource<Key, Entity>,
    private readonly key: Key,
  ) {}

  /** Anything may have changed meanwhile. */
  distrust(): void {
    this.formerIds = untracked(() => [...getState(this.state)[this.key].entityMap.keys()]);
  }

  async load(request: Promise<readonly Entity[]>, options?: RequestOptions): Promise<void> {
    const { formerIds } = this;
    await EntityStateHelper.loadEntities(request, this.state, this.key, options);
    const ids = new Set((await request).map(({ id }) => id));
    const goneIds = formerIds.filter((id) => !ids.has(id));
    EntityStateHelper.deleteEntitiesSync(goneIds, this.state, this.key);
    if (this.formerIds === formerIds) {
      this.formerIds = [];
    }
  }
}
