import { Component, inject, signal } from '@angular/core';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { BusyIds } from '@client/core/utils/async/busy-ids';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Delete_Outline, IconComponent, Plus } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { CallBackgroundsFacade } from './call-backgrounds.facade';
import { takePicture } from './picked-picture';

/** The pictures that an org offers its members for their calls, as its admins see them. */
@Component({
  selector: 'halvio-org-call-backgrounds-upload',
  imports: [ButtonComponent, ButtonNameDirective, IconComponent, LoaderComponent],
  template: `
    <h3 class="input-label">Call Backgrounds</h3>
    <p class="input-description">Upload background images available to all members during calls</p>
    <div class="tiles">
      <button #add class="tile" [attr.aria-disabled]="isUploading() || null" (click)="choose(file)">
        @if (isUploading()) {
          <vyn-loader role="status" aria-label="Uploading" />
        } @else {
          <vyn-icon [icon]="icons.Plus" />
          Add Image
        }
      </button>
      @for (image of images(); track image.id) {
        <div class="tile">
          @if (!deletingIds.has(image.id) && thumbnails()[image.id]; as address) {
            <img [alt]="image.name || 'Background'" [src]="address" />
            <button
              class="vyn-button vyn-secondary small-button"
              [vynName]="'Delete ' + (image.name || 'background')"
              [icon]="icons.Delete_Outline"
              (click)="delete(image.id); add.focus()"
            ></button>
          } @else {
            <vyn-loader />
          }
        </div>
      }
      @if (status() === 'loading') {
        <div class="tile"><vyn-loader role="status" aria-label="Loading" /></div>
      }
    </div>
    @if (status() === 'failed') {
      <button class="vyn-button vyn-secondary" (click)="initializePageData()">Try again</button>
    }
    <input #file hidden type="file" accept="image/*" (change)="upload(file)" />
  `,
  styles: `
    :host {
      display: block;
    }

    h3 {
      margin: 0;
    }

    .tiles {
      max-width: 480px;
    }

    img {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }

    .tile > .vyn-button {
      position: absolute;
      top: 8px;
      right: 8px;
      opacity: 0;

      @media (hover: none) {
        opacity: 1;
      }
    }

    .tile:is(:hover, :focus-within) > .vyn-button {
      opacity: 1;
    }

    .tiles + .vyn-button {
      margin-top: 8px;
    }
  `,
  styleUrl: './background-tiles.scss',
})
export class OrgCallBackgroundsUploadComponent extends BasePageComponent {
  private readonly backgrounds = inject(CallBackgroundsFacade);
  private readonly notifications = inject(NotificationService);
  protected readonly icons = { Delete_Outline, Plus };

  protected readonly images = this.backgrounds.state.backgroundImages;
  protected readonly thumbnails = this.backgrounds.state.orgThumbnailUrls;
  protected readonly status = this.backgrounds.orgImagesStatus;
  protected readonly isUploading = signal(false);
  protected readonly deletingIds = new BusyIds();

  protected override initializePageData(): void {
    void this.backgrounds.loadBackgroundImages();
  }

  protected choose(file: HTMLInputElement): void {
    if (!this.isUploading()) {
      file.click();
    }
  }

  protected async upload(field: HTMLInputElement): Promise<void> {
    this.isUploading.set(true);
    const picture = await takePicture(field, this.notifications);
    if (picture) {
      await this.backgrounds.uploadBackgroundImage(picture.base64, picture.name);
    }
    this.isUploading.set(false);
  }

  protected async delete(id: string): Promise<void> {
    await this.deletingIds.during([id], () => this.backgrounds.deleteBackgroundImage(id));
  }
}
