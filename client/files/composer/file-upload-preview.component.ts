import { Component, DestroyRef, computed, inject, input, linkedSignal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { DraftAttachment } from '@client/chat/screen-state/drafts/draft-attachment';
import { FileUtils } from '@client/core/files/file-utils';
import { Senders } from '@client/core/http/senders';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { IconComponent, Warning_Fill } from '@client/ui-kit/icons';

import { AttachmentUtils } from '../records/attachment-utils';
import { RunningUploads } from '../uploads/running-uploads';
import { AttachedFiles } from './attached-files';

/** A file attached to the message that is being written, with the progress of its upload. */
@Component({
  selector: 'halvio-file-upload-preview',
  imports: [ButtonNameDirective, IconComponent, MatTooltip],
  template: `
    @if (picture(); as src) {
      <img [alt]="file().name" [matTooltip]="file().name" [src]="src" (error)="picture.set(undefined)" />
    } @else {
      <div class="row" [matTooltip]="file().name">
        <vyn-icon [icon]="icon()" />
        <div class="texts">
          <span class="name" dir="auto">{{ file().name }}</span>
          <span class="size">{{ isLost() ? 'Lost. Attach it again' : size() }}</span>
        </div>
      </div>
    }
    @if (upload()?.hasFailed) {
      <button type="button" class="failed" vynName="Upload failed. Try again" (click)="tryAgain()">
        <vyn-icon class="small-icon" [icon]="icons.Warning_Fill" />
      </button>
    } @else if (isUnderWay()) {
      <div
        class="progress"
        role="progressbar"
        aria-valuemin="0"
        aria-valuemax="100"
        [attr.aria-label]="'Uploading ' + file().name"
        [attr.aria-valuenow]="progress()"
      >
        <div [style.width.%]="progress()"></div>
      </div>
    }
  `,
  styleUrl: './file-upload-preview.component.scss',
})
export class FileUploadPreviewComponent {
  readonly content = input.required<DraftAttachment>();

  private readonly attached = inject(AttachedFiles);
  private readonly running = inject(RunningUploads);
  private readonly senders = inject(Senders);

  protected readonly icons = { Warning_Fill };
  protected readonly file = computed(() => this.content().file);
  protected readonly icon = computed(() => AttachmentUtils.fileTypeIcon(this.file().type));
  protected readonly size = computed(() => FileUtils.formatFileSize(this.file().size));
  private readonly url = computed(() => {
    const file = this.file();
    const isPicture = file instanceof File && AttachmentUtils.hasImageExtension(file.name);
    return isPicture ? AttachmentUtils.viewUrl(file, file.name) : undefined;
  });
  /** Undefined if the file isn't a picture, or if the browser can't show it. */
  protected readonly picture = linkedSignal(() => this.url());

  protected readonly upload = computed(() => this.attached.uploadOf(this.content())());
  /** Whether the file is lost: the page was loaded anew before the service had it whole. */
  protected readonly isLost = computed(() => !(this.file() instanceof File) && !this.content().uploaded);
  private readonly runningUpload = computed(() =>
    this.running.all().find(({ id }) => id === this.upload()?.fileId),
  );
  protected readonly isUnderWay = computed(() => {
    const upload = this.upload();
    return upload !== undefined && (!upload.fileId || this.runningUpload() !== undefined);
  });
  protected readonly progress = computed(() => this.runningUpload()?.progress ?? 0);

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      const url = this.url();
      if (url) {
        URL.revokeObjectURL(url);
      }
    });
  }

  protected tryAgain(): void {
    const file = this.file();
    if (file instanceof File) {
      void this.attached.tryAgain(file, this.senders.fixed());
    }
  }
}
