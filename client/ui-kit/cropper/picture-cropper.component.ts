import { Component, ElementRef, afterNextRender, computed, input, viewChild } from '@angular/core';
import { ImageCropperComponent } from 'ngx-image-cropper';

import { ButtonComponent } from '../button/button.component';
import { ReturnFocusDirective } from '../field/return-focus.directive';
import { LoaderComponent } from '../loader/loader.component';
import { PictureEdit } from './picture-edit';

const WIDTH = 160;

/** Cuts a square out of a picture, above the page. A click beside it closes it and keeps the square. */
@Component({
  selector: 'vyn-picture-cropper',
  imports: [ButtonComponent, ImageCropperComponent, LoaderComponent],
  template: `
    <dialog #dialog aria-label="Crop your picture" (cancel)="edit().close()">
      <div class="content">
        <image-cropper
          format="png"
          output="base64"
          cropperFrameAriaLabel="Part of the picture that is kept"
          imageAltText="The picture that you have chosen"
          [imageFile]="edit().file()"
          [maintainAspectRatio]="true"
          [aspectRatio]="1"
          [resizeToWidth]="width"
          [cropperMinWidth]="minWidth()"
          (imageCropped)="$event.base64 && edit().cropped($event.base64)"
        />
        <footer>
          <button type="button" class="vyn-button vyn-secondary" (click)="edit().cancel()">Cancel</button>
          <button
            type="button"
            class="vyn-button vyn-primary"
            [attr.aria-disabled]="edit().isUploading() || null"
            (click)="edit().save()"
          >
            @if (edit().isUploading()) {
              <vyn-loader class="small-loader" />
              Uploading Avatar
            } @else {
              Done
            }
          </button>
        </footer>
      </div>
    </dialog>
  `,
  // The dialog is removed without being closed, so the browser doesn't give the focus back.
  hostDirectives: [ReturnFocusDirective],
  host: {
    '(click)': 'closeFromBeside($event.target)',
    // The key is meant for this dialog alone, and not for the one that it lies over.
    '(keydown.escape)': '$event.stopPropagation()',
  },
  styles: `
    dialog {
      width: 80vw;
      height: 80dvh;
      max-width: none;
      max-height: none;
      padding: 0;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-150);
      background: var(--color-surface-elevated);
      color: inherit;

      &::backdrop {
        background: rgb(0 0 0 / 50%);
      }
    }

    .content {
      display: grid;
      grid-template-rows: minmax(0, 1fr) auto;
      gap: 16px;
      height: 100%;
      padding: 16px;
    }

    image-cropper {
      // Dims what is cut off, and can't be seen beside the picture.
      --cropper-outline-color: color-mix(in srgb, var(--color-surface-elevated) 65%, transparent);

      --cropper-overlay-color: transparent;

      align-self: center;
      max-height: 100%;
      padding: 0;
    }

    footer {
      display: flex;
      gap: 8px;
      justify-content: flex-end;
    }
  `,
})
export class PictureCropperComponent {
  readonly edit = input.required<PictureEdit>();

  protected readonly width = WIDTH;
  /** The frame can't be wider than the picture. */
  protected readonly minWidth = computed(() => Math.min(WIDTH, this.edit().shorterSide()));
  private readonly dialog = viewChild.required<ElementRef<HTMLDialogElement>>('dialog');

  constructor() {
    afterNextRender(() => this.dialog().nativeElement.showModal());
  }

  /** The backdrop belongs to the dialog's own element; everything else lies inside of it. */
  protected closeFromBeside(target: EventTarget | null): void {
    if (target === this.dialog().nativeElement) {
      this.edit().close();
    }
  }
}
