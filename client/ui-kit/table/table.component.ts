import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import {
  CdkFixedSizeVirtualScroll,
  CdkVirtualForOf,
  CdkVirtualScrollViewport,
  CdkVirtualScrollableElement,
} from '@angular/cdk/scrolling';
import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  ViewEncapsulation,
  computed,
  effect,
  input,
  output,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { Search } from '../icons/generated/Search';
import { Icon } from '../icons/icon';
import { ListItemComponent } from '../list-item/list-item.component';
import { LoadStateComponent } from '../loader/load-state.component';
import { MenuFocusDirective } from '../menu/menu-focus.directive';
import { FadeComponent } from '../motion/fade.component';
import { ScrollIsNearEdgeDirective } from '../scroll/scroll-is-near-edge.directive';
import { TableCellEdit, TableCellNavigation } from './cells/editable-cell.component';
import { TableSortCellComponent } from './cells/table-sort-cell.component';
import { columnWidths, isActionsColumn } from './table-columns';
import { TableConfig, TableSort, valueFor } from './table-config';
import { TableCursor } from './table-cursor';
import { nextEditableCell } from './table-navigation';
import { TableRowComponent } from './table-row.component';
import { TableSelection } from './table-selection';
import { TableToolbarComponent } from './table-toolbar.component';

const HEADER_HEIGHT = 42;
const ROW_HEIGHT = 56;

/**
 * The data table. It shows what its configuration holds and reports what people ask for: sorting, editing and
 * acting are its owner's.
 */
@Component({
  selector: 'vyn-table',
  imports: [
    CdkContextMenuTrigger,
    CdkFixedSizeVirtualScroll,
    CdkMenu,
    CdkMenuItem,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    CdkVirtualScrollableElement,
    FadeComponent,
    ListItemComponent,
    LoadStateComponent,
    MatTooltip,
    MenuFocusDirective,
    NgTemplateOutlet,
    ScrollIsNearEdgeDirective,
    TableRowComponent,
    TableSortCellComponent,
    TableToolbarComponent,
  ],
  templateUrl: './table.component.html',
  styleUrl: './table.component.scss',
  encapsulation: ViewEncapsulation.None,
  host: {
    '[class.has-selection]': 'hasSelection()',
    // The name is set on the table inside.
    '[attr.aria-label]': 'null',
  },
})
export class TableComponent<Row> {
  readonly tableConfig = input.required<TableConfig<Row>>();
  /** "virtual" draws only the rows near the view; they are all `rowHeight` high then. */
  readonly scrollStyle = input<'virtual' | 'immediate'>('virtual');
  readonly rowHeight = input<number | 'unset'>(ROW_HEIGHT);
  /** Pixels above and below the content of each cell; ignored in a virtual table. */
  readonly rowPadding = input(0);
  /** Pixels by which the table reaches into the page's right margin, where its scroll bar then stands. */
  readonly scrollRightBuffer = input(0);
  readonly scrollIsNearEdgeType = input<'top' | 'bottom' | 'both'>('bottom');
  readonly loading = input(false);
  readonly loadingReplacesContent = input(false);
  /** What is said in place of rows that couldn't be loaded. */
  readonly failure = input('');
  readonly hasFailed = input(false);
  readonly selectionToolbarSurface = input<'Flat' | 'Background'>('Flat');
  readonly ariaLabel = input<string | null>(null, { alias: 'aria-label' });

  readonly sort = output<TableSort>();
  readonly handleAction = output<{ action: string; item: Row }>();
  readonly cellEdited = output<TableCellEdit<Row>>();
  readonly nearBottomEdge = output();
  readonly nearTopEdge = output();
  readonly retry = output();
  readonly selectionChange = output<readonly Row[]>();
  readonly handleSelectionAction = output<{ action: string; selectedItems: readonly Row[] }>();

  protected readonly isActionsColumn = isActionsColumn;
  protected readonly selection = new TableSelection<Row>(this.tableConfig);
  protected readonly hasSelection = computed(() => this.selection.count() > 0);

  protected readonly isVirtual = computed(() => this.scrollStyle() === 'virtual');
  protected readonly itemHeight = computed(() => {
    const height = this.rowHeight();
    return height === 'unset' ? ROW_HEIGHT : height;
  });
  /** What rows need of the configuration. It stays the same while only the items change, so that rows rest. */
  protected readonly rowConfig = computed(() => this.tableConfig(), {
    equal: (a, b) =>
      a.columns === b.columns &&
      a.trackBy === b.trackBy &&
      a.selectable === b.selectable &&
      a.itemClick === b.itemClick,
  });
  protected readonly widths = computed(() => columnWidths(this.tableConfig()));
  protected readonly headerRows = computed(() => (this.tableConfig().showHeader ? 1 : 0));
  /** With selectable rows, the first column holds their check boxes. */
  private readonly firstColumn = computed(() => (this.tableConfig().selectable ? 1 : 0));
  protected readonly showsRows = computed(
    () => this.tableConfig().items.length > 0 && !(this.loading() && this.loadingReplacesContent()),
  );
  protected readonly hasToolbar = computed(() => {
    const { selectable, selectionActions } = this.tableConfig();
    return !!selectable && !!selectionActions;
  });
  protected readonly tableSort = computed<TableSort | undefined>(() => {
    const { sortProperty, sortDirection } = this.tableConfig();
    return sortProperty && sortDirection ? { sortProperty, sortDirection } : undefined;
  });
  protected readonly emptyState = computed<{ icon: Icon; title?: string; description?: string }>(() => {
    const { searchText, zeroState } = this.tableConfig();
    return searchText
      ? { icon: Search, title: `No results for "${searchText}"`, description: 'Try adjusting your search' }
      : { ...zeroState, icon: zeroState?.icon || Search };
  });

  private readonly rowActions = computed(
    () => this.tableConfig().columns.find(isActionsColumn)?.actions ?? [],
  );
  /** The row whose menu is open, or was open last. */
  protected readonly menuRow = signal<Row | undefined>(undefined);
  protected readonly hasContextMenu = signal(false);
  protected readonly menuEntries = computed(() => {
    const row = this.menuRow() as Row;
    return this.rowActions()
      .filter((action) => !action.hidden?.(row))
      .map((action) => {
        const isDisabled = valueFor<Row, boolean>(action.disabled ?? false, row);
        return {
          name: action.name,
          label: valueFor(action.label, row),
          icon: valueFor<Row, Icon | ''>(action.icon ?? '', row),
          isDisabled,
          tooltip: isDisabled ? valueFor(action.disabledTooltip ?? '', row) : '',
        };
      });
  });

  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');
  private readonly viewport = viewChild(CdkVirtualScrollViewport);
  private readonly contextMenu = viewChild(CdkContextMenuTrigger);
  private readonly rows = viewChildren<TableRowComponent<unknown>>(TableRowComponent);
  protected readonly cursor = new TableCursor({
    keys: this.selection.keys,
    columnCount: computed(() => this.tableConfig().columns.length + this.firstColumn()),
    rowHeight: this.itemHeight,
    headerHeight: computed(() => (this.headerRows() ? HEADER_HEIGHT : 0)),
    rows: this.rows,
    scroller: this.scroller,
    viewport: this.viewport,
  });

  constructor() {
    effect((onCleanup) => {
      const viewport = this.viewport();
      const observer = new ResizeObserver(() => viewport?.checkViewportSize());
      observer.observe(this.scroller().nativeElement);
      onCleanup(() => observer.disconnect());
    });
  }

  readonly trackBy = (index: number, row: Row): unknown => this.tableConfig().trackBy?.(index, row) ?? index;

  clearSelection(): void {
    if (this.hasSelection()) {
      this.selection.clear();
      this.reportSelection();
    }
  }

  isSelected(row: Row): boolean {
    return this.selection.has(this.keyOf(row));
  }

  keyOf(row: Row): string {
    return this.selection.keyOf(row);
  }

  toggleItem(row: Row): void {
    this.selection.toggle(row);
    this.reportSelection();
  }

  toggleAll(): void {
    this.selection.toggleAll();
    this.reportSelection();
  }

  /** Opens the next cell after an edit. It is found again even if the owner replaces the rows meanwhile. */
  handleCellNavigation({ item, field, direction, reverse }: TableCellNavigation<Row>): void {
    const { items, columns } = this.tableConfig();
    const from = {
      row: this.selection.keys().indexOf(this.keyOf(item)),
      column: columns.findIndex((column) => column.editable && column.name === field),
    };
    const next = nextEditableCell(items, columns, from, direction, reverse);
    if (next) {
      this.cursor.goTo({ row: next.row, column: next.column + this.firstColumn() }, true);
    }
  }

  /** Whoever sorts wants to see what comes first then. */
  protected askForOrder(order: TableSort): void {
    this.scroller().nativeElement.scrollTop = 0;
    this.sort.emit(order);
  }

  protected hasMenu(row: Row): boolean {
    return !this.tableConfig().hideActions && this.rowActions().some((action) => !action.hidden?.(row));
  }

  protected onContextMenu(isOpen: boolean): void {
    this.hasContextMenu.set(isOpen);
  }

  /** Rows without actions, and fields, have the menu for texts, which the browser or the desktop app opens. */
  protected chooseMenuRow({ target }: Event, row: Row): void {
    const hasMenu = this.hasMenu(row) && !(target as Element).matches('input[type=text]');
    const menu = this.contextMenu();
    if (menu) {
      menu.disabled = !hasMenu;
    }
    if (hasMenu) {
      this.menuRow.set(row);
    }
  }

  protected chooseAction(action: string): void {
    this.handleAction.emit({ action, item: this.menuRow() as Row });
  }

  private reportSelection(): void {
    this.selectionChange.emit(this.selection.rows());
  }
}
