import { DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';

/**
 * Ignores files that are dropped where nothing takes them. The browser would open them in the place of the client.
 * Call it in the constructor of the root component.
 */
export function ignoreDroppedFiles(): void {
  const document = inject(DOCUMENT);
  merge(fromEvent<DragEvent>(document, 'dragover'), fromEvent<DragEvent>(document, 'drop'))
    .pipe(takeUntilDestroyed())
    .subscribe((event) => {
      const { dataTransfer, target } = event;
      const isFileField = target instanceof HTMLInputElement && target.type === 'file';
      if (dataTransfer?.types.includes('Files') && !event.defaultPrevented && !isFileField) {
        event.preventDefault();
        dataTransfer.dropEffect = 'none';
      }
    });
}
