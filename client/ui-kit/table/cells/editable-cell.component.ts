import {
  Component,
  DOCUMENT,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';

import { CellEditConfig, TableTrackBy, textOf } from '../table-config';

export interface TableCellEdit<Row = unknown> {
  readonly item: Row;
  readonly field: string;
  readonly value: string;
  readonly previousValue: string;
}

/** Enter or Tab has ended an edit, which should continue in another cell. */
export interface TableCellNavigation<Row = unknown> {
  readonly direction: 'vertical' | 'horizontal';
  readonly reverse: boolean;
  readonly item: Row;
  readonly field: string;
}

/**
 * A cell that can be edited after a double-click, Enter or F2. It only reports the edit; the owner changes
 * the data.
 */
@Component({
  selector: '[vynEditableCell]',
  exportAs: 'vynEditableCell',
  template: `
    <ng-content />
    @if (isEditing()) {
      <input
        #field
        type="text"
        class="editable-input"
        [attr.aria-label]="label() || columnName()"
        [placeholder]="editConfig()?.placeholder ?? ''"
        [value]="startText()"
        (keydown)="handleFieldKey($event)"
        (click)="$event.stopPropagation()"
        (dblclick)="$event.stopPropagation()"
      />
    }
  `,
  styleUrl: './editable-cell.component.scss',
  host: {
    '[class.editable-cell]': 'isEnabled()',
    '[class.editable-cell--editing]': 'isEditing()',
    '[attr.aria-readonly]': '!isEnabled()',
    '(dblclick)': 'open($event)',
    '(keydown)': 'handleCellKey($event)',
  },
})
export class EditableCellComponent<Row> {
  readonly item = input.required<Row>();
  readonly columnName = input.required<string>();
  readonly editConfig = input<CellEditConfig<Row>>();
  readonly trackBy = input<TableTrackBy<Row>>();
  /** The name of the field for screen readers. */
  readonly label = input('');

  readonly cellSaved = output<TableCellEdit<Row>>();
  readonly tabToNextCell = output<TableCellNavigation<Row>>();

  readonly isEnabled = computed(() => {
    const config = this.editConfig();
    return !!config && (config.canEdit?.(this.item()) ?? true);
  });

  private readonly identity = computed(() => {
    const trackBy = this.trackBy();
    return trackBy ? trackBy(0, this.item()) : this.item();
  });
  /**
   * The text when the edit began; undefined while nothing is edited. Lists may reuse a cell for another row,
   * which ends the edit.
   */
  protected readonly startText = linkedSignal<unknown, string | undefined>({
    source: this.identity,
    computation: () => undefined,
  });
  readonly isEditing = computed(() => this.startText() !== undefined);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly document = inject(DOCUMENT);
  private readonly field = viewChild<ElementRef<HTMLInputElement>>('field');

  constructor() {
    effect((onCleanup) => {
      const field = this.field()?.nativeElement;
      if (!field) {
        return;
      }
      field.focus();
      field.setSelectionRange(0, field.value.length);
      const saveOutside = ({ target }: MouseEvent) => {
        // The desktop app opens a menu for the field's text.
        if (!this.host.contains(target as Node) && !(target as Element).closest('menu')) {
          this.saveAndExit();
        }
      };
      this.document.addEventListener('mousedown', saveOutside, { capture: true });
      onCleanup(() => this.document.removeEventListener('mousedown', saveOutside, { capture: true }));
    });
  }

  enterEditMode(): void {
    if (this.isEnabled() && !this.isEditing()) {
      this.startText.set(textOf(this.item(), this.columnName()));
    }
  }

  saveAndExit(): void {
    const previousValue = this.startText();
    if (previousValue === undefined) {
      return;
    }
    const value = this.field()?.nativeElement.value ?? previousValue;
    this.startText.set(undefined);
    if (value !== previousValue) {
      this.cellSaved.emit({ item: this.item(), field: this.columnName(), value, previousValue });
    }
  }

  cancelEdit(): void {
    this.startText.set(undefined);
  }

  protected open(event: Event): void {
    if (this.isEnabled() && !this.isEditing()) {
      EventUtils.preventBubble(event);
      this.enterEditMode();
    }
  }

  protected handleCellKey(event: KeyboardEvent): void {
    if (event.target === this.host && (event.key === 'Enter' || event.key === 'F2')) {
      this.open(event);
    }
  }

  /** Enter, Tab and Escape belong to the edit, so a dialog or form around the table must not get them. */
  protected handleFieldKey(event: KeyboardEvent): void {
    const { key, shiftKey: reverse } = event;
    if (EventUtils.isComposing(event) || !['Enter', 'Tab', 'Escape'].includes(key)) {
      return;
    }
    EventUtils.preventBubble(event);
    const place = { item: this.item(), field: this.columnName() };
    if (key === 'Escape') {
      this.cancelEdit();
    } else {
      this.saveAndExit();
    }
    // After an edit that a key has ended, the keyboard continues from the cell.
    this.host.focus({ preventScroll: true });
    if (key !== 'Escape') {
      this.tabToNextCell.emit({ ...place, direction: key === 'Enter' ? 'vertical' : 'horizontal', reverse });
    }
  }
}
