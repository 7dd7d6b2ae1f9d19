import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { FileUtils } from '@client/core/files/file-utils';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Close_Small, FileTypes_Generic, IconComponent, Warning_Fill } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { LibraryUploadRow, uploadFailureText } from '../uploads/upload-row';
import { OrgLibraryUploadsFacade } from '../uploads/org-library-uploads.facade';

function statusOf(upload: LibraryUploadRow, percent: number): string {
  const verb = upload.mode === 'Replace' ? 'Replacing' : 'Uploading';
  switch (upload.status) {
    case 'Failed':
      return uploadFailureText(upload);
    case 'Conflict':
      return 'Waiting for you to choose…';
    case 'Uploading':
      return `${verb} · ${percent}% of ${FileUtils.formatFileSize(upload.fileSize)}`;
    default:
      return `${verb} · Finishing up…`;
  }
}

/** A file on its way into the library. */
@Component({
  selector: 'halvio-library-upload-row',
  imports: [ButtonComponent, IconComponent, MatTooltip, TooltipIfClippedDirective],
  template: `
    <vyn-icon aria-hidden="true" [icon]="hasFailed() ? icons.Warning_Fill : icons.FileTypes_Generic" />
    <div class="texts">
      <span class="name" matTooltip vynTooltipIfClipped [tooltip]="upload().fileName">{{
        upload().fileName
      }}</span>
      <span
        class="status"
        matTooltip
        vynTooltipIfClipped
        [attr.role]="hasFailed() ? 'alert' : null"
        [tooltip]="status()"
        >{{ status() }}</span
      >
      @if (upload().status === 'Uploading') {
        <div
          class="progress"
          role="progressbar"
          aria-valuemin="0"
          aria-valuemax="100"
          [attr.aria-label]="'Uploading ' + upload().fileName"
          [attr.aria-valuenow]="percent()"
        >
          <i [style.width.%]="percent()"></i>
        </div>
      }
    </div>
    @if (upload().status === 'Failed' && upload().error === 'Network') {
      <button class="vyn-button vyn-secondary small-button" (click)="uploads.retry(upload().localId)">
        Retry<span class="visually-hidden"> {{ upload().fileName }}</span>
      </button>
    }
    @if (upload().status === 'Uploading' || upload().status === 'Processing') {
      <button
        class="vyn-button vyn-tertiary small-button"
        matTooltip="Cancel upload"
        [attr.aria-label]="'Cancel uploading ' + upload().fileName"
        [icon]="icons.Close_Small"
        (click)="uploads.cancel(upload().localId)"
      ></button>
    } @else if (hasFailed()) {
      <button
        class="vyn-button vyn-tertiary small-button"
        matTooltip="Dismiss"
        [attr.aria-label]="'Dismiss ' + upload().fileName"
        [icon]="icons.Close_Small"
        (click)="uploads.dismiss(upload().localId)"
      ></button>
    }
  `,
  styleUrl: './upload-row.component.scss',
  host: { '[class.failed]': 'hasFailed()' },
})
export class UploadRowComponent {
  readonly upload = input.required<LibraryUploadRow>();

  protected readonly uploads = inject(OrgLibraryUploadsFacade);
  protected readonly icons = { Close_Small, FileTypes_Generic, Warning_Fill };

  protected readonly percent = computed(() => Math.round(this.upload().progress * 100));
  protected readonly hasFailed = computed(() => this.upload().status === 'Failed');
  protected readonly status = computed(() => statusOf(this.upload(), this.percent()));
}
