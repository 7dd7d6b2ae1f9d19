import { Signal, computed, linkedSignal } from '@angular/core';

import { TableConfig } from './table-config';

const NO_KEY_WARNING =
  'vyn-table: `selectable` requires a `trackBy` in TableConfig to uniquely identify rows. ' +
  'Selection may behave unexpectedly without it.';

/** The selected rows. They are stored by key, so they stay selected when the owner sorts or replaces them. */
export class TableSelection<Row> {
  private hasWarned = false;

  private readonly items = computed(() => this.config().items);
  /** The key of every current row, in order. */
  readonly keys = computed(() => this.items().map((row, index) => this.keyAt(index, row)));

  private readonly selected = linkedSignal<readonly Row[], ReadonlyMap<string, Row>>({
    source: this.items,
    computation: (items, before) => (before?.value.size ? this.renew(before.value, items) : new Map()),
  });

  readonly rows = computed(() => [...this.selected().values()]);
  readonly count = computed(() => this.selected().size);
  private readonly currentCount = computed(() => {
    const selected = this.selected();
    return selected.size && this.keys().filter((key) => selected.has(key)).length;
  });
  readonly isAll = computed(() => this.items().length > 0 && this.currentCount() === this.items().length);
  readonly isSome = computed(() => this.currentCount() > 0 && !this.isAll());

  constructor(private readonly config: Signal<TableConfig<Row>>) {}

  keyOf(row: Row): string {
    return this.keyAt(this.config().trackBy ? 0 : this.items().indexOf(row), row);
  }

  has(key: string): boolean {
    return this.selected().has(key);
  }

  toggle(row: Row): void {
    const key = this.keyOf(row);
    const selected = new Map(this.selected());
    if (!selected.delete(key)) {
      selected.set(key, row);
    }
    this.selected.set(selected);
  }

  toggleAll(): void {
    const isAll = this.isAll();
    const items = this.items();
    const selected = new Map(this.selected());
    this.keys().forEach((key, index) => {
      if (isAll) {
        selected.delete(key);
      } else {
        selected.set(key, items[index] as Row);
      }
    });
    this.selected.set(selected);
  }

  clear(): void {
    this.selected.set(new Map());
  }

  private keyAt(index: number, row: Row): string {
    const { trackBy, selectable } = this.config();
    if (trackBy) {
      return String(trackBy(0, row));
    }
    if (selectable && !this.hasWarned) {
      this.hasWarned = true;
      console.warn(NO_KEY_WARNING);
    }
    return String(index);
  }

  /**
   * Replaces selected rows by their newest records. Rows that are no longer in the table stay as they were.
   */
  private renew(selected: ReadonlyMap<string, Row>, items: readonly Row[]): ReadonlyMap<string, Row> {
    const renewed = new Map(selected);
    this.keys().forEach((key, index) => {
      if (renewed.has(key)) {
        renewed.set(key, items[index] as Row);
      }
    });
    return renewed;
  }
}
