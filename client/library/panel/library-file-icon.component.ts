import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';

import { LibraryFile } from '@client/core/records/library-records';
import { Icon, IconComponent } from '@client/ui-kit/icons';

import { LibraryThumbnails } from '../state/library-thumbnails';

/** The thumbnail of a library file, or the icon of its type. */
@Component({
  selector: 'halvio-library-file-icon',
  imports: [IconComponent],
  template: `
    @if (thumbnail(); as src) {
      <img alt="" draggable="false" [src]="src" (error)="failedSrc.set(src)" />
    } @else {
      <vyn-icon aria-hidden="true" [icon]="icon()" />
    }
  `,
  styles: `
    :host {
      --vyn-icon-size: 24px;

      display: block;
      flex: none;
      width: 24px;
      height: 24px;
    }

    img {
      display: block;
      width: 100%;
      height: 100%;
      border-radius: var(--radius-050);
      outline: 1px solid var(--color-border-muted);
      outline-offset: -1px;
      background: var(--color-background-muted);
      object-fit: cover;
    }
  `,
})
export class LibraryFileIconComponent {
  readonly file = input.required<Pick<LibraryFile, 'id' | 'version' | 'hasThumbnail'>>();
  readonly icon = input.required<Icon>();

  private readonly thumbnails = inject(LibraryThumbnails);
  private readonly src = this.thumbnails.srcFor(this.file);
  /** What the browser couldn't show. The picture of a new version is tried again. */
  protected readonly failedSrc = signal('');
  protected readonly thumbnail = computed(() => (this.src() === this.failedSrc() ? undefined : this.src()));

  constructor() {
    effect(() => {
      const file = this.file();
      untracked(() => void this.thumbnails.load(file));
    });
  }
}
