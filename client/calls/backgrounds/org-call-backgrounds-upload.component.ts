import { Component, inject, signal } from '@angular/core';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { withMarked } from '@client/core/utils/marked-ids';
import { dataUrlOf } from '@client/core/utils/web/data-url';
import { takeFile } from '@client/core/utils/web/take-file';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Delete_Outline, IconComponent, Plus } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { CallBackgroundsFacade } from './call-backgrounds.facade';

/** The pictures that an org offers its members for their calls, as its admins see them. */
@Component({
  selector: 'halvio-org-call-backgrounds-upload',
  imports: [ButtonComponent, ButtonNameDirective, IconComponent, LoaderComponent],
  template: `
    <h3 class="input-label">Call Backgrounds</h3>
    <p class="input-description">Upload background images available to all members during calls</p>
    <div class="tiles">
      <button #add class="tile add" [attr.aria-disabled]="isUploading() || null" (click)="choose(file)">
        @if (isUploading()) {
          <vyn-loader role="status" aria-label="Uploading" />
        } @else {
          <vyn-icon [icon]="icons.Plus" />
          Add Image
        }
      </button>
      @for (image of images(); track image.id) {
        <div class="tile">
          @if (!deletingIds().has(image.id) && thumbnails()[image.id]; as address) {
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
      container-type: inline-size;
    }

    h3 {
      margin: 0;
    }

    .tiles {
      display: grid;
      grid-template-columns: repeat(4, 1fr);
      gap: 8px;
      max-width: 480px;

      @container (width < 340px) {
        grid-template-columns: repeat(3, 1fr);
      }
    }

    .tile {
      position: relative;
      display: grid;
      gap: 4px;
      place-content: center;
      place-items: center;
      aspect-ratio: 1;
      overflow: hidden;
      border: 1px solid var(--color-border-secondary);
      border-radius: var(--radius-150);

      &:is(:hover, :focus-within) > .vyn-button {
        opacity: 1;
      }
    }

    .add {
      background: none;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
      cursor: pointer;

      &:hover {
        background: var(--color-surface-hover);
        color: var(--color-text-primary);
      }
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

    .tiles + .vyn-button {
      margin-top: 8px;
    }
  `,
})
export class OrgCallBackgroundsUploadComponent extends BasePageComponent {
  private readonly backgrounds = inject(CallBackgroundsFacade);
  private readonly notifications = inject(NotificationService);
  protected readonly icons = { Delete_Outline, Plus };

  protected readonly images = this.backgrounds.state.backgroundImages;
  protected readonly thumbnails = this.backgrounds.state.orgThumbnailUrls;
  protected readonly status = this.backgrounds.orgImagesStatus;
  protected readonly isUploading = signal(false);
  protected readonly deletingIds = signal<ReadonlySet<string>>(new Set());

  protected override initializePageData(): void {
    void this.backgrounds.loadBackgroundImages();
  }

  protected choose(file: HTMLInputElement): void {
    if (!this.isUploading()) {
      file.click();
    }
  }

  protected async upload(input: HTMLInputElement): Promise<void> {
    const file = takeFile(input);
    if (!file) {
      return;
    }
    this.isUploading.set(true);
    try {
      await this.backgrounds.uploadBackgroundImage(await dataUrlOf(file), file.name);
    } catch {
      this.notifications.showError("This file can't be read.");
    } finally {
      this.isUploading.set(false);
    }
  }

  protected async delete(id: string): Promise<void> {
    this.mark(id, true);
    await this.backgrounds.deleteBackgroundImage(id);
    this.mark(id, false);
  }

  private mark(id: string, isDeleting: boolean): void {
    this.deletingIds.update((ids) => withMarked(ids, [id], isDeleting));
  }
}
