import { CdkMenu, CdkMenuTrigger } from '@angular/cdk/menu';
import { ConnectedPosition } from '@angular/cdk/overlay';
import {
  Component,
  DestroyRef,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  input,
  signal,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import {
  TableCommand,
  TableContextItemsComponent,
  TableEntry,
} from '@client/ui-kit/context-menu/table-context-items.component';
import { Delete_Outline, Overflow } from '@client/ui-kit/icons';
import { MenuAimDirective } from '@client/ui-kit/menu/menu-aim.directive';

import type { ComposerEditor } from '../editor/composer-editor';
import { Place, TablePlaces, placesAt } from './table-places';

const ROW_ENTRIES: readonly TableEntry[] = ['add-row-above', 'add-row-below', 'delete-row'];
const FIRST_ROW_ENTRIES: readonly TableEntry[] = [...ROW_ENTRIES, 'toggle-header-row'];
const COLUMN_ENTRIES: readonly TableEntry[] = [
  'add-column-left',
  'add-column-right',
  'align-column',
  'delete-column',
];

const GAP = 8;
/** Beside the text of the table, as long as the window has room there. */
const ABOVE: ConnectedPosition[] = [
  { originX: 'start', originY: 'top', overlayX: 'start', overlayY: 'bottom', offsetY: -GAP },
  { originX: 'start', originY: 'bottom', overlayX: 'start', overlayY: 'top', offsetY: GAP },
];
const BESIDE: ConnectedPosition[] = [
  { originX: 'start', originY: 'center', overlayX: 'end', overlayY: 'center', offsetX: -GAP },
  ...ABOVE,
];

/**
 * The buttons around the table under the pointer. They serve the pointer only: by keyboard, the menu of the
 * tools does the same.
 */
@Component({
  selector: 'halvio-table-handles',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkMenu,
    CdkMenuTrigger,
    MatTooltip,
    MenuAimDirective,
    TableContextItemsComponent,
  ],
  template: `
    @if (places(); as places) {
      @if (places.row; as row) {
        <button
          #rowTrigger="cdkMenuTriggerFor"
          class="vyn-button vyn-secondary x-small-button"
          aria-label="Row actions"
          matTooltip="Row actions"
          tabindex="-1"
          [cdkMenuPosition]="besideRow"
          [cdkMenuTriggerFor]="rowMenu"
          [icon]="icons.Overflow"
          [matTooltipDisabled]="rowTrigger.isOpen()"
          [style.left.px]="row.left"
          [style.top.px]="row.top"
          (cdkMenuClosed)="menuClosed()"
          (cdkMenuOpened)="isMenuOpen = true"
        ></button>
      }
      @if (places.column; as column) {
        <button
          #columnTrigger="cdkMenuTriggerFor"
          class="vyn-button vyn-secondary x-small-button"
          aria-label="Column actions"
          matTooltip="Column actions"
          tabindex="-1"
          [cdkMenuPosition]="aboveColumn"
          [cdkMenuTriggerFor]="columnMenu"
          [icon]="icons.Overflow"
          [matTooltipDisabled]="columnTrigger.isOpen()"
          [style.left.px]="column.left"
          [style.top.px]="column.top"
          (cdkMenuClosed)="menuClosed()"
          (cdkMenuOpened)="isMenuOpen = true"
        ></button>
      }
      <button
        class="vyn-button vyn-secondary x-small-button"
        tabindex="-1"
        vynName="Delete table"
        [icon]="icons.Delete_Outline"
        [style.left.px]="places.table.left"
        [style.top.px]="places.table.top"
        (click)="run('DeleteTable', places.table)"
      ></button>

      <ng-template #rowMenu>
        <menu class="vyn-menu" animate.enter="menu-enter" cdkMenu aria-label="Row actions">
          <halvio-table-context-items
            inTable
            [only]="rowEntries()"
            (tableCommand)="afterMenu($event, places.row)"
          />
        </menu>
      </ng-template>
      <ng-template #columnMenu>
        <menu class="vyn-menu" animate.enter="menu-enter" cdkMenu vynMenuAim aria-label="Column actions">
          <halvio-table-context-items
            inTable
            [columnAlignment]="places.columnAlignment"
            [only]="columnEntries"
            (tableCommand)="afterMenu($event, places.column)"
          />
        </menu>
      </ng-template>
    }
  `,
  styles: `
    :host {
      position: absolute;
      top: 0;
      left: 0;
    }

    button {
      --vyn-icon-size: 14px;

      position: absolute;
      // The handles take no room of their own.
      max-width: none;
      border-radius: var(--radius-050);
      animation: appear 0.15s;
    }
  `,
  // The text keeps its focus and selection while the mouse works here.
  host: { '(mousedown)': '$event.preventDefault()' },
})
export class TableHandlesComponent {
  readonly editor = input<ComposerEditor>();
  /** Holds the text and the handles. */
  readonly region = input.required<HTMLElement>();

  protected readonly icons = { Delete_Outline, Overflow };
  protected readonly aboveColumn = ABOVE;
  protected readonly besideRow = BESIDE;
  protected readonly columnEntries = COLUMN_ENTRIES;
  protected readonly places = signal<TablePlaces | undefined>(undefined);
  protected readonly rowEntries = computed(() =>
    this.places()?.isFirstRow ? FIRST_ROW_ENTRIES : ROW_ENTRIES,
  );

  /** While a menu is open the handles stay where they are. */
  protected isMenuOpen = false;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Handles would stand in the wrong places after a change of the text. */
  private readonly changes = new MutationObserver(() => this.clear());

  constructor() {
    const listening = new AbortController();
    inject(DestroyRef).onDestroy(() => {
      listening.abort();
      this.changes.disconnect();
    });
    // These listeners belong to no template, so that a moving pointer alone makes the page check nothing.
    afterNextRender(() => {
      const options = { signal: listening.signal, passive: true };
      this.region().addEventListener('pointermove', (event) => this.follow(event), options);
      this.region().addEventListener('pointerleave', () => this.clear(), options);
      this.region().addEventListener('scroll', () => this.clear(), { ...options, capture: true });
    });
  }

  private follow({ target, pointerType }: PointerEvent): void {
    if (
      this.isMenuOpen ||
      pointerType === 'touch' ||
      !this.editor()?.containsTable ||
      !(target instanceof Element) ||
      this.host.contains(target)
    ) {
      return;
    }
    const text = target.closest('.ProseMirror');
    const table = target.closest('table');
    const cell = target.closest<HTMLTableCellElement>('th, td') ?? undefined;
    const shown = this.places();
    if (!text || !table) {
      this.clear();
    } else if (table !== shown?.element || cell !== shown.cell) {
      const alignment = cell && this.editor()?.columnAlignmentAt(cell);
      this.places.set(placesAt(table, cell, this.host.getBoundingClientRect(), alignment ?? null));
      this.changes.observe(text, { childList: true, characterData: true, subtree: true });
    }
  }

  private clear(): void {
    if (!this.isMenuOpen && this.places()) {
      this.places.set(undefined);
      this.changes.disconnect();
    }
  }

  protected run(command: TableCommand, { cell }: Place): void {
    this.editor()?.applyTableCommand(command, cell);
    this.clear();
  }

  protected afterMenu(command: TableCommand, place: Place | undefined): void {
    setTimeout(() => place && this.run(command, place));
  }

  /** The closing menu gives the focus to its button, from where it goes back into the text. */
  protected menuClosed(): void {
    this.isMenuOpen = false;
    // The pointer may have left while the menu was open.
    if (!this.region().matches(':hover')) {
      this.clear();
    }
    setTimeout(() => this.editor()?.focus());
  }
}
