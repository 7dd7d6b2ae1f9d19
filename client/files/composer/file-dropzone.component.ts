import { Component, computed, inject, input } from '@angular/core';

import { FileTypes_Generic, FileTypes_Image, FileTypes_Text, IconComponent } from '@client/ui-kit/icons';

import { LibraryDrag } from '../library-store/library-drag';

/** Covers a conversation, or another place that takes files, while files are dragged over it. */
@Component({
  selector: 'halvio-file-dropzone',
  imports: [IconComponent],
  template: `
    <div class="card">
      <div class="icons">
        <vyn-icon class="left" [icon]="icons.FileTypes_Image" />
        <vyn-icon class="right" [icon]="icons.FileTypes_Text" />
        <vyn-icon class="front" [icon]="icons.FileTypes_Generic" />
      </div>
      @if (caption()) {
        <strong>{{ caption() }}</strong>
        @if (detail()) {
          <span>{{ detail() }}</span>
        }
      } @else if (isLibraryFile()) {
        <strong>Drop to attach to {{ destination() }}</strong>
        <span>A linked copy is shared. It updates when the library file changes.</span>
      } @else {
        <strong>Upload to {{ destination() }}</strong>
      }
    </div>
  `,
  styleUrl: './file-dropzone.component.scss',
  host: { role: 'status' },
})
export class FileDropzoneComponent {
  /** The name of the conversation that would get the files. */
  readonly destination = input('');
  /** The text where there is no conversation, which says what a drop does. */
  readonly caption = input('');
  readonly detail = input('');

  private readonly libraryFile = inject(LibraryDrag).current;
  protected readonly isLibraryFile = computed(() => this.libraryFile() !== undefined);
  protected readonly icons = { FileTypes_Generic, FileTypes_Image, FileTypes_Text };
}
