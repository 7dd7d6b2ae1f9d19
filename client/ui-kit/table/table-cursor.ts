import { ListRange } from '@angular/cdk/collections';
import { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { ElementRef, Signal, afterRenderEffect, computed, effect, signal, untracked } from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';

import { CellPosition, moveByKey } from './table-navigation';
import { TableRowComponent } from './table-row.component';

/** The parts of the table that the cursor needs. */
interface CursorView {
  readonly keys: Signal<readonly string[]>;
  readonly columnCount: Signal<number>;
  readonly rowHeight: Signal<number>;
  readonly headerHeight: Signal<number>;
  readonly rows: Signal<readonly TableRowComponent<unknown>[]>;
  readonly scroller: Signal<ElementRef<HTMLElement>>;
  readonly viewport: Signal<CdkVirtualScrollViewport | undefined>;
}

interface Cell {
  readonly rowKey: string;
  readonly column: number;
}

/**
 * The keyboard's position in a table: Tab reaches one cell, and the arrow keys move on from it. It is stored
 * by the row's key, so it stays with the row when the owner sorts or replaces the rows.
 */
export class TableCursor {
  private readonly cell = signal<Cell | undefined>(undefined);
  /** The cell that gets the focus as soon as its row is drawn. */
  private readonly goal = signal<(Cell & { readonly isEdit: boolean }) | undefined>(undefined);
  private readonly drawn = signal<ListRange | undefined>(undefined);
  /** Stays true while the focused row is being removed. */
  private hasFocus = false;
  private lastRow = 0;
  private heldKey = '';

  private readonly positions = computed(() => new Map(this.view.keys().map((key, index) => [key, index])));

  /** The cell that the Tab key reaches. If it has been scrolled away, one in view replaces it. */
  readonly tabStop = computed<CellPosition>(
    () => {
      const place = this.position();
      const drawn = this.drawn();
      if (place && (!drawn || isWithin(place.row, drawn))) {
        return place;
      }
      const row = drawn?.start ? (drawn.start + drawn.end) >> 1 : 0;
      return { row, column: place?.column ?? 0 };
    },
    { equal: (a, b) => a.row === b.row && a.column === b.column },
  );

  private readonly position = computed<CellPosition | undefined>(() => {
    const cell = this.cell();
    const row = cell && this.positions().get(cell.rowKey);
    return row === undefined ? undefined : { row, column: cell?.column ?? 0 };
  });

  constructor(private readonly view: CursorView) {
    effect((onCleanup) => {
      const viewport = view.viewport();
      const watch = viewport?.renderedRangeStream.subscribe((range) => {
        this.holdFocus(range);
        this.drawn.set(range);
      });
      onCleanup(() => {
        watch?.unsubscribe();
        this.drawn.set(undefined);
      });
    });

    effect((onCleanup) => {
      const scroller = view.scroller().nativeElement;
      // In the capture phase, since an arrow key would otherwise open the menu of a row's button.
      const options = { capture: true };
      const move = (event: KeyboardEvent) => this.handleKey(event);
      scroller.addEventListener('keydown', move, options);
      onCleanup(() => scroller.removeEventListener('keydown', move, options));
    });

    afterRenderEffect(() => this.outliveRow());
    afterRenderEffect(() => this.reachGoal());
  }

  /** Focuses a cell or opens it for editing, even if its row moves meanwhile. */
  goTo({ row, column }: CellPosition, isEdit = false): void {
    const rowKey = this.view.keys()[row];
    if (rowKey !== undefined) {
      this.cell.set({ rowKey, column });
      this.goal.set({ rowKey, column, isEdit });
      this.heldKey = '';
    }
  }

  /** Moves the cursor to the cell that has got the focus in any way. */
  follow({ target }: Event): void {
    const cell = (target as Element).closest<HTMLElement>('[data-cell]');
    const row = this.view.rows().find(({ element }) => element.contains(cell));
    this.hasFocus = true;
    if (cell && row) {
      this.cell.set({ rowKey: row.key(), column: Number(cell.dataset['cell']) });
    }
  }

  /**
   * Waits a moment: when the focused row is removed, the focus is lost, but the person hasn't left the table.
   */
  leave(): void {
    queueMicrotask(() => {
      this.hasFocus = this.holdsFocus() || !this.position();
    });
  }

  private holdsFocus(): boolean {
    const scroller = this.view.scroller().nativeElement;
    return scroller.contains(scroller.ownerDocument.activeElement);
  }

  private handleKey(event: KeyboardEvent): void {
    const target = event.target as HTMLElement;
    const scroller = this.view.scroller().nativeElement;
    const isCell = target.dataset['cell'] !== undefined || target === scroller;
    if (!isCell || event.altKey || event.shiftKey || EventUtils.isComposing(event)) {
      return;
    }
    const rowHeight = this.view.rowHeight();
    const next = moveByKey(event, this.position() ?? this.tabStop(), {
      rows: this.view.keys().length,
      columns: this.view.columnCount(),
      page: Math.max(1, Math.floor((scroller.clientHeight - this.view.headerHeight()) / rowHeight) - 1),
    });
    if (next) {
      EventUtils.preventBubble(event);
      this.goTo(next);
    } else if (this.goal() && (event.key === 'Enter' || event.key === 'F2')) {
      // The key is meant for the cell that is about to get the focus, not for the one that still has it.
      EventUtils.preventBubble(event);
      this.heldKey = event.key;
    }
  }

  /** When the cursor's row is removed, the cursor moves to the row that follows. */
  private outliveRow(): void {
    const place = this.position();
    const cell = this.cell();
    const rowKey = this.view.keys()[Math.min(this.lastRow, this.view.keys().length - 1)];
    if (place) {
      this.lastRow = place.row;
    } else if (cell && rowKey !== undefined) {
      const next = { rowKey, column: cell.column };
      this.cell.set(next);
      if (this.hasFocus && !this.holdsFocus()) {
        this.goal.set({ ...next, isEdit: false });
      }
    }
  }

  private reachGoal(): void {
    const goal = this.goal();
    if (!goal) {
      return;
    }
    const row = this.view.rows().find((row) => row.key() === goal.rowKey);
    const position = this.positions().get(goal.rowKey);
    if (!row && position !== undefined) {
      untracked(() => this.scrollTo(position));
      return;
    }
    this.goal.set(undefined);
    untracked(() => {
      row?.reach(goal.column, goal.isEdit);
      if (row && this.heldKey) {
        const press = new KeyboardEvent('keydown', { key: this.heldKey, bubbles: true, cancelable: true });
        this.heldKey = '';
        row.element.ownerDocument.activeElement?.dispatchEvent(press);
      }
    });
  }

  /** Scrolls a row that isn't drawn yet to the nearer edge of the view. */
  private scrollTo(position: number): void {
    const scroller = this.view.scroller().nativeElement;
    const top = position * this.view.rowHeight();
    const room = scroller.clientHeight - this.view.headerHeight() - this.view.rowHeight();
    scroller.scrollTop = top < scroller.scrollTop ? top : top - room;
  }

  /**
   * Moves the focus from a row that leaves the view to the table. Otherwise it would be lost with the row,
   * and the next key would do nothing.
   */
  private holdFocus(range: ListRange): void {
    const scroller = this.view.scroller().nativeElement;
    const { activeElement } = scroller.ownerDocument;
    const place = this.position();
    if (
      place &&
      !isWithin(place.row, range) &&
      activeElement?.closest('[vynTableRow]') &&
      scroller.contains(activeElement)
    ) {
      scroller.focus({ preventScroll: true });
    }
  }
}

function isWithin(row: number, { start, end }: ListRange): boolean {
  return row >= start && row < end;
}
