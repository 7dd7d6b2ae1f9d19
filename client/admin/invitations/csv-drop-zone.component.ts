import { Component, ElementRef, inject, output, signal } from '@angular/core';

import { DragPath } from '@client/core/window/drag-path';
import { FileTypes_Excel, IconComponent } from '@client/ui-kit/icons';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

/** Takes a CSV file that is dropped or chosen. */
@Component({
  selector: 'halvio-csv-drop-zone',
  imports: [IconComponent],
  template: `
    <vyn-icon class="large-icon" [icon]="icons.FileTypes_Excel" />
    <p>
      Drop a CSV here, or
      <button type="button" class="vyn-link" (click)="picker.click()">browse</button>
    </p>
    <p class="hint">Email is required, first_name, last_name, nickname, location, and title are optional</p>
    <input
      #picker
      type="file"
      hidden
      accept=".csv"
      aria-label="CSV file"
      (change)="choose(picker.files?.[0]); picker.value = ''"
    />
  `,
  styleUrl: './csv-drop-zone.component.scss',
  host: {
    '[class.highlighted]': 'isDraggingOver()',
    '(window:dragover)': 'follow($event)',
    '(document:dragleave)': 'leave($event)',
    '(window:drop)': 'isDraggingOver.set(false)',
    '(window:dragend)': 'isDraggingOver.set(false)',
    '(window:blur)': 'isDraggingOver.set(false)',
    '(dragover)': '$event.preventDefault()',
    '(drop)': 'drop($event)',
  },
})
export class CsvDropZoneComponent {
  readonly chosen = output<File>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly toasts = inject(NotificationService);
  private readonly dragPath = inject(DragPath);
  protected readonly icons = { FileTypes_Excel };
  protected readonly isDraggingOver = signal(false);

  protected follow({ target }: DragEvent): void {
    this.isDraggingOver.set(this.element.contains(target as Node));
  }

  protected leave(event: DragEvent): void {
    if (this.dragPath.hasLeft(event)) {
      this.isDraggingOver.set(false);
    }
  }

  protected drop(event: DragEvent): void {
    event.preventDefault();
    const file = event.dataTransfer?.files[0];
    if (file?.name.toLowerCase().endsWith('.csv')) {
      this.chosen.emit(file);
    } else {
      this.toasts.showError('Please drop a CSV file.');
    }
  }

  protected choose(file: File | undefined): void {
    if (file) {
      this.chosen.emit(file);
    }
  }
}
