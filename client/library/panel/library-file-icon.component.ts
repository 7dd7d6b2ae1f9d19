/*
 * Shows a file's thumbnail or icon, and tells the thumbnail service which file is on show for as
 * long as it is.
 */
import { Component, effect, inject, input, untracked } from '@angular/core';

import { FileThumbnailComponent } from '@client/files/panel/file-thumbnail.component';
import { Icon } from '@client/ui-kit/icons';
import { LibraryFile } from '@common/protocol/library-records';

import { LibraryThumbnails } from '../state/library-thumbnails';

/** The thumbnail of a library file, or the icon of its type. */
@Component({
  selector: 'halvio-library-file-icon',
  imports: [FileThumbnailComponent],
  template: `<halvio-file-thumbnail [icon]="icon()" [src]="src()" />`,
  styles: `
    :host {
      display: block;
      flex: none;
    }
  `,
})
export class LibraryFileIconComponent {
  readonly file = input.required<Pick<LibraryFile, 'id' | 'version' | 'hasThumbnail'>>();
  readonly icon = input.required<Icon>();

  private readonly thumbnails = inject(LibraryThumbnails);
  protected readonly src = this.thumbnails.srcFor(this.file);

  constructor() {
    effect((onCleanup) => {
      const file = this.file();
      // What show returns runs before the effect turns to another file and when the component
      // goes. Untracked keeps signals read inside show from running the effect again.
      onCleanup(untracked(() => this.thumbnails.show(file)));
    });
  }
}
