/*
 * Registers a set of sample files with the files facade and opens the previewer at the one whose
 * button is clicked. The constructor adds each file under its name and then patches in the content
 * or state it should show. The film takes time to make, so its source is patched in later. The
 * buttons come from the page's own list, whereas the previewer gets the ids the facade holds.
 */
import { Component, computed, inject } from '@angular/core';

import { HalvioFilesFacade } from '@client/files/halvio-files.facade';
import { FilePreviewer } from '@client/files/preview/file-previewer';
import { FileEntity } from '@client/files/records/file-records';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChatFile } from '@common/protocol/chat-records';

import { sampleFilm, samplePicture } from './sample-media';
import { samplePdf } from './sample-pdf';

const MESSAGE = 'sample';

/**
 * Wraps a Blob as the generated file of an entity. Type and size are read from the Blob, but the
 * file type is fixed to PDF, even for content that is no PDF.
 */
const documentOf = (blob: Blob): FileEntity['generatedFile'] => ({
  id: '',
  name: '',
  fileType: 'pdf',
  mimeType: blob.type,
  blob,
  size: blob.size,
  failedToLoad: false,
});

/** Opens the previewer with one file for each of its states. */
@Component({
  selector: 'gallery-previewer',
  imports: [ButtonComponent],
  template: `
    <main>
      <h1>Previewer</h1>
      <div class="row">
        @for (file of files; track file.id) {
          <button class="vyn-button vyn-secondary" (click)="open(file.id)">{{ file.fileName }}</button>
        }
      </div>
    </main>
  `,
  styleUrl: '../gallery-page.scss',
})
export class PreviewerPage {
  private readonly facade = inject(HalvioFilesFacade);
  private readonly previewer = inject(FilePreviewer);

  /**
   * A plain array is enough here, as it is filled in the constructor, before the template is first
   * rendered.
   */
  protected readonly files: ChatFile[] = [];
  /**
   * Covers whatever files the facade holds, so files registered elsewhere in the same facade are
   * among them too.
   */
  private readonly fileIds = computed(() => this.facade.files().map(({ id }) => id));

  constructor() {
    this.add('Lake.png', { fullSrc: samplePicture(1600, 900) });
    this.add('Tower of a place with a name that is much too long for any window that people have.png', {
      fullSrc: samplePicture(400, 1600),
    });
    this.add('Icon.png', { fullSrc: samplePicture(32, 32) });
    this.add('No picture.png', { fullSrc: 'data:image/png;base64,AAAA' });
    this.add('Film.webm', {});
    this.add('Minutes.pdf', {
      generatedFile: documentOf(samplePdf([{ text: 'Minutes' }, { text: 'More minutes' }])),
    });
    this.add('Damaged.pdf', { generatedFile: documentOf(new Blob(['damaged'])) });
    this.add('Slides.pptx', { previewStatus: 'Processing' });
    this.add('Song.mp3', {});
    // The entry exists without a source until the film is made. The id must match the name the
    // film was added under.
    void sampleFilm().then((fullSrc) => this.facade.patchFileEntity('Film.webm', { fullSrc }));
  }

  protected open(startingFileId: string): void {
    // Passes the signal itself and not its current value, so the previewer can read the list as it
    // is at any later time.
    this.previewer.open({ startingFileId, fileIds: this.fileIds });
  }

  /**
   * The file name doubles as the id, so each name may be used only once: the template tracks by it
   * and the patch finds the entity by it.
   */
  private add(fileName: string, content: Partial<FileEntity>): void {
    const file: ChatFile = { id: fileName, fileName, uploadStatus: 'Completed' };
    this.files.push(file);
    void this.facade.registerFile(file, { messageId: MESSAGE }, { loadInline: false });
    // Comes after the registration, since it changes an entity by id, and doesn't wait for the
    // promise that registering returns.
    this.facade.patchFileEntity(fileName, content);
  }
}
