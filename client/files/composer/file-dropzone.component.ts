import { Component, input } from '@angular/core';

import { FileTypes_Generic, FileTypes_Image, FileTypes_Text, IconComponent } from '@client/ui-kit/icons';

/** Covers a conversation while files are dragged over it. */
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
      <strong>Upload to {{ destination() }}</strong>
    </div>
  `,
  styleUrl: './file-dropzone.component.scss',
  host: { role: 'status' },
})
export class FileDropzoneComponent {
  /** The name of the conversation that would get the files. */
  readonly destination = input.required<string>();

  protected readonly icons = { FileTypes_Generic, FileTypes_Image, FileTypes_Text };
}
