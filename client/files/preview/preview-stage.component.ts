import { Component, computed, effect, inject, input, linkedSignal, output } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { FileControlsComponent } from '../pdf/file-controls.component';
import { loadPdfReader } from '../pdf/pdf-file';
import { PdfViewerComponent } from '../pdf/pdf-viewer.component';
import { VideoPlaybackComponent } from '../players/video-playback.component';
import { AttachmentUtils } from '../records/attachment-utils';
import { isPreviewLoaded } from '../state/generated-file';
import { ImageViewerComponent } from './image-viewer.component';

const inPixels = (length: number | undefined) => (length ? `${length}px` : 'unset');

/** Shows one file in the viewer for its type, or a loader or message while it can't be shown. */
@Component({
  selector: 'halvio-preview-stage',
  imports: [
    ButtonComponent,
    FileControlsComponent,
    ImageViewerComponent,
    LoaderComponent,
    PdfViewerComponent,
    VideoPlaybackComponent,
  ],
  templateUrl: './preview-stage.component.html',
  styleUrl: './preview-stage.component.scss',
})
export class PreviewStageComponent {
  readonly fileId = input.required<string>();
  readonly retry = output();
  readonly download = output();
  readonly leave = output();

  private readonly files = inject(HalvioFilesFacade);
  protected readonly file = computed(() => this.files.fileMap().get(this.fileId()));
  private readonly isImage = computed(() => AttachmentUtils.hasImageExtension(this.file()?.fileName));
  protected readonly isVideo = computed(() => AttachmentUtils.hasVideoExtension(this.file()?.fileName));
  /** True when the file is loaded but isn't an image that the browser can read. */
  protected readonly isBroken = linkedSignal({
    source: () => this.file()?.fullSrc,
    computation: () => false,
  });
  protected readonly size = computed(() => ({
    width: inPixels(this.file()?.width),
    height: inPixels(this.file()?.height),
  }));

  /** The conditions are tested in this order, and the first match decides. */
  protected readonly view = computed(() => {
    const file = this.file();
    if (!file) {
      return undefined;
    }
    const { fullSrc, generatedFile, previewStatus, uploadStatus, fileName } = file;
    if (this.isImage() || this.isVideo()) {
      const hasFailed = !fullSrc && this.files.fullSizeFailedIds().has(file.id);
      if (hasFailed || this.isBroken()) {
        return 'media-failed';
      }
      return !fullSrc ? 'media-loading' : this.isVideo() ? 'video' : 'image';
    }
    if (isPreviewLoaded(generatedFile)) {
      return 'document';
    }
    const isBeingMade = previewStatus === 'Processing' && !AttachmentUtils.hasAudioExtension(fileName);
    if (isBeingMade || uploadStatus === 'InProgress') {
      return 'document-in-work';
    }
    if (generatedFile) {
      return generatedFile.failedToLoad ? 'document-failed' : 'document-loading';
    }
    return file.hasThumbnail ? 'thumbnail' : file.isLibraryFile ? 'only-download' : 'nothing';
  });

  constructor() {
    effect((onCleanup) => onCleanup(this.files.keepContent(this.fileId())));
    effect(() => {
      if (this.view() === 'document-loading') {
        // The viewer tries again and shows the failure.
        loadPdfReader().catch(() => undefined);
      }
    });
  }
}
